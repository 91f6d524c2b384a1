/*
 * Opens a dialog that explains how VND payments run between app owner and tester. The caller
 * supplies the dialogs object and the periods, which are put into the text, so the rules shown
 * follow the terms passed in. The promise comes from the alert.
 */
import { MdInfoOutline } from 'react-icons/md'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import { useText } from '../ui/strings.ts'
import styles from './payments.module.css'

/** In days. */
export interface VndTerms {
  /**
   * How long payout account and profile name must stay unchanged before the owner sees the
   * account; any change to either counts.
   */
  stableDays: number
  /**
   * Runs from the moment the account details become visible to the owner, not from the acceptance
   * of the report.
   */
  payDays: number
  /**
   * After this many days without an answer the payment counts as received.
   */
  confirmDays: number
}

/** Who pays whom, by when, and who decides. */
export const showVndHowItWorks = (dialogs: Dialogs, terms: VndTerms): Promise<void> =>
  dialogs.alert({ icon: <MdInfoOutline />, title: <HowItWorksTitle />, body: <VndHowItWorksText {...terms} /> })

/**
 * A component rather than a plain string, because useText is a hook and showVndHowItWorks is an
 * ordinary function that may run in a click handler.
 */
const HowItWorksTitle = () => useText()('Tiền VND hoạt động ra sao', 'How VND payments work')

/**
 * Both languages state the same rules with the same three periods, so a changed rule has to be
 * edited in each.
 */
function VndHowItWorksText({ stableDays, payDays, confirmDays }: VndTerms) {
  const t = useText()
  return (
    <p className={styles.explanation}>
      {t(
        '• Admin không đứng giữa thanh toán: chủ app tự chuyển khoản cho tester.\n' +
          `• Bài được duyệt → có khoản chủ app phải trả. Tester cần nhập tài khoản nhận tiền; tài khoản (và tên hồ sơ) phải giữ nguyên ${stableDays} ngày thì chủ app mới thấy STK + SĐT.\n` +
          `• Từ lúc đó chủ app có ${payDays} ngày để chuyển khoản rồi tải ảnh chụp lên.\n` +
          `• Tester kiểm tra rồi bấm "Đã nhận" hoặc "Chưa nhận". Không bấm thì ${confirmDays} ngày sau tự tính là đã nhận.\n` +
          '• Chủ app không trả sẽ bị chặn tạo nhiệm vụ trả tiền.\n' +
          '• Có vấn đề gì thì bấm "Liên hệ admin". Quyết định của admin là quyết định cuối cùng.\n\n' +
          'Rủi ro Chủ app và Tester tự chịu và đồng ý không kiện cáo pháp luật.',
        '• Admins are not a payment middleman: the app owner transfers money to the tester directly.\n' +
          `• When a report is accepted, the owner owes the tester. The tester needs a payout account; it (and your profile name) must stay unchanged for ${stableDays} days before the owner can see the account number and phone.\n` +
          `• From then the owner has ${payDays} days to transfer and upload a screenshot.\n` +
          `• The tester checks and taps "Received" or "Not received". No answer within ${confirmDays} days counts as received.\n` +
          '• Owners who do not pay are blocked from creating paid missions.\n' +
          '• Any problem: tap "Contact admin". The admin\'s decision is final.\n\n' +
          'The app owner and the tester bear the risks themselves and agree not to take legal action.',
      )}
    </p>
  )
}
