/**
 * The codes that Vietnamese banking applications scan to fill in a transfer: a text of fields, each with a tag of two
 * characters, its length in two digits, and its value.
 */
export interface VietQrTarget {
  /** The bank's number: six digits. */
  bin: string
  account: string
  holder: string | undefined
}

const napasId = 'A000000727'
const accountTransfer = 'QRIBFTTA'

const field = (tag: string, value: string): string => `${tag}${String(value.length).padStart(2, '0')}${value}`

/** Only such an account fits into a code. */
export const isVietQrBankTarget = (bin: string | undefined, account: string | undefined): boolean =>
  /^\d{6}$/.test(bin ?? '') && /^[0-9A-Za-z]{4,19}$/.test(account ?? '')

/** None when the account can't be written into a code; an amount below 1 leaves it to the payer. */
export function buildVietQrPayload(bin: string, account: string, amount: number, message: string): string | undefined {
  if (!isVietQrBankTarget(bin, account)) return undefined
  const note = foldTransferMessage(message)
  const target = field('00', napasId) + field('01', field('00', bin) + field('01', account)) + field('02', accountTransfer)
  const payload = field('00', '01') + field('01', amount < 1 ? '11' : '12') + field('38', target) + field('53', '704') +
    (amount < 1 ? '' : field('54', String(amount))) + field('58', 'VN') + (note === '' ? '' : field('62', field('08', note))) + '6304'
  return payload + vietQrCrc(payload)
}

const foldedLetters = Object.entries({
  a: 'àáạảãâầấậẩẫăằắặẳẵ',
  e: 'èéẹẻẽêềếệểễ',
  i: 'ìíịỉĩ',
  o: 'òóọỏõôồốộổỗơờớợởỡ',
  u: 'ùúụủũưừứựửữ',
  y: 'ỳýỵỷỹ',
  d: 'đ',
})

function foldLetter(letter: string): string {
  const lower = letter.toLowerCase()
  const plain = foldedLetters.find(([, letters]) => letters.includes(lower))?.[0]
  if (plain === undefined) return letter
  return letter === lower ? plain : plain.toUpperCase()
}

/** A transfer's message holds at most 50 letters, digits and blanks. */
export const foldTransferMessage = (message: string): string =>
  message.split('').map(foldLetter).join('').replace(/[^A-Za-z0-9 ]+/g, ' ').replace(/\s+/g, ' ').trim().slice(0, 50)

/** CRC-16/CCITT-FALSE as four hexadecimal digits. */
export function vietQrCrc(text: string): string {
  let crc = 0xffff
  for (let at = 0; at < text.length; at++) {
    crc ^= (text.charCodeAt(at) & 0xff) << 8
    for (let bit = 0; bit < 8; bit++) crc = ((crc & 0x8000) === 0 ? crc << 1 : (crc << 1) ^ 0x1021) & 0xffff
  }
  return crc.toString(16).toUpperCase().padStart(4, '0')
}

/** By tag; of a repeated one the later value. None when a length is wrong. */
export function parseTlvFields(text: string): ReadonlyMap<string, string> | undefined {
  const fields = new Map<string, string>()
  let at = 0
  while (at < text.length) {
    if (at + 4 > text.length) return undefined
    const written = text.slice(at + 2, at + 4)
    const length = /^\s*[-+]?\d+\s*$/.test(written) ? Number(written) : -1
    const end = at + 4 + length
    if (length < 0 || end > text.length) return undefined
    fields.set(text.slice(at, at + 2), text.slice(at + 4, end))
    at = end
  }
  return fields
}

/** Where a bank's code sends money; none when the text is no such code. Amount and message don't matter. */
export function parseVietQrPayload(text: string): VietQrTarget | undefined {
  const payload = text.trim()
  const end = payload.length - 4
  if (payload.length < 8 || !payload.startsWith('000201') || payload.slice(end - 4, end) !== '6304') return undefined
  if (vietQrCrc(payload.slice(0, end)) !== payload.slice(end).toUpperCase()) return undefined
  const fields = parseTlvFields(payload)
  const transfer = parseTlvFields(fields?.get('38') ?? '')
  if (transfer?.get('00') !== napasId || transfer.get('02') !== accountTransfer) return undefined
  const beneficiary = parseTlvFields(transfer.get('01') ?? '')
  const [bin = '', account = ''] = [beneficiary?.get('00'), beneficiary?.get('01')]
  return isVietQrBankTarget(bin, account) ? { bin, account, holder: fields?.get('59')?.trim() || undefined } : undefined
}
