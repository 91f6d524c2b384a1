/*
 * Puts together the owner's part of an app page: notices that need action, links to testers and
 * reports, and the management card. The panel loads the group check once and hands it down, so the
 * resume hook, ownerView and both cards judge the app by the same data. ownerView decides which of
 * the two top blocks appear. The tiles only navigate; changes to the app go through the cards or
 * the shared resume action.
 */
import { clsx } from 'clsx'
import { MdChecklist, MdChevronRight, MdPeople } from 'react-icons/md'
import { useSource } from '../../backend/source.ts'
import type { AppListing } from '../../records/appListing.ts'
import { appReportsPath, appTestersPath } from '../../records/appRules.ts'
import { appGroupCheckProvider } from '../../records/appSources.ts'
import { Badge } from '../../ui/controls/Badge.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { plural } from '../../ui/strings/english.ts'
import { useAppPage } from '../appPage.ts'
import { InactivePauseNotice } from '../InactivePauseNotice.tsx'
import { GroupProofCard } from './GroupProofCard.tsx'
import { ManagementCard } from './ManagementCard.tsx'
import styles from './owner.module.css'
import { ownerView } from './ownerView.ts'
import { useResumeAcceptingTesters } from './useOwnerStatus.tsx'

/** What the owner of an app sees and does on its page. */
export function OwnerAppPanel({ app }: { app: AppListing }) {
  const { busy } = useAppPage()
  // Undefined while there is no result, so everything that receives it has to cope with a missing
  // check.
  const check = useSource(appGroupCheckProvider(app.id)).data
  const resumeAcceptingTesters = useResumeAcceptingTesters(app, check)
  const { isInactivePause, asksForGroupProof } = ownerView(app, check)
  // The pause notice and the management card share this one action. It discards the promise, which
  // fits their callbacks, as these return nothing.
  const resume = () => void resumeAcceptingTesters()
  return (
    <>
      {isInactivePause && <InactivePauseNotice canReopen={app.canReopen} busy={busy} onResume={resume} />}
      {asksForGroupProof && <GroupProofCard app={app} check={check} />}
      <div className={clsx(styles.tiles, app.status === 'draft' && styles.paused)}>
        <TestersTile app={app} />
        <ReportsTile app={app} />
      </div>
      <ManagementCard app={app} check={check} onResume={resume} />
    </>
  )
}

function TestersTile({ app: { id, installCount } }: { app: AppListing }) {
  const t = useText()
  const { push } = useNavigation()
  // Used in the English text only, where the noun has to follow the number: 1 gives "1 person", 4
  // gives "4 people", and 0 is put into words.
  const people = installCount === 0 ? 'Nobody yet' : `${installCount} ${plural(installCount, 'person', 'people')}`
  return (
    <Card flush>
      <ListTile
        icon={<MdPeople className={installCount >= 1 ? 'accent' : undefined} />}
        title={t('Người đang cài', 'Current testers')}
        subtitle={t(
          `${installCount} người đang cài · xem từng người và báo cáo của họ`,
          `${people} currently installed · see each one and their reports`,
        )}
        trailing={<MdChevronRight />} onClick={() => void push(appTestersPath(id))}
      />
    </Card>
  )
}

/**
 * The subtitle favours what waits for the owner. With 12 reports, 3 testers today and none pending
 * it reads "12 reports · 3 testers today"; with 2 pending, it starts with those 2 and the
 * auto-accept rule, and today's testers drop out to make room.
 */
function ReportsTile({ app: { id, pendingReviews, reportsTotal, testersToday } }: { app: AppListing }) {
  const t = useText()
  const { push } = useNavigation()
  return (
    <Card flush>
      <ListTile
        icon={<Badge value={pendingReviews}><MdChecklist className={pendingReviews >= 1 ? styles.waiting : undefined} /></Badge>}
        title={t('Báo cáo của tester', 'Tester reports')}
        subtitle={pendingReviews < 1
          ? t(
            `${reportsTotal} báo cáo · ${testersToday} tester hôm nay`,
            `${reportsTotal} reports · ${testersToday} testers today`,
          )
          : t(
            `${pendingReviews} chờ duyệt (tự chấp nhận sau 24h) · ${reportsTotal} báo cáo`,
            `${pendingReviews} pending review (auto-accepted after 24h) · ${reportsTotal} reports`,
          )}
        trailing={<MdChevronRight />} onClick={() => void push(appReportsPath(id))}
      />
    </Card>
  )
}
