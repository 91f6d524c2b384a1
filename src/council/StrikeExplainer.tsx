/*
 * Renders a text button that opens an alert dialog with the strike rules in Vietnamese or English.
 * The strike limit comes in as a prop and is written into both texts, while the 30-day expiry and
 * the 4-hour lock are plain words inside them. The chosen text goes through LightMarkup inside a
 * paragraph that keeps the line breaks of the source strings.
 */
import { MdInfoOutline } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { LightMarkup } from '../ui/LightMarkup.tsx'
import { useText } from '../ui/strings.ts'

/** "What is a strike?" */
export function StrikeExplainerButton({ strikeLimit }: { strikeLimit: number }) {
  const t = useText()
  const { alert } = useDialogs()
  // Serves as the button's label and as the dialog's heading, so the two stay the same.
  const title = t('Cảnh báo là gì?', 'What is a strike?')
  // The text builders are consts declared further down, which works because they are read on a
  // click, after the module has loaded. Without pre-line the browser would fold the blank lines
  // and run the paragraphs together.
  const showStrikeExplainer = () => alert({
    icon: <MdInfoOutline />, title,
    body: <p style={{ whiteSpace: 'pre-line' }}><LightMarkup text={t(vietnameseText(strikeLimit), englishText(strikeLimit))} /></p>,
  })
  return <Button kind="text" icon={<MdInfoOutline />} onClick={() => void showStrikeExplainer()}>{title}</Button>
}

/**
 * Line breaks in this template reach the screen, so wrapping a long line here would also break it
 * in the dialog. A limit of 3 gives "Đủ **3 cảnh báo**". Keep the paragraphs in step with
 * englishText.
 */
const vietnameseText = (limit: number) => `Bạn bị **1 cảnh báo** khi có đủ hai điều: chủ app từ chối báo cáo của bạn, và Hội đồng kết luận “Chủ app đúng” / “Trùng”. Chủ app cũng bị 1 cảnh báo khi từ chối một báo cáo mà Hội đồng kết luận “Tester đúng”.

Mỗi cảnh báo tự mất sau **30 ngày**.

Đủ **${limit} cảnh báo** thì tài khoản bị khóa **4 giờ**. Hết khóa, các cảnh báo vẫn còn: thêm 1 cảnh báo nữa là khóa thêm 4 giờ. Khi bị khóa, bạn chỉ test được trong nhóm của mình, và các app đang mở cho tester của bạn tạm dừng.

Hãy nói rõ lý do với chủ app và Hội đồng. Chủ app nào đòi hỏi quá nhiều thì bạn có thể thôi test app đó.

Hội đồng xử sai? Hãy kiện lên **Hội đồng Tối cao**: thắng kiện thì cảnh báo được gỡ.

Nhờ người khác **bảo lãnh** để gỡ cảnh báo: góp điểm hoặc [gold], hoặc nhờ một Người Phán Xử (top 3 bảng xếp hạng Người Phán Xử). Hãy hỏi trong nhóm Facebook / Zalo.`

/**
 * The 30 days and 4 hours are not read from a setting, so a change to either rule has to be
 * written by hand in both languages.
 */
const englishText = (limit: number) => `You get **1 strike** when both happen: the app owner rejects your report, and the Council rules “Owner is right” / “Duplicate”. App owners also get 1 strike when they reject a report and the Council rules “Tester is right”.

Each strike expires after **30 days**.

**${limit} strikes** lock your account for **4 hours**. The strikes stay after the lock ends, and one more locks it for another 4 hours. While locked you can only take part in group testing, and your apps that are open to testers are paused.

Talk clearly with the app owner and the Council about your reasons. You may stop testing an app whose owner asks too much.

If the Council got it wrong, appeal to the **Supreme Council of Judges**: winning removes the strike.

Ask others to **vouch** for you to clear strikes: they chip in points or [gold], or a Judge helps (top 3 on the Judges leaderboard). Ask in the Facebook / Zalo group.`
