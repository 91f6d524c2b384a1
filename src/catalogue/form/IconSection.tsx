import { MdAutoFixHigh, MdOutlineImage, MdPhotoLibrary, MdScreenshot, MdUpload } from 'react-icons/md'
import { isPackageId } from '../../core/storePage.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { SizedImage } from '../../ui/controls/SizedImage.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './AppForm.module.css'
import { type AppFormState, hasIcon, isScreenshotIcon } from './appFormState.ts'
import type { AppFormSection } from './formFields.ts'
import { fillIconFromScreenshot, openStoreForCapture, uploadIconFromPhone } from './iconSteps.ts'

export function IconSection({ form, state, field }: AppFormSection) {
  const t = useText()
  const { iconWork, isSaving } = state
  const isPicked = hasIcon(state)
  return (
    <>
      <div className={styles.iconRow}>
        <SizedImage
          address={isPicked ? state.iconLink.trim() : undefined} size={48} radius={12}
          fallback={<span className={styles.noIcon}><MdOutlineImage /></span>}
        />
        <TextField
          {...field('iconLink')} type="url" label={t('Link icon (tùy chọn)', 'Icon link (optional)')} autoComplete="off"
          enterKeyHint="next"
          helper={t(
            'Tự lấy từ Play / app đã cài trên máy / ảnh chụp Play Store, hoặc tải ảnh icon từ máy. Để trống cũng được: bot tester tự điền sau ≤ 1 tiếng.',
            'Taken from Play / the installed app / a Play Store screenshot, or upload an icon image from your phone. You can leave it blank: the tester bot fills it in within about an hour.',
          )}
        />
      </div>
      {isPicked && isScreenshotIcon(state) && (
        <div className={styles.status}>
          <MdAutoFixHigh />
          <p>
            {t(
              'Icon tạm cắt từ ảnh chụp — bot tester sẽ thay bằng icon chuẩn trên Play.',
              'Temporary icon cropped from a screenshot — the tester bot will replace it with the official Play icon.',
            )}
          </p>
        </div>
      )}
      <div className={styles.buttons}>
        {offersScreenshot(state) && (
          <>
            <Button
              kind="tonal" icon={<MdScreenshot />} busy={iconWork === 'screenshot'} disabled={iconWork !== undefined}
              onClick={() => void openStoreForCapture(form)}
            >
              {t('Chụp icon từ Play', 'Capture icon from Play')}
            </Button>
            <Button
              kind="tonal" icon={<MdPhotoLibrary />} disabled={iconWork !== undefined}
              onClick={() => void fillIconFromScreenshot(form)}
            >
              {t('Chọn ảnh chụp có sẵn', 'Pick an existing screenshot')}
            </Button>
          </>
        )}
        <Button
          kind="tonal" icon={<MdUpload />} busy={iconWork === 'phone'} disabled={iconWork !== undefined || isSaving}
          onClick={() => void uploadIconFromPhone(form)}
        >
          {t('Tải icon từ máy', 'Upload icon from phone')}
        </Button>
      </div>
    </>
  )
}

/** After a failed lookup the same is offered beside the store link. */
const offersScreenshot = (state: AppFormState): boolean =>
  !hasIcon(state) && isPackageId(state.packageName.trim()) && !state.isSaving
  && !['loading', 'notPublic', 'error'].includes(state.lookupState)
