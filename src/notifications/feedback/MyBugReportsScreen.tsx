/*
 * Lists the member's own bug reports with status and time, plus message count and points where
 * there are some, and leads to the composer and to each conversation. The rows come from
 * myBugReportsProvider and aren't edited here: both ways out await the pushed page and then
 * refresh the provider. Icon and label read the status alike, taking any value but waiting and
 * done as still open.
 */
import { clsx } from 'clsx'
import { MdAdd, MdCheckCircle, MdChevronRight, MdHelp, MdHourglassEmpty } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import { formatTimeAndDate } from '../../core/formats.ts'
import { pathTo } from '../../core/paths.ts'
import { PointsAmountChip } from '../../points/PointsAmountChip.tsx'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { Badge } from '../../ui/controls/Badge.tsx'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { Content, Page } from '../../ui/controls/Page.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { plural } from '../../ui/strings/english.ts'
import type { BugReport } from './bugReport.ts'
import { myBugReportsProvider } from './bugReportCalls.ts'
import styles from './MyBugReportsScreen.module.css'

/** What the member has told the administrators, and where they have answered. */
export function MyBugReportsScreen() {
  const t = useText()
  const scope = useScope()
  const { push } = useNavigation()
  const reports = useSource(myBugReportsProvider)
  const addLabel = t('Báo lỗi / ý tưởng mới', 'New bug report / idea')
  const add = async () => {
    // The refresh has to wait for push, or it would fetch the list before anything was sent. The
    // from value tells the composer that this list lies beneath it, so its clock button goes back
    // instead of opening another one.
    await push(pathTo('/bug-report', {}, { from: 'my_bugs' }))
    void scope.refresh(myBugReportsProvider)
  }
  return (
    <Page
      title={t('Báo lỗi đã gửi', 'My reports')} onRefresh={() => scope.refresh(myBugReportsProvider)}
      actions={<IconButton icon={<MdAdd />} label={addLabel} onClick={() => void add()} />}
    >
      <AsyncView
        value={reports}
        empty={(
          <div className={styles.empty}>
            <p>{t('Bạn chưa gửi báo lỗi / ý tưởng nào.', "You haven't sent any bug reports or ideas yet.")}</p>
            <Button icon={<MdAdd />} onClick={() => void add()}>{addLabel}</Button>
          </div>
        )}
      >
        {(list) => <Content>{list.map((report) => <MyBugReportTile key={report.id} report={report} />)}</Content>}
      </AsyncView>
    </Page>
  )
}

function MyBugReportTile({ report }: { report: BugReport }) {
  const t = useText()
  const scope = useScope()
  const { push } = useNavigation()
  const { id, unread, status, lastMessageAt, messageCount, rewardTotal } = report
  const openThread = async () => {
    // The thread screen marks notifications as read and can add replies, so unread, status and
    // messageCount may be outdated once it is left.
    await push(pathTo('/bug-reports/:id', { id }))
    void scope.refresh(myBugReportsProvider)
  }
  // A part that doesn't apply is false and is filtered out before joining, which avoids empty
  // places between the dots. A read report that is done and has 2 messages gives "Resolved", the
  // time and "2 messages"; with 0 messages the last part is missing.
  const parts = [
    unread && `🔔 ${t('Có trả lời mới', 'New reply')}`,
    bugReportStatusLabel(t, status),
    formatTimeAndDate(lastMessageAt),
    messageCount > 0 && t(`${messageCount} tin trao đổi`, `${messageCount} ${plural(messageCount, 'message', 'messages')}`),
  ]
  // The title stands out only for an unread answer, the subtitle also while the member's reply is
  // awaited, even if all has been read. A negative reward total is shown too; only 0 hides the
  // chip.
  return (
    <Card flush>
      <ListTile
        icon={<Badge value={unread}><StatusIcon status={status} /></Badge>}
        title={<span className={clsx('two-lines', unread && styles.unread)}>{titleOf(t, report)}</span>}
        subtitle={<span className={clsx((unread || status === 'waiting') && styles.waiting)}>{parts.filter(Boolean).join(' · ')}</span>}
        trailing={<>{rewardTotal !== 0 && <PointsAmountChip amount={rewardTotal} />}<MdChevronRight /></>}
        onClick={() => void openThread()}
      />
    </Card>
  )
}

function StatusIcon({ status }: { status: string }) {
  if (status === 'waiting') return <MdHelp className={styles.waiting} />
  return status === 'done' ? <MdCheckCircle className={styles.done} /> : <MdHourglassEmpty className={styles.open} />
}

function titleOf(t: Translate, { body, images: { length } }: BugReport): string {
  // Text comes before pictures: a report with both is titled by its text alone.
  if (body !== undefined) return body
  // Without text, 2 pictures give "📷 2 images" and 1 gives "📷 1 image"; with no picture either,
  // the microphone stands alone.
  return length === 0 ? '🎤' : `📷 ${t(`${length} ảnh`, `${length} ${plural(length, 'image', 'images')}`)}`
}

/**
 * Worded from the member's side: waiting asks for their reply, while the fallback says that the
 * administrators' turn has come.
 */
function bugReportStatusLabel(t: Translate, status: string): string {
  if (status === 'waiting') return t('Admin hỏi thêm — chờ bạn trả lời', 'Admin asked — your reply needed')
  return status === 'done' ? t('Đã xử lý', 'Resolved') : t('Chờ admin xem', 'Waiting for admin')
}
