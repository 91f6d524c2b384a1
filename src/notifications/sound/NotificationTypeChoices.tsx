/*
 * Draws a grid with one row per notification category and two switches in it: one for receiving
 * the category at all, one for its sound. Receiving goes through setCategoryPushOff to the backend
 * and can fail, while the sound choice is kept in appSettingsProvider. The sound switch depends on
 * the first one: it shows off and is disabled once a category isn't received. Load failures and
 * save failures get separate messages below the grid.
 */
import { useAtomValue } from 'jotai'
import { Fragment, useState } from 'react'
import { MdInfoOutline } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { appSettingsProvider, setCategorySoundMuted } from '../../backend/settings.ts'
import { useSource } from '../../backend/source.ts'
import { type NotificationCategory, notificationCategories } from '../../core/kinds.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { Switch } from '../../ui/controls/Switch.tsx'
import { type Translate, useText } from '../../ui/strings.ts'
import styles from './NotificationTypeChoices.module.css'
import { pushOffCategoriesProvider, setCategoryPushOff } from './preferences.ts'

/**
 * Built on each render from the current translator, so the texts follow a language change. The
 * Record type demands an entry for each NotificationCategory, which makes a new category a type
 * error here until it has its texts.
 */
const notificationCategoryLabels = (t: Translate): Record<NotificationCategory, [title: string, description: string]> => ({
  app: [t('App', 'Apps'), t(
    'App mới, app có bản mới, app bạn test bị gỡ / đã xong', 'New apps, new versions, apps you tested removed / finished',
  )],
  report: [t('Báo cáo, phản hồi, quà', 'Reports, replies, gifts'), t(
    'Báo cáo bị từ chối, chủ app phản hồi, tặng điểm, có người đánh giá app',
    'Rejected reports, owner replies, point gifts, new app reviews',
  )],
  council: [t('Hội đồng', 'Council'), t(
    'Cần bạn phán xét, kết luận của hội đồng, có người nhờ bảo lãnh',
    'Cases that need your vote, council verdicts, someone asking for a vouch',
  )],
  group: [t('Chế độ nhóm', 'Group mode'), t('Lập nhóm, bắt đầu, biểu quyết, hoàn thành', 'Group formed, started, votes, completed')],
  feedback: [t('Góp ý từ tester', 'Tester feedback'), t(
    'Tester nộp báo cáo kèm góp ý cho app của bạn', 'A tester sends a report with feedback on your app',
  )],
})

/** What the member receives, on every phone, and what rings on this one. */
export function NotificationTypeChoices() {
  const t = useText()
  const scope = useScope()
  // Holds the saved choices with the unsaved ones laid over them, so a tapped switch moves before
  // the backend has answered. Retry is offered after an error, once no fetch is running.
  const pushOff = useSource(pushOffCategoriesProvider)
  const { mutedCategories } = useAtomValue(appSettingsProvider)
  const [saveFailed, setSaveFailed] = useState(false)
  const showHelp = useNotificationTypesHelp()
  const title = t('Chọn loại thông báo', 'Choose notification types')
  const labels = notificationCategoryLabels(t)

  // isReceived is the new position of the switch. It is passed on as it is, because
  // setCategoryPushOff takes the positive value and inverts it itself: switching Council off
  // passes false, which is kept there as isOff true.
  const toggleCategoryPush = (category: NotificationCategory, isReceived: boolean) => {
    // An old failure message goes away with the next attempt, else it would stay beside a choice
    // that was saved.
    setSaveFailed(false)
    // Rejects when this very choice had to be undone. A failed save whose category was switched
    // again meanwhile resolves quietly, so no message appears for a choice the member has already
    // replaced.
    setCategoryPushOff(scope, category, isReceived).catch(() => setSaveFailed(true))
  }
  return (
    <>
      <div className={styles.choices}>
        <h3 className="title-small">{title}</h3>
        <span className={styles.column}>{t('Nhận', 'Receive')}</span>
        <span className={styles.column}>{t('Chuông', 'Sound')}</span>
        {notificationCategories.map((category) => {
          const [name, description] = labels[category]
          // Without data the optional call gives undefined, so the row counts as received and its
          // Receive switch stands on, though disabled, until the answer comes. With council in the
          // set, isReceived is false and the row's sound switch shows off whatever mutedCategories
          // says.
          const isReceived = !pushOff.data?.has(category)
          return (
            <Fragment key={category}>
              <div><p className="body-medium">{name}</p><p className="body-small muted">{description}</p></div>
              <Switch
                label={`${name}: ${t('Nhận', 'Receive')}`} checked={isReceived} disabled={!pushOff.data}
                onChange={(isOn) => toggleCategoryPush(category, isOn)}
              />
              <Switch
                label={`${name}: ${t('Chuông', 'Sound')}`} checked={isReceived && !mutedCategories.has(category)} disabled={!isReceived}
                onChange={(isOn) => setCategorySoundMuted(scope, category, isOn)}
              />
            </Fragment>
          )
        })}
      </div>
      {pushOff.error !== undefined && !pushOff.isFetching && (
        <div className={styles.footer}>
          <span className={styles.failure}>{t('Chưa tải được lựa chọn Nhận.', "Couldn't load your Receive choices.")}</span>
          <Button kind="text" onClick={pushOff.retry}>{t('Thử lại', 'Retry')}</Button>
        </div>
      )}
      {saveFailed && (
        <p className={styles.failure}>{t('Chưa lưu được lựa chọn, thử lại nha.', "Couldn't save your choice. Please try again.")}</p>
      )}
      <div className={styles.footer}>
        {t('Các thông báo khác luôn được gửi.', 'All other notifications are always sent.')}
        <IconButton icon={<MdInfoOutline size={20} />} label={title} onClick={showHelp} />
      </div>
    </>
  )
}

/**
 * Calls hooks itself, so it must run during render; the function it returns can be called later
 * from a click.
 */
function useNotificationTypesHelp(): () => void {
  const t = useText()
  const dialogs = useDialogs()
  return () => void dialogs.alert({
    title: t('Chọn loại thông báo', 'Choose notification types'),
    body: (
      <p className={styles.help}>
        {t(
          'Không nhận: bạn không còn nhận thông báo của nhóm đó — không banner, không chuông, không có trong danh sách Thông báo. Bật lại sau này cũng không xem lại được tin đã bỏ qua. Lựa chọn này theo tài khoản.\n\n' +
            'Tắt chuông: vẫn nhận, chỉ không kêu. Lựa chọn này theo từng máy.\n\n' +
            'Luôn gửi: nhắc quota, phạt, cảnh báo về app của bạn (bị ẩn, bị báo không tải được, tạm dừng), nhiệm vụ đặc biệt, chứng nhận production, Google Group, báo lỗi, thông báo của admin.',
          "Not receiving: you no longer get notifications in that group — no banner, no sound, nothing in the Notifications list. Turning it back on later won't bring back what you skipped. This choice follows your account.\n\n" +
            'Sound off: you still receive them, silently. This choice is per device.\n\n' +
            'Always sent: quota reminders, penalties, warnings about your own apps (hidden, download problems, paused), special missions, production certification, Google Group, bug reports, admin messages.',
        )}
      </p>
    ),
  })
}
