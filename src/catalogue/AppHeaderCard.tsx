/*
 * Draws the top card of an app's page: icon, name, package name that copies itself when tapped,
 * owner, four figures, and chips for unusual states. All of it comes from the one listing passed
 * in, and the card keeps no state of its own. The chips decide for themselves whether there is
 * anything to show, so the card places them without a condition.
 */
import type { ReactNode } from 'react'
import { MdAssignment, MdDownloadDone, MdGroups, MdOutlineToday, MdStarOutline } from 'react-icons/md'
import { formatCompactCount } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { AppIcon } from '../records/AppIcon.tsx'
import type { AppListing } from '../records/appListing.ts'
import { isInTestingGroup } from '../records/appRules.ts'
import { Card } from '../ui/controls/Card.tsx'
import { Chip } from '../ui/controls/Chip.tsx'
import { useCopyText } from '../ui/controls/useCopyText.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import styles from './AppHeaderCard.module.css'
import { AppStatusChip } from './AppStatusChip.tsx'

export function AppHeaderCard({ app }: { app: AppListing }) {
  const t = useText()
  const copyText = useCopyText()
  const points = formatCompactCount(app.ownerPoints)
  // The owner line, points included, appears only when the owner's name is known. A missing
  // average rating shows as a dash, while a rating of 4 shows as 4.0; the other figures are shown
  // as they come.
  return (
    <Card>
      <div className={styles.top}>
        <AppIcon app={app} size={64} />
        <div className={styles.texts}>
          <h2 className={styles.name}>{app.name}</h2>
          <button
            type="button" className={`pressable ${styles.package}`}
            onClick={() => copyText(app.packageName, t('Đã copy package name', 'Package name copied'))}
          >
            {app.packageName}
          </button>
          {app.ownerName !== undefined && (
            <p className="body-medium muted">
              {t(`Chủ app: ${app.ownerName} · ${points} điểm`, `Owner: ${app.ownerName} · ${points} points`)}
            </p>
          )}
        </div>
      </div>
      <dl className={styles.stats}>
        <AppStatCell icon={<MdDownloadDone />} value={app.installCount} caption={t('đã cài', 'installed')} />
        <AppStatCell icon={<MdOutlineToday />} value={app.testersToday} caption={t('test hôm nay', 'tested today')} />
        <AppStatCell icon={<MdAssignment />} value={app.reportsTotal} caption={t('báo cáo', 'reports')} />
        <AppStatCell icon={<MdStarOutline />} value={app.ratingAvg?.toFixed(1) ?? '–'} caption={t('đánh giá', 'rating')} />
      </dl>
      <StateChips app={app} />
    </Card>
  )
}

/**
 * In a description list the term has to come before its value, so the caption is written first
 * here.
 */
const AppStatCell = ({ icon, value, caption }: { icon: ReactNode; value: ReactNode; caption: string }) => (
  <div className={styles.stat}>
    <dt className="label-small muted">{caption}</dt>
    <dd className={styles.value}><span className={styles.statIcon}>{icon}</span>{value}</dd>
  </div>
)

/** Nothing for the usual app: one that everybody tests. */
function StateChips({ app }: { app: AppListing }) {
  const t = useText()
  const { push } = useNavigation()
  const { groupSeq } = app
  // A group id on the listing isn't enough for a chip: isInTestingGroup must agree, otherwise the
  // id is dropped and the app counts as having no group.
  const groupId = isInTestingGroup(app) ? app.groupId : undefined
  // Returning early avoids an empty chip row. An active app without a group gives nothing, a draft
  // without a group gives the status chip alone, and an active app in a group with groupSeq 7
  // gives "Group #7" alone.
  if (app.status === 'active' && groupId === undefined) return null
  return (
    <div className={styles.chips}>
      {app.status !== 'active' && <AppStatusChip app={app} />}
      {groupId !== undefined && (
        <Chip
          icon={<MdGroups />}
          label={groupSeq === undefined ? t('Chế độ nhóm', 'Group mode') : t(`Nhóm #${groupSeq}`, `Group #${groupSeq}`)}
          onClick={() => void push(pathTo('/group/:id', { id: groupId }))}
        />
      )}
    </div>
  )
}
