/*
 * Shows the note of an app's owner to the testers, with a button that copies the same trimmed text
 * that is on screen.
 */
import { MdContentCopy } from 'react-icons/md'
import type { AppListing } from '../records/appListing.ts'
import { Card } from '../ui/controls/Card.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { useCopyText } from '../ui/controls/useCopyText.ts'
import { useText } from '../ui/strings.ts'
import styles from './AppPageCards.module.css'

/** What the app's owner tells the testers; nothing when that is blank. */
export function OwnerNoteCard({ app }: { app: AppListing }) {
  const t = useText()
  const copyText = useCopyText()
  // A missing note and one of spaces alone both end as '', so one check covers them; '  Hi '
  // becomes 'Hi'.
  const note = app.description?.trim() ?? ''
  // Stays below the hooks, which React needs in the same order on every render.
  if (note === '') return null
  return (
    <Card>
      <div className={styles.heading}>
        <h2 className="title-medium">{t('Ghi chú từ chủ app', 'Note from the app owner')}</h2>
        <IconButton
          icon={<MdContentCopy />} label={t('Chép ghi chú', 'Copy note')} className={styles.headingAction}
          onClick={() => copyText(note, t('Đã chép ghi chú', 'Note copied'))}
        />
      </div>
      <p className={styles.note}>{note}</p>
    </Card>
  )
}
