/*
 * Shows the notification volume, 0 to 100, as a small ring icon and as a sheet with a slider above
 * the category switches. Each slider change is rounded and stored in the settings, from where it
 * comes back as the slider's position. Letting go plays the sound once at the chosen volume, and a
 * toast explains the silence if the phone itself is quiet.
 */
import { useAtomValue } from 'jotai'
import { MdNotificationsActive, MdNotificationsOff } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { appSettingsProvider, setNotificationVolume } from '../../backend/settings.ts'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import type { Dialogs } from '../../ui/controls/dialogs.tsx'
import { Divider } from '../../ui/controls/Divider.tsx'
import { Slider } from '../../ui/controls/Slider.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { VolumeRing } from '../../ui/effects/VolumeRing.tsx'
import { useText } from '../../ui/strings.ts'
import { playNotificationSound } from './notificationSound.ts'
import { NotificationTypeChoices } from './NotificationTypeChoices.tsx'
import styles from './VolumeSheet.module.css'

/**
 * VolumeRing gets the volume as a fraction, so 40 becomes 0.4. Anything below 1 shows the
 * switched-off bell.
 */
export const NotificationVolumeIcon = ({ volume }: { volume: number }) => (
  <span className={styles.icon}>
    <span className={styles.ring}><VolumeRing volume={volume / 100} /></span>
    {volume >= 1 ? <MdNotificationsActive size={18} /> : <MdNotificationsOff size={18} />}
  </span>
)

export const showNotificationVolumeSheet = (dialogs: Dialogs): void => void dialogs.openSheet(() => <VolumeSheet />)

function VolumeSheet() {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  const { notificationVolume: volume } = useAtomValue(appSettingsProvider)
  const title = t('Âm lượng thông báo', 'Notification volume')
  const previewNotificationVolume = async (chosen: number) => {
    // Rounded like the stored value, so the preview matches the setting. Letting go at 0.4 gives
    // 0, for which playNotificationSound answers true without a sound, and the toast stays away.
    if (await playNotificationSound(scope, Math.round(chosen))) return
    showToast(t(
      'Máy đang tắt chuông/âm lượng nên app không kêu. Tăng âm lượng máy để nghe nha.',
      "Your phone's sound is off, so the app stays quiet. Turn the volume up to hear it.",
    ))
  }
  return (
    <DialogBody title={title}>
      <div className={styles.volume}>
        {volume === 0 ? <MdNotificationsOff /> : <MdNotificationsActive />}
        <Slider
          label={title} value={volume} onChange={(chosen) => setNotificationVolume(scope, Math.round(chosen))}
          onChangeEnd={(chosen) => void previewNotificationVolume(chosen)}
        />
        <span>{volume === 0 ? t('Đã tắt tiếng', 'Muted') : `${volume}%`}</span>
      </div>
      <Divider />
      <NotificationTypeChoices />
    </DialogBody>
  )
}
