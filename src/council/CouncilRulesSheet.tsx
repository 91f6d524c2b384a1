/*
 * Puts an info button into an app bar and opens the council's rules from it as a dialog, in
 * Vietnamese or English. The sheet doesn't navigate itself: it hands a boolean to `onClose`, which
 * travels back through `openSheet` to the button's handler. Only that handler knows the way to the
 * full rules. The wording stands in one constant at the end, a single string for each language.
 */
import { MdGavel, MdInfoOutline, MdMenuBook } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { CandleLightView } from '../ui/effects/CandleLightView.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import styles from './CouncilRulesSheet.module.css'

/** For the app bars of the council's pages. */
export function CouncilRulesButton() {
  const t = useText()
  const { openSheet } = useDialogs()
  const { go } = useNavigation()
  // Navigation comes after the await, so it starts only once the sheet has given its answer.
  async function showCouncilRulesSheet() {
    const wantsAll = await openSheet<boolean>((close) => <CouncilRulesSheet onClose={close} />)
    // "Full rules" answers true and leads to `/rules`; "Close" answers false and leaves the user
    // on the page. An answer of undefined would count as false as well.
    if (wantsAll) go('/rules')
  }
  return <IconButton icon={<MdInfoOutline />} label={t('Luật Hội đồng', 'Council rules')} onClick={() => void showCouncilRulesSheet()} />
}

/**
 * Both buttons end in the same callback and differ only in the boolean, so a further button would
 * need a wider answer type here and in the `openSheet` call.
 */
function CouncilRulesSheet({ onClose }: { onClose: (wantsAll: boolean) => void }) {
  const t = useText()
  return (
    <DialogBody
      isText picture={<CandleLightView />} title={<span className={styles.title}><MdGavel />{t('Luật Hội đồng', 'Council rules')}</span>}
      actions={(
        <>
          <Button kind="text" icon={<MdMenuBook />} onClick={() => onClose(true)}>{t('Xem luật đầy đủ', 'Full rules')}</Button>
          <Button wide={false} onClick={() => onClose(false)}>{t('Đóng', 'Close')}</Button>
        </>
      )}
    >
      <p className={styles.rules}>{t(rules.vi, rules.en)}</p>
      <p className={styles.note}>
        {t(
          'Bạn chỉ có thể nhìn thấy và tham gia vụ phán xử khi bạn đã test app đó trong thời gian gần đây.',
          'You can only see and take part in a case if you have tested that app recently.',
        )}
      </p>
    </DialogBody>
  )
}

/**
 * The line breaks belong to the strings, which is why the rules start at the left margin:
 * indenting them would put spaces into the text. Both languages keep the same fourteen numbers, so
 * a rule added or moved in one has to be added or moved in the other. The constant may stand below
 * the components because they read it only when they render, after the module has been evaluated.
 */
const rules = {
  vi: `1. Tester phải qua màn hình chờ / loading / đăng nhập.
2. Thời gian test: tối thiểu 30 giây.
3. Bấm ít nhất 2 chỗ / 2 nút.
4. Chụp hình khác nhau trong vòng 7 ngày.
5. App không cài được / mở là đứng / crash → bấm "Không tải được".
6. Đối với app ít màn hình: chủ app phải chấp nhận những ảnh giống nhau, nếu không thì tester ngán test, và không test app đó.
7. Watermark: KHÔNG khuyến khích, và không phải là nội dung chính để Hội đồng Người Phán Xử căn cứ.
8. Khuyến khích: chủ app tạo sẵn ngày giờ trong app của mình, để khi tester chụp hình thì có sẵn.
9. CẤM: bot, script test tự động, phone farm.
10. Chủ app BẮT BUỘC cung cấp account test nếu app có đăng nhập, KHÔNG được yêu cầu tester dùng tài khoản thật, thông tin cá nhân.
11. Với app cần test: chủ app KHÔNG được yêu cầu chơi qua màn, lên level.
12. Với app cần test: chủ app KHÔNG được yêu cầu tester dùng hết tính năng.
13. Tester có quyền từ chối những app đòi quyền nhạy cảm: camera, danh bạ, vị trí, overlay, đọc thông báo.
14. Mọi người nếu cần chỉnh sửa luật thêm thì cùng bàn bạc tại Zalo, Facebook, để chúng ta pass 14 ngày closed test (thử nghiệm khép kín) của Google.`,
  en: `1. Testers must get past the splash / loading / sign-in screen.
2. Test time: at least 30 seconds.
3. Tap at least 2 places / 2 buttons.
4. Screenshots must differ within 7 days.
5. App won't install / freezes on launch / crashes → tap "Can’t download".
6. For apps with few screens: the app owner must accept similar screenshots, otherwise testers get tired of testing and stop testing that app.
7. Watermarks: NOT encouraged, and not the main thing the Judge Council relies on.
8. Encouraged: app owners show the date and time inside their app, so it's already there when testers take a screenshot.
9. FORBIDDEN: bots, automated test scripts, phone farms.
10. App owners MUST provide a test account if the app has sign-in, and must NOT ask testers to use real accounts or personal information.
11. For apps under test: app owners must NOT require beating levels or leveling up.
12. For apps under test: app owners must NOT require testers to use every feature.
13. Testers may refuse apps that ask for sensitive permissions: camera, contacts, location, overlay, notification access.
14. If anyone wants to change the rules, let's discuss on Zalo and Facebook, so we all pass Google's 14-day closed test.`,
}
