import { callProcedure } from '../../backend/client.ts'
import { deviceRegistrationProvider } from '../../backend/deviceRegistration.ts'
import { refreshSections } from '../../backend/refresh.ts'
import { type Scope, useScope } from '../../backend/scope.ts'
import { asObject, textOf } from '../../core/json.ts'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'

/** Asks for the starter points of one step: "awarded", "device_used" or "already". */
async function claimStarterPoints(scope: Scope, procedure: string, parameters: Record<string, unknown>): Promise<string> {
  // The server gives starter points to one account a device, so it must know the device first.
  await scope.fetch(deviceRegistrationProvider)
  const answer = asObject(await callProcedure(procedure, parameters), procedure)
  refreshSections(scope, ['profile'])
  return textOf(answer, 'award', 'already')
}

/** Claims the points and tells what came of it; `awardedText` is for when they were given. */
export function useClaimStarterPoints() {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  return async (procedure: string, parameters: Record<string, unknown>, awardedText: string) => {
    const award = await claimStarterPoints(scope, procedure, parameters)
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
