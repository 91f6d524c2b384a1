/*
 * Turns a refusal for want of a slot or a gem into a toast that says what is missing, with a
 * button that opens the matching help dialog. The numbers for both come from the refusal's own
 * details, so the toast and the dialog agree. Other errors go on to the quota guard's
 * showActionError. The gem help can also be opened separately by a caller that has a balance.
 */
import { BackendError } from '../core/backendErrors.ts'
import {
  availableGems, type GemBalance, parseGemBalanceCompact, parsePerkSlotQuotaCompact,
} from '../core/balances.ts'
import type { PerkUse } from '../core/kinds.ts'
import { useQuotaGuard } from '../quota/QuotaNotices.tsx'
import { slotFullMessage } from '../ui/backendErrorTexts.ts'
import { type Dialogs, useDialogs } from '../ui/controls/dialogs.tsx'
import { GemIcon } from '../ui/controls/GemIcon.tsx'
import { GemGlyphText, gemGlyph } from '../ui/controls/GlyphText.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useAppStrings, useText } from '../ui/strings.ts'
import styles from './SlotUsageBanner.module.css'
import { showSlotHelpDialog } from './SlotUsageBanner.tsx'

/**
 * For an action that needs a slot or a gem: a refusal for want of one says how many reports are missing, and its
 * button explains slots and gems. Any other failure shows as usual.
 */
export function usePerkLimitError(): (error: unknown, use: PerkUse) => void {
  const t = useText()
  const strings = useAppStrings()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { showActionError } = useQuotaGuard()
  return function showPerkLimitError(error, use) {
    // An error that isn't a BackendError leaves both fields undefined, so neither parser runs and
    // the error reaches showActionError.
    const { hint, details } = error instanceof BackendError ? error : {}
    // The hint decides how details is read, as gems and slots have different formats. At most one
    // of the two values is set.
    const gems = hint === 'no_gem' ? parseGemBalanceCompact(details) : undefined
    const quota = hint === 'perk_slots_full' ? parsePerkSlotQuotaCompact(details) : undefined
    // The button's callback drops the dialog's promise, so the toast doesn't wait until the help
    // is closed.
    const explain = (text: string, onAction: () => unknown) =>
      showToast(text, { error: true, action: 'ⓘ', onAction: () => void onAction() })
    // With gems.missing at 3, the English text asks for 3 more test reports to get 1 gem.
    if (gems) {
      const text = t(
        `Hết ${gemGlyph}: cần gởi báo cáo test thêm ${gems.missing} cái nữa để có 1 ${gemGlyph}.`,
        `No ${gemGlyph} left: send ${gems.missing} more test reports to get 1 ${gemGlyph}.`,
      )
      explain(text, () => showGemHelpDialog(dialogs, gems))
    } else if (quota) {
      explain(slotFullMessage(strings, quota, use), () => showSlotHelpDialog(dialogs, quota))
    } else showActionError(error)
  }
}

/**
 * Title and body are components and not finished strings, because their texts come from useText, a
 * hook that may run only while rendering. This function itself uses no hook, so an event handler
 * can call it.
 */
export const showGemHelpDialog = (dialogs: Dialogs, gems: GemBalance): Promise<void> =>
  dialogs.alert({ icon: <GemIcon size={56} />, title: <GemHelpTitle />, body: <GemHelpText gems={gems} /> })

const GemHelpTitle = () => useText()('Ngọc là gì?', 'What are gems?')

function GemHelpText({ gems }: { gems: GemBalance }) {
  const t = useText()
  const available = availableGems(gems)
  // For perGem 10, 2 available and 4 missing, the text says that every 10 reports make 1 gem, that
  // the user has 2, and that 4 more reports bring another. The blank lines between the paragraphs
  // are part of the string.
  const text = t(
    'Những viên Ngọc Rồng huyền thoại đã xuất hiện! Hãy thu thập những viên ngọc, triệu hồi Rồng Thần và mở ra những điều ước không tưởng. Cùng Cộng đồng Quorvel bước vào hành trình phiêu lưu, test app, vượt qua giới hạn của app, đẩy app lên Production và lên top hiển thị trên Google Play!\n\n' +
      `Mỗi ${gems.perGem} báo cáo bạn đã test cho app người khác (cộng dồn mọi app) = 1 ${gemGlyph}.\n\n` +
      `Tạo 1 nhiệm vụ đặc biệt tốn 1 ${gemGlyph}.\n\n` +
      `Bạn đang có ${available} ${gemGlyph}. Gởi thêm ${gems.missing} báo cáo nữa để có thêm 1 ${gemGlyph}.`,
    'The legendary Dragon Balls have appeared! Collect the gems, summon the Eternal Dragon and unlock wishes beyond imagination. Join the Quorvel community on an adventure: test apps, push your app past its limits, take it to Production and climb the Google Play rankings!\n\n' +
      `Every ${gems.perGem} reports you test for other people’s apps (all apps combined) = 1 ${gemGlyph}.\n\n` +
      `Creating a special mission costs 1 ${gemGlyph}.\n\n` +
      `You have ${available} ${gemGlyph}. Send ${gems.missing} more reports to get another ${gemGlyph}.`,
  )
  return <GemGlyphText text={text} className={styles.text} />
}
