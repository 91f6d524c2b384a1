import { backendClient, callProcedure } from '../../backend/client.ts'
import { memberId } from '../../backend/memberFiles.ts'
import { BackendError, FormatError } from '../../core/backendErrors.ts'
import { asList, asObject, flagOf, type JsonObject, intOf } from '../../core/json.ts'
import { type AppListing, parseAppListing } from '../../records/appListing.ts'
import { proofNames } from './proofs.ts'

/** `feeAck` is the fee that the owner agreed to; 0 is one. */
export async function setAppStatus(appId: string, status: 'active' | 'draft', feeAck?: number): Promise<AppListing> {
  const answer = await callProcedure('set_app_status', {
    p_id: appId, p_status: status, ...(feeAck === undefined ? {} : { p_fee_ack: feeAck }),
  })
  return parseAppListing(asObject(answer, 'set_app_status'))
}

/** What testing one more app at a time costs. */
export type MultiAppFee = ReturnType<typeof parseMultiAppFee>

export const isMultiAppFeeRefusal = (error: unknown): error is BackendError =>
  error instanceof BackendError && error.message === 'multi_app_fee_confirm'

export function parseMultiAppFee(details: unknown) {
  if (typeof details !== 'string') throw new FormatError('multi_app_fee_confirm: no details')
  const json = asObject(JSON.parse(details), 'multi_app_fee_confirm')
  return {
    /** For today, now. */
    due: intOf(json, 'due'),
    /** Each app's fee a day, that of the first app first. */
    fees: feesOf(json),
    running: intOf(json, 'running'),
    /** The place of this app among the owner's running ones. */
    rank: intOf(json, 'rank'),
    appFee: intOf(json, 'app_fee'),
    daily: intOf(json, 'daily'),
    /** The owner pays for further apps already. */
    enrolled: flagOf(json, 'enrolled'),
    balance: intOf(json, 'balance'),
    /** Points that have to stay with the owner. */
    minPoints: intOf(json, 'min_points'),
    active: intOf(json, 'active'),
    /** On this phone, and their points together. */
    accounts: intOf(json, 'accounts'),
    devicePoints: intOf(json, 'device_points'),
  }
}

const feesOf = ({ fees }: JsonObject): number[] => asList(fees ?? [], 'fees').map((fee) => {
  if (typeof fee !== 'number') throw new FormatError('fees: expected numbers')
  return Math.trunc(fee)
})

/** Gives how many testers are told to remove the app. */
export async function deleteApp(appId: string): Promise<number> {
  const userId = memberId()
  const { notified } = asObject(await callProcedure('delete_app', { p_app: appId }), 'delete_app')
  // The server forgets the pictures with the app; what it left of their files goes too.
  const paths = Object.values(proofNames(appId)).map((name) => `${userId}/${name}`)
  await (await backendClient()).storage.from('proofs').remove(paths).catch(() => undefined)
  return typeof notified === 'number' ? Math.trunc(notified) : 0
}
