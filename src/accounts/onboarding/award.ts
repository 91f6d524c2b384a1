import { callProcedure } from '../../backend/client.ts'
import { deviceRegistrationProvider } from '../../backend/deviceRegistration.ts'
import { refreshSections } from '../../backend/refresh.ts'
import { useScope } from '../../backend/scope.ts'
import { asObject, textOf } from '../../core/json.ts'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'

/** What came of the starter points for a step: "awarded", "device_used" or "already". */
async function askForAward(procedure: string, parameters: Record<string, unknown>): Promise<string> {
  return textOf(asObject(await callProcedure(procedure, parameters), procedure), 'award', 'already')
}

export const acceptRules = () => askForAward('accept_rules', { p_name: null })

/** The keys are those of the points that the member has understood. */
export const ackFaqAppTested = (keys: readonly string[]) => askForAward('ack_faq_app_tested', { p_items: keys })

/** Finishes a step and tells what came of its points; `awardedText` is for when they were given. */
export function useClaimStarterPoints() {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  return async (finishStep: () => Promise<string>, awardedText: string) => {
    // The server gives starter points to one account a device, so it must know the device first: a registration that
    // failed is tried again.
    await scope.refresh(deviceRegistrationProvider)
    await scope.fetch(deviceRegistrationProvider)
    const award = await finishStep()
    refreshSections(scope, ['profile'])
    if (award === 'awarded') showToast(awardedText)
    else if (award !== 'device_used') showToast(t('Đã lưu.', 'Saved.'))
    else {
      showToast(t(
        'Thiết bị này đã nhận điểm onboarding ở tài khoản khác — không cộng điểm.',
        'This device already received onboarding points on another account — no points added.',
      ), { error: true })
    }
  }
}
