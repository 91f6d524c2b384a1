import { toDataURL } from 'qrcode'
import { buildVietQrPayload, vietQrCrc } from '../../../core/vietQr.ts'
import { gallery } from './gallery.ts'

const name = 'My bank account.png'

/** What a banking application shows for others to pay into: there from the start, behind all other pictures. */
export async function addBankCode(): Promise<void> {
  const holder = 'TRAN THUY LINH'
  const unsigned = `${buildVietQrPayload('970407', '19033446688', 0, '')?.slice(0, -8)}59${holder.length}${holder}6304`
  const picture = await toDataURL(`${unsigned}${vietQrCrc(unsigned)}`, { errorCorrectionLevel: 'M', width: 600 })
  const file = await (await fetch(picture)).blob()
  const others = gallery.get().filter((other) => other.name !== name)
  gallery.set([...others, { name, takenAt: 0, addedAt: 0, note: "A bank's QR code", file }])
}
