/*
 * Warns a member about to change their name that payments will pause for some days. It appears
 * only while paid missions are on and no mission reports are missing.
 */
import { useAtomValue } from 'jotai'
import { MdPayments } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { NoteLine } from '../ui/controls/NoteLine.tsx'
import { useText } from '../ui/strings.ts'
import { parseVndMissionSettings, vndEnabledProvider, vndMissionSettingsProvider } from './vndSources.ts'

/** In the dialog that changes a name: owners pay nobody who has just taken another one. */
export function PayoutHoldNotice() {
  const isEnabled = useAtomValue(vndEnabledProvider)
  const missing = useSource(userProfileProvider).data?.missionReportsMissing
  // Compared with 0 exactly, so the notice stays hidden while the profile is still loading and the
  // count is undefined.
  return isEnabled && missing === 0 ? <HoldLine /> : null
}

function HoldLine() {
  const t = useText()
  // Until the settings arrive, parseVndMissionSettings without an argument supplies the number of
  // days.
  const { accountStableDays: days } = useSource(vndMissionSettingsProvider).data ?? parseVndMissionSettings()
  return (
    <NoteLine icon={<MdPayments />}>
      {t(
        `Đổi tên thì ${days} ngày sau mới nhận được tiền từ nhiệm vụ trả tiền 💵.`,
        `After a name change you can receive money from paid missions again only after ${days} days 💵.`,
      )}
    </NoteLine>
  )
}
