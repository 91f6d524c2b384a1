/*
 * Turns a bank transfer into a VietQR payload, its caption and a picture of both. renderQrCardPng
 * is where the parts meet: it encodes the payload, draws the dark modules on a canvas, sets the
 * caption below and gives the PNG bytes. Missing account details become empty text on the way.
 */
import { create } from 'qrcode'
import { buildVietQrPayload } from '../core/vietQr.ts'
import { formatVnd } from '../core/formats.ts'
import { findBankByBin } from './banks.ts'
import type { PayoutBankDetails } from './vndSummary.ts'

/** One bank transfer to a tester. */
export interface BankTransfer {
  account: PayoutBankDetails
  amount: number
  message: string
}

export const bankNameOf = ({ bankName, bankCode }: PayoutBankDetails): string =>
  bankName ?? findBankByBin(bankCode)?.name ?? bankCode ?? ''

export const transferQrPayload = ({ account, amount, message }: BankTransfer): string =>
  buildVietQrPayload(account.bankCode ?? '', account.accountNo ?? '', amount, message) ?? ''

/**
 * Two lines, or three when the holder is known; the height of the card follows from their number.
 */
export const transferQrCaptionLines = ({ account, amount }: BankTransfer): string[] => [
  `${bankNameOf(account)} · ${account.accountNo ?? ''}`,
  ...(account.holder ? [account.holder] : []),
  formatVnd(amount),
]

/** The dark modules of a code, row by row. */
export function qrModulesOf(text: string) {
  // The modules come as one flat list, row after row: with a size of 25, place 30 is column 5 of
  // row 1.
  const { size, data } = create(text, { errorCorrectionLevel: 'M' }).modules
  const dark: { column: number; row: number }[] = []
  data.forEach((isDark, place) => { if (isDark) dark.push({ column: place % size, row: Math.floor(place / size) }) })
  return { size, dark }
}

const cardWidth = 720
const codeSide = 624
/**
 * 48 on each side, which also serves as the blank border that a scanner needs around the code.
 */
const margin = (cardWidth - codeSide) / 2
const lineHeight = 44

/** A picture to keep on the phone: the code above whom and how much it pays. */
export async function renderQrCardPng(transfer: BankTransfer): Promise<Uint8Array<ArrayBuffer>> {
  const lines = transferQrCaptionLines(transfer)
  const canvas = document.createElement('canvas')
  canvas.width = cardWidth
  canvas.height = cardWidth + lineHeight * lines.length + 24
  const context = canvas.getContext('2d')
  if (!context) throw new Error('No canvas')
  context.fillStyle = '#fff'
  // A new canvas is transparent, so the white has to be painted before the modules.
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.fillStyle = '#000'
  const { size, dark } = qrModulesOf(transferQrPayload(transfer))
  // Whole pixels, so that no light line shows between modules.
  const edge = (module: number) => margin + Math.round((module * codeSide) / size)
  for (const { column, row } of dark) {
    // The width is the distance between two rounded edges, so neighbours meet exactly. With 33
    // modules, the first is 19 pixels wide and the sixth 18.
    context.fillRect(edge(column), edge(row), edge(column + 1) - edge(column), edge(row + 1) - edge(row))
  }
  context.font = `600 30px ${getComputedStyle(document.body).fontFamily || 'sans-serif'}`
  context.textAlign = 'center'
  context.textBaseline = 'top'
  const fits = (text: string) => context.measureText(text).width <= codeSide
  lines.forEach((line, index) => {
    let text = line
    // Each round cuts the original line one character shorter, 'ABCDE' to 'ABCD…' to 'ABC…', until
    // it is no wider than the code.
    for (let length = line.length; !fits(text); length--) text = `${line.slice(0, length - 1)}…`
    // The code ends at 48 + 624 = 672, and the caption starts 24 below it.
    context.fillText(text, cardWidth / 2, 696 + lineHeight * index)
  })
  const picture = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'))
  if (!picture) throw new Error('The picture could not be made')
  return new Uint8Array(await picture.arrayBuffer())
}
