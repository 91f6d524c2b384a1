/*
 * Thanks the community and lists the contributors by name. The names come from
 * `communityCreditsProvider`, the same source that a change of display name refreshes, so a new
 * name can appear here without reopening the app. Only the list waits for the source; the texts
 * around it show at once.
 */
import { MdOutlineVolunteerActivism } from 'react-icons/md'
import { useSource } from '../../backend/source.ts'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { useText } from '../../ui/strings.ts'
import { communityCreditsProvider } from './communityCredits.ts'
import styles from './profile.module.css'

export function CreditsCard() {
  const t = useText()
  const credits = useSource(communityCreditsProvider)
  // The names are shown in the order they arrive, so the alphabetical order promised below has to
  // come from the source. They also serve as React keys and must differ from each other. An empty
  // list draws no `ul`.
  return (
    <Card className={styles.credits}>
      <h2 className="title-medium"><MdOutlineVolunteerActivism />{t('Đóng góp từ cộng đồng', 'Credits')}</h2>
      <p>
        {t('Cám ơn sự đóng góp ý kiến của cộng đồng', 'Thank you to the community for your feedback contributions')}
      </p>
      <AsyncView value={credits} inline loading={<ProgressRing size={20} stroke={2} />}>
        {(names) => names.length > 0 && <ul>{names.map((name) => <li key={name}>{name}</li>)}</ul>}
      </AsyncView>
      <p>
        {t(
          'và các anh em trong Cộng Đồng Quorvel đã có nhiều ý tưởng tạo ra các chức năng hiện tại của app Quorvel và đang phát triển tiếp.',
          "and the members of the Quorvel Community, whose many ideas shaped the app's current features and keep driving its development.",
        )}
      </p>
      <p className="body-small muted">{t('(danh sách theo thứ tự ABC)', '(listed in alphabetical order)')}</p>
    </Card>
  )
}
