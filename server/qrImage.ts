import { toBuffer } from 'qrcode'
import { buildVietQrPayload } from '../src/core/vietQr.ts'
import { bankTable } from '../src/payments/banks.ts'
import { Refusal } from './http.ts'

/** Draws the code for a bank transfer, as the services do that the application is built for. */
export async function qrImage({ searchParams }: URL): Promise<Response> {
  const [bank = '', account = '', amount = '0', message = ''] = ['bank', 'acc', 'amount', 'des'].map((name) => searchParams.get(name) ?? undefined)
  const bin = bankTable.find(({ name }) => name === bank)?.bin ?? bank
  const payload = buildVietQrPayload(bin, account, Number(amount) || 0, message)
  if (payload === undefined) throw new Refusal(400, { message: 'No such account' })
  const picture = await toBuffer(payload, { errorCorrectionLevel: 'M', margin: 2, width: 600 })
  return new Response(new Uint8Array(picture), { headers: { 'content-type': 'image/png' } })
}
