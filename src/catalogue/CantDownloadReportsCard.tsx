/*
 * Shows an owner the reports from people who couldn't download the app, followed by a tip about
 * the usual setup on Play Console and a button to the app's troubleshooting page. The reports are
 * read straight from the listing, in the order they have there.
 */
import { MdBuild } from 'react-icons/md'
import { communityGroupEmail } from '../backend/config.ts'
import type { AppListing } from '../records/appListing.ts'
import { appTroubleshootPath } from '../records/appRules.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import styles from './AppPageCards.module.css'

/** Tells an owner who can't download the app, and why. */
export function CantDownloadReportsCard({ app }: { app: AppListing }) {
  const t = useText()
  const { push } = useNavigation()
  // The card doesn't hide itself when there are no reports: it would show a count of 0 and an
  // empty list, so whoever places it decides whether it belongs on the page.
  const count = app.blocks.length
  // A reason that is missing or holds only spaces gets the placeholder, because trimming leaves
  // nothing to show.
  return (
    <Card>
      <h2 className="title-medium">{t(`Báo "không tải được" (${count})`, `"Can’t download" reports (${count})`)}</h2>
      <ul className={styles.blocks}>
        {app.blocks.map(({ reporter, reason }, index) => (
          // Two reporters may bear one name, and the list never changes in place.
          // oxlint-disable-next-line react/no-array-index-key
          <li key={index}>• {reporter}: {reason?.trim() || t('(không ghi lý do)', '(no reason given)')}</li>
        ))}
      </ul>
      <p className="body-small muted">
        {t(
          `Mẹo: kiểm tra đã thêm ${communityGroupEmail} vào Testers của track Closed testing và bản test đã được Google duyệt.`,
          `Tip: check that ${communityGroupEmail} is added to the Closed testing track’s Testers and that the test build was approved by Google.`,
        )}
      </p>
      <div className={styles.end}>
        <Button kind="text" icon={<MdBuild />} onClick={() => void push(appTroubleshootPath(app.id))}>
          {t('Khắc phục sự cố', 'Troubleshoot')}
        </Button>
      </div>
    </Card>
  )
}
