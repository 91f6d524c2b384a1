/*
 * Takes a filled-in mission form to a created mission. submitNewMission first checks the pictures
 * of an A/B mission, then gives createOnce three steps: a dialog that states the price, the call
 * itself, and what follows success. When it fails, the two sources that the price may depend on
 * are refreshed and the error is shown.
 */
import { useScope } from '../backend/scope.ts'
import { usePerkLimitError } from '../catalogue/perkLimits.tsx'
import type { GemBalance } from '../core/balances.ts'
import { formatCompactCount } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { gemCostText } from '../points/gemCostText.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { GemGlyphText } from '../ui/controls/GlyphText.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { createMission } from './missionCalls.ts'
import { missionCharge, type MissionMeans } from './missionCost.ts'
import type { MissionForm } from './missionForm.ts'
import styles from './MissionsScreen.module.css'
import { missionDayOffsetProvider, missionMinRewardPerDayProvider } from './missionSources.ts'
import { useCreateOnce } from './useCreateOnce.ts'

/** Asks once more, and creates the mission, whose page takes the form's place. */
export function useSubmitNewMission(appId: string, form: MissionForm, means: MissionMeans, gems: GemBalance | undefined) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { replace } = useNavigation()
  const { showToast } = useToast()
  const showPerkLimitError = usePerkLimitError()
  const { createOnce, isBusy } = useCreateOnce((error) => {
    // What others pay, or a mission of one's own, may have changed the price.
    void scope.refresh(missionMinRewardPerDayProvider)
    void scope.refresh(missionDayOffsetProvider)
    showPerkLimitError(error, 'mission')
  })
  const { publishHours } = means.settings

  function confirmNewMissionDialog(): Promise<boolean> {
    const { locked, fee, charged } = missionCharge(form, means)
    // The order must match the names on the left. The total is the charge that missionCharge
    // gives, not a sum made here.
    const [reward, fees, total] = [locked, fee, charged].map(formatCompactCount)
    // Both texts end in a space, because the next sentence is joined on without one.
    const costs = t(
      `Khóa ${reward} điểm thưởng + ${fees} điểm phí = trừ ${total} điểm ngay bây giờ. `,
      `Locks ${reward} reward points + ${fees} fee = ${total} points charged now. `,
    )
    // An instant mission opens at once. Otherwise only the span is told: with publishHours at 24,
    // some time within the next 24 hours.
    const opens = form.instant
      ? t('Nhiệm vụ mở công khai ngay lập tức.', 'The mission goes public immediately.')
      : t(
        `Nhiệm vụ sẽ mở công khai vào một giờ ngẫu nhiên trong ${publishHours} giờ tới (bạn không biết trước giờ đó).`,
        `It will go public at a random time within the next ${publishHours}h (you will not know when).`,
      )
    return dialogs.confirm({
      title: t('Tạo nhiệm vụ?', 'Create mission?'), confirmLabel: t('Tạo', 'Create'),
      body: <GemGlyphText className={styles.explanation} text={costs + opens + gemCostText(t, gems)} />,
    })
  }

  async function submitNewMission(): Promise<void> {
    // Both pictures are needed: with A picked and B missing, the form stops here, before the price
    // is asked about. Other kinds pass straight on.
    if (form.kind === 'ab' && !(form.imageA && form.imageB)) {
      showToast(t('Chọn đủ ảnh phương án A và B', 'Pick an image for both option A and option B'), { error: true })
      return
    }
    await createOnce({
      confirm: confirmNewMissionDialog,
      // appId stands after the spread, so it wins over one that the form might carry.
      create: (formId) => createMission({ ...form, appId }, formId),
      // As it was made: the form may have changed since a first try whose answer got lost.
      onCreated({ id, instant }) {
        showToast(instant
          ? t('Đã tạo và mở nhiệm vụ', 'Mission created and opened')
          : t(`Đã tạo. Nhiệm vụ sẽ tự mở trong ${publishHours} giờ tới.`, `Created. It opens automatically within ${publishHours}h.`))
        // Replacing instead of pushing keeps the sent form out of the way back.
        replace(pathTo('/missions/:id', { id }))
      },
    })
  }

  return { submitNewMission, isBusy }
}
