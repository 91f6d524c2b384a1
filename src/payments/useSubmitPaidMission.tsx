/*
 * Takes a filled form for a paid mission through confirmation to the server. The cost is worked
 * out once, shown in the dialog and later compared with the mission that comes back, so the
 * closing message can name the figures that really hold. createOnce ties the steps together: it
 * gets the question, the call and what follows success.
 */
import { useScope } from '../backend/scope.ts'
import type { GemBalance } from '../core/balances.ts'
import { formatVnd } from '../core/formats.ts'
import type { Mission } from '../missions/mission.ts'
import { missionDayOffsetProvider } from '../missions/missionSources.ts'
import { useCreateOnce } from '../missions/useCreateOnce.ts'
import { gemCostText } from '../points/gemCostText.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { GemGlyphText } from '../ui/controls/GlyphText.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { paidMissionCost } from './paidMissionCost.ts'
import { createPaidMission, type PaidMissionForm, parseIntField } from './paidMissionForm.ts'
import styles from './payments.module.css'
import { escrowRoute } from './vndLinks.ts'
import { myVndProvider, type VndMissionSettings } from './vndSources.ts'

type Cost = ReturnType<typeof paidMissionCost>

/** Asks once more, and sends the mission; the page of its deposit takes the form's place. */
export function useSubmitPaidMission(appId: string, form: PaidMissionForm, settings: VndMissionSettings, gems: GemBalance | undefined) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { replace } = useNavigation()
  const { showToast, showErrorToast } = useToast()
  const { createOnce, isBusy } = useCreateOnce(showErrorToast)

  function showPaidMissionConfirm(cost: Cost): Promise<boolean> {
    const [most, total] = [formatVnd(cost.perTester), formatVnd(cost.total)]
    const costs = t(
      `Mỗi người nhận tối đa ${most} · ${form.participants} người.\nTiền chốt đủ: ${total} (nộp sau cũng được, không bắt buộc).\nAdmin duyệt xong nhiệm vụ mới hiện cho tester.`,
      `Up to ${most} per person · ${form.participants} people.\nFull escrow: ${total} (can be paid later, optional).\nTesters see the mission after admin approval.`,
    )
    return dialogs.confirm({
      palette: 'escrow', title: t('Gửi nhiệm vụ trả tiền?', 'Send paid mission?'), confirmLabel: t('Gửi admin duyệt', 'Send for approval'),
      body: <GemGlyphText className={styles.explanation} text={costs + gemCostText(t, gems)} />,
    })
  }

  /** A form that changed after a lost answer has been sent as it was at first. */
  function sentText({ vnd }: Mission, confirmed: Cost): string {
    // If 10,000 per person was sent, the answer got lost and the form now says 20,000, the mission
    // returned still has 10,000. The figures differ, so the message names those of the mission.
    // Without payment data there is nothing to compare.
    if (!vnd || (vnd.rewardVndPerPerson === confirmed.perTester && vnd.escrowTotal === confirmed.total)) {
      return t('Đã gửi — chờ admin duyệt', 'Sent — awaiting admin approval')
    }
    const [most, total] = [formatVnd(vnd.rewardVndPerPerson), formatVnd(vnd.escrowTotal)]
    return t(
      `Đã gửi, nhưng với tối đa ${most} mỗi người và tiền chốt đủ ${total}`,
      `Sent, but with up to ${most} per person and a full escrow of ${total}`,
    )
  }

  async function confirmCreatePaidMission(): Promise<void> {
    // Checked before the cost and the dialog, so nobody confirms a form that lacks a picture.
    if (form.kind === 'ab' && !(form.imageA && form.imageB)) {
      showToast(t('Chọn đủ ảnh phương án A và B', 'Pick an image for both option A and option B'), { error: true })
      return
    }
    // Days of other missions push this one into dearer days: by the default settings, seven days
    // cost 10,000 from offset 0 but 21,000 from offset 2. An offset not loaded yet counts as 0.
    const dayOffset = scope.get(missionDayOffsetProvider).data?.vnd ?? 0
    const cost = paidMissionCost({ ...form, reward: parseIntField(form.reward) }, settings, dayOffset)
    await createOnce({
      confirm: () => showPaidMissionConfirm(cost),
      // Refreshes after a failure too, since the mission may exist although its answer got lost.
      // Nothing waits for that refresh.
      create: (formId) => createPaidMission(appId, form, formId).finally(() => void scope.refresh(myVndProvider)),
      onCreated(mission) {
        showToast(sentText(mission, cost))
        // Replacing keeps the form out of the history, so going back doesn't lead to a form
        // already sent.
        replace(escrowRoute(mission.id, { justCreated: true }))
      },
    })
  }

  return { confirmCreatePaidMission, isBusy }
}
