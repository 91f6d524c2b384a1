/*
 * Sets or clears an app's production mark after a confirmation. The direction and the user's role
 * choose one set of texts: three of them fill the dialog, and the fourth is kept for the toast.
 * The backend call and that toast run together as one page action, so a failed call shows no
 * success message.
 */
import { MdUndo } from 'react-icons/md'
import { callTwiceAtMost } from '../../backend/lostAnswer.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { ProductionBadge } from '../../ui/controls/ProductionBadge.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { useAppPage } from '../appPage.ts'

/**
 * Sends the wanted state rather than a toggle, so a repeated call asks for the same state again
 * and can't flip the mark back.
 */
const markAppProduction = (appId: string, isOn: boolean): Promise<unknown> =>
  callTwiceAtMost('mark_app_production', { p_app: appId, p_on: isOn })

interface ProductionTexts {
  title: string
  body: string
  confirmLabel: string
  /**
   * For the toast after success; the dialog doesn't get it.
   */
  doneMessage: string
}

/**
 * Marking has the same texts for everyone. The role matters only when the mark is taken back,
 * which is why isOn is looked at first.
 */
function productionTexts(t: Translate, isOn: boolean, asAdmin: boolean): ProductionTexts {
  if (isOn) {
    return {
      title: t('Đánh dấu app đã lên production?', 'Mark the app as live in production?'),
      body: t(
        'App production mặc định tạm dừng nhận test — muốn test tiếp thì mở lại và trả phí mỗi ngày. Vẫn tạo được nhiệm vụ đặc biệt. Lỡ bấm nhầm thì bỏ đánh dấu được ngay ở màn này.',
        'Production apps are paused by default — to keep testing, resume it and pay a daily fee. You can still run special missions. Marked it by mistake? You can undo it right here.',
      ),
      confirmLabel: t('Đã lên production', 'It’s live'),
      doneMessage: t('Đã đánh dấu production 🎉', 'Marked as production 🎉'),
    }
  }
  // Administrators all read Vietnamese.
  if (asAdmin) {
    return {
      title: 'Bỏ đánh dấu production?',
      body: 'Bot sẽ không tự đánh dấu lại app này.',
      confirmLabel: 'Bỏ đánh dấu',
      doneMessage: 'Đã bỏ đánh dấu production',
    }
  }
  return {
    title: t('Quay về closed testing?', 'Back to closed testing?'),
    body: t(
      'App bỏ chấm xanh và không còn tính phí production. Nếu app đang tạm dừng, bấm "Mở lại nhận tester" để test tiếp như app closed testing.',
      'The green dot is removed and the production fee no longer applies. If the app is paused, tap "Resume accepting testers" to keep testing it as a closed-testing app.',
    ),
    confirmLabel: t('Quay về closed testing', 'Back to closed testing'),
    doneMessage: t('Đã quay về closed testing', 'Back to closed testing'),
  }
}

/** On an app's page: marks the app as live in the store, or takes that back, after asking. */
export function useMarkProduction(appId: string, { asAdmin = false } = {}): (isOn: boolean) => Promise<void> {
  const t = useText()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { runAppPageAction } = useAppPage()
  return async (isOn) => {
    // Splits off the toast text, so that the rest can be spread into the dialog's options, which
    // use the same key names.
    const { doneMessage, ...texts } = productionTexts(t, isOn, asAdmin)
    if (!(await dialogs.confirm({ ...texts, icon: isOn ? <ProductionBadge size={10} /> : <MdUndo /> }))) return
    await runAppPageAction(async () => {
      // Awaited before the toast: a rejection skips the message and goes to runAppPageAction.
      await markAppProduction(appId, isOn)
      showToast(doneMessage)
    })
  }
}
