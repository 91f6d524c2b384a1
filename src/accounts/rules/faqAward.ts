import { atom } from 'jotai'
import { callProcedure } from '../../backend/client.ts'
import { deviceRegistrationProvider } from '../../backend/deviceRegistration.ts'
import { refreshSections } from '../../backend/refresh.ts'
import type { Scope } from '../../backend/scope.ts'
import { asObject, textOf } from '../../core/json.ts'
import type { FaqPoint } from './content.ts'

/** The points of "How do I get my app tested?" that were confirmed since the application started. */
export const faqUnderstoodProvider = atom<ReadonlySet<string>>(new Set<string>())

/** Asks for the reward of the whole question: "awarded", "device_used" or "already". */
export async function acknowledgeFaqAppTested(scope: Scope, points: readonly FaqPoint[]): Promise<string> {
  // The server gives starter points to one account a device, so it must know the device first.
  await scope.fetch(deviceRegistrationProvider)
  const answer = asObject(await callProcedure('ack_faq_app_tested', { p_items: points.map((point) => point.key) }))
  refreshSections(scope, ['profile'])
  return textOf(answer, 'award', 'already')
}
