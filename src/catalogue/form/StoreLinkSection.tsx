import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import {
  MdCheckCircle, MdContentPaste, MdInfoOutline, MdOpenInBrowser, MdOutlineShop, MdPhoneAndroid, MdRefresh, MdScreenshot,
  MdWifiOff,
} from 'react-icons/md'
import type { AppFormLookupState } from '../../core/kinds.ts'
import { isPackageId } from '../../core/storePage.ts'
import { playDetailsUrl } from '../../platform/device.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { FoldingRows } from '../../ui/controls/FoldingRows.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './AppForm.module.css'
import { hasIcon } from './appFormState.ts'
import type { AppFormSection } from './formFields.ts'
import { openStoreForCapture } from './iconSteps.ts'
import { copyLinkAndOpenChrome, pasteStoreLink } from './linkSteps.ts'
import { fillFromInstalledApp, retryStoreLookup } from './storeLookup.ts'

/** The store link, and what could be found out with it. */
export const StoreLinkSection = (section: AppFormSection) => (
  <section className={styles.section}>
    <StoreLinkField {...section} />
    <LookupResult {...section} />
  </section>
)

function StoreLinkField({ form, state, field }: AppFormSection) {
  const t = useText()
  return (
    <TextField
      {...field('link')} type="url" label={t('Link Play Store', 'Play Store link')} hint={`${playDetailsUrl('')}…`}
      helper={t(
        'Dán link app từ Play Console / Play Store. App tự điền package, tên, icon bên dưới.',
        'Paste the app link from Play Console / Play Store. Package, name and icon are filled in below automatically.',
      )}
      icon={<MdOutlineShop />} autoComplete="off" enterKeyHint="next"
      trailing={(
        <IconButton
          icon={<MdContentPaste />} label={t('Dán từ clipboard', 'Paste from clipboard')} disabled={state.isSaving}
          onClick={() => void pasteStoreLink(form)}
        />
      )}
    />
  )
}

interface LookupStatus {
  mark: ReactNode
  look?: string | undefined
  text: string
}

function useLookupStatus(lookupState: AppFormLookupState, hasName: boolean): LookupStatus | undefined {
  const t = useText()
  const good = { mark: <MdCheckCircle />, look: styles.good }
  switch (lookupState) {
    case 'idle':
      return undefined
    case 'loading':
      return { mark: <ProgressRing size={16} stroke={2} />, text: t('Đang lấy thông tin app…', 'Fetching app info…') }
    case 'found':
      return { ...good, text: t(
        'Đã lấy tên và icon từ Play Store — kiểm tra lại bên dưới, sửa nếu cần.',
        'Name and icon fetched from the Play Store — check below and edit if needed.',
      ) }
    case 'foundLocal':
      return { ...good, text: t(
        'Play chưa có trang công khai — đã lấy tên và icon từ app cài trên máy này. Kiểm tra lại bên dưới.',
        'Play has no public page yet — name and icon taken from the app installed on this device. Check below.',
      ) }
    case 'foundLocalNoIcon':
      return { ...good, text: t(
        'Play chưa có trang công khai — đã lấy tên từ app cài trên máy này; icon đang tải lên hoặc tải lỗi, có thể dán link icon tay.',
        'Play has no public page yet — name taken from the app installed on this device; the icon is uploading or failed, you can paste an icon link manually.',
      ) }
    case 'notPublic':
      return { mark: <MdInfoOutline />, look: styles.info, text: hasName
        ? t(
          'Play chưa có trang công khai (closed testing) và máy này chưa cài app nên chưa có icon. Để trống cũng đăng được: cài app lên máy này rồi mở nó trong "App của tôi" là app tự điền icon, bot tester cũng điền trong ≤ 1 tiếng. Muốn có icon ngay: "Chụp icon từ Play" → chụp màn hình Play Store → quay lại, app tự cắt icon.',
          'Play has no public page (closed testing) and this device doesn’t have the app, so there’s no icon yet. You can publish without it: install the app on this device and open it under "My apps" and the icon is filled in automatically; the tester bot also fills it in within about an hour. Want the icon now: "Capture icon from Play" → screenshot the Play Store → come back and the icon is cropped automatically.',
        )
        : t(
          'Play chưa có trang công khai cho app này (closed testing — chỉ tài khoản tester đăng nhập mới thấy) và máy này chưa cài app. Tên + icon để trống cũng đăng được: cài app lên máy này rồi mở nó trong "App của tôi" là app tự điền, bot tester cũng điền trong ≤ 1 tiếng sau khi đăng. Muốn có icon ngay: bấm "Chụp icon từ Play" → chụp màn hình Play Store → quay lại, app tự cắt icon. Cách khác: "Mở Chrome" (link đã copy) → dán link → Chia sẻ trang (tên) / bấm giữ icon → Chia sẻ hình ảnh (icon) → chọn app này.',
          'Play has no public page for this app (closed testing — only signed-in tester accounts can see it) and this device doesn’t have it installed. You can publish with the name and icon blank: install the app on this device and open it under "My apps" and both are filled in automatically; the tester bot also fills them in within about an hour. Want the icon now: tap "Capture icon from Play" → screenshot the Play Store → come back and the icon is cropped automatically. Alternatively: "Open Chrome" (link already copied) → paste the link → Share page (name) / long-press the icon → Share image (icon) → choose this app.',
        ) }
    case 'error':
      return { mark: <MdWifiOff />, look: styles.wrong, text: t(
        'Không kết nối được Play Store. Bạn có thể điền tay hoặc thử lại.',
        'Could not reach the Play Store. You can fill in manually or retry.',
      ) }
  }
}

function LookupResult(section: AppFormSection) {
  const t = useText()
  const { form, state } = section
  const { lookupState } = state
  const status = useLookupStatus(lookupState, state.name.trim() !== '')
  const isFailure = lookupState === 'notPublic' || lookupState === 'error'
  return (
    <div aria-live="polite" className={styles.result}>
      <FoldingRows unfolds>
        {status && (
          <div key={isFailure ? 'failure' : 'status'} className={clsx(isFailure && styles.failure)}>
            <div className={clsx(styles.status, status.look)}>
              {status.mark}
              <p>{sentencesOf(status.text).map((sentence) => <span key={sentence}>{sentence}</span>)}</p>
              {lookupState === 'error' && (
                <Button kind="text" onClick={() => void retryStoreLookup(form)}>{t('Thử lại', 'Retry')}</Button>
              )}
            </div>
            {isFailure && <LookupFailureActions {...section} />}
          </div>
        )}
      </FoldingRows>
    </div>
  )
}

/** Each begins a line of its own: some of these texts are long. */
const sentencesOf = (text: string): string[] => text.split(/(?<=\. )/)

/** Other ways to a name and an icon, when the store shows none. */
function LookupFailureActions({ form, state }: AppFormSection) {
  const t = useText()
  const isBusy = state.isSaving || state.iconWork !== undefined
  const hasPackage = isPackageId(state.packageName.trim())
  return (
    <div className={styles.buttons}>
      <Button
        kind="tonal" icon={<MdPhoneAndroid />} disabled={isBusy || !hasPackage}
        onClick={() => void fillFromInstalledApp(form)}
      >
        {t('Lấy từ app đã cài', 'Use installed app')}
      </Button>
      <Button
        kind="tonal" icon={<MdScreenshot />} busy={state.iconWork !== undefined}
        disabled={state.isSaving || !hasPackage || hasIcon(state)} onClick={() => void openStoreForCapture(form)}
      >
        {t('Chụp icon từ Play', 'Capture icon from Play')}
      </Button>
      <Button
        kind="tonal" icon={<MdOpenInBrowser />} disabled={state.isSaving}
        onClick={() => void copyLinkAndOpenChrome(form)}
      >
        {t('Mở Chrome', 'Open Chrome')}
      </Button>
      {state.lookupState === 'notPublic' && (
        <Button kind="tonal" icon={<MdRefresh />} disabled={state.isSaving} onClick={() => void retryStoreLookup(form)}>
          {t('Thử lại', 'Retry')}
        </Button>
      )}
    </div>
  )
}
