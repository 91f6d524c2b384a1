/*
 * Shows the reports of one status at a time and lets an administrator answer, settle or reopen
 * them. The chosen status is held by the screen and shared by the tabs and the pages. Each page
 * reads the source of its own status and draws a row per report. A row opens the thread or the
 * member's page, and changes the report's status through useReportHandling.
 */
import { clsx } from 'clsx'
import { useState } from 'react'
import { MdCheck, MdChatBubbleOutline, MdUndo } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import { formatTimeAgoVi, formatTimeAndDate } from '../../core/formats.ts'
import { pathTo } from '../../core/paths.ts'
import { PointsAmountChip } from '../../points/PointsAmountChip.tsx'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { Badge } from '../../ui/controls/Badge.tsx'
import { BugGlyph } from '../../ui/controls/BugGlyph.tsx'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { LazyRows } from '../../ui/controls/LazyRows.tsx'
import { Content, Page } from '../../ui/controls/Page.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { PullToRefresh } from '../../ui/controls/PullToRefresh.tsx'
import { RefreshButton } from '../../ui/controls/RefreshButton.tsx'
import { TabPages } from '../../ui/controls/TabPages.tsx'
import { Tabs } from '../../ui/controls/Tabs.tsx'
import { useCopyText } from '../../ui/controls/useCopyText.ts'
import { useNavigation } from '../../ui/navigation.ts'
import styles from './AdminBugInboxScreen.module.css'
import { BugImageStrip } from './BugImageThumbnail.tsx'
import { type BugReport, reportDetails } from './bugReport.ts'
import { adminBugReportsProvider, type BugStatus, refreshAdminBugReports } from './bugReportCalls.ts'
import { useReportHandling } from './useReportHandling.ts'
import { VoiceNotePlayer } from './VoiceNotePlayer.tsx'

/** What members reported, for administrators. Like their whole console it speaks Vietnamese. */
export function AdminBugInboxScreen() {
  const scope = useScope()
  // Tabs and TabPages both read and set this one value, so choosing a tab and moving between pages
  // can't drift apart.
  const [status, setStatus] = useState<BugStatus>('open')
  return (
    <Page
      title="Báo lỗi từ người chơi" scrollsItself
      actions={<RefreshButton label="Tải lại" onRefresh={() => refreshAdminBugReports(scope)} />}
      header={(
        <Tabs
          value={status} onChange={setStatus} options={[
            { value: 'open', label: 'Chưa xử lý' }, { value: 'waiting', label: 'Chờ trả lời' }, { value: 'done', label: 'Đã xử lý' },
          ]}
        />
      )}
    >
      <TabPages
        value={status} onChange={setStatus}
        pages={{
          open: <AdminBugReportList status="open" />,
          waiting: <AdminBugReportList status="waiting" />,
          done: <AdminBugReportList status="done" />,
        }}
      />
    </Page>
  )
}

/**
 * Typed as a Record over BugStatus, so a new status doesn't compile until it has a text here.
 */
const emptyTexts: Record<BugStatus, string> = {
  open: 'Không có báo lỗi nào đang chờ 🎉',
  waiting: 'Không có báo lỗi nào đang chờ người báo trả lời.',
  done: 'Chưa có báo lỗi đã xử lý.',
}

/**
 * Handles one status only. Pulling down refreshes this list alone, while the button in the page's
 * header goes through refreshAdminBugReports, which takes no status.
 */
function AdminBugReportList({ status }: { status: BugStatus }) {
  const scope = useScope()
  // The same source is read below and refreshed by the pull, so what gets reloaded is what is on
  // screen.
  const list = adminBugReportsProvider(status)
  const reports = useSource(list)
  return (
    <PullToRefresh onRefresh={() => scope.refresh(list)}>
      <AsyncView value={reports} noRetry>
        {(items) => (
          <Content>
            <LazyRows items={items} rowHeight={240}>{(report) => <AdminBugReportRow key={report.id} report={report} />}</LazyRows>
            {items.length === 0 && <p className={styles.empty}>{emptyTexts[status]}</p>}
          </Content>
        )}
      </AsyncView>
    </PullToRefresh>
  )
}

/**
 * Parts that a report lacks are left out: no chip for a reward of 0, no player without a
 * recording. With messageCount at 0 the line about messages is missing and the button offers to
 * ask a first question; with 3 it shows the count in both places. adminUnread changes the wording
 * and colour of that line and feeds the badge on the button.
 */
function AdminBugReportRow({ report }: { report: BugReport }) {
  const scope = useScope()
  const { push } = useNavigation()
  const copyText = useCopyText()
  // Belongs to this row's report alone. While isHandling is true, a ring takes the place of the
  // button, so the change can't be sent twice from here. A report that is done offers to be opened
  // again, which passes false; open and waiting ones both offer to be marked as handled, which
  // passes true.
  const { isHandling, markBugReportHandled } = useReportHandling(report.id)
  const { id, userId, displayName, rewardTotal, createdAt, lastMessageAt, body, images, audioPath, messageCount, adminUnread } = report
  // A list of short texts, joined with dots into one line; when it is empty, the line is left out.
  const details = reportDetails(report)
  // The refresh waits for the promise of push. What happens in the thread can change the message
  // count, the unread mark and the status that the lists show, so they are asked for anew
  // afterwards. The link to the member's page has no such step.
  const openThread = async () => {
    await push(pathTo('/bug-reports/:id', { id }))
    void refreshAdminBugReports(scope)
  }
  return (
    <Card>
      <div className={styles.card}>
        <div className={styles.header}>
          <BugGlyph size={20} />
          <Button kind="text" className={clsx('ellipsis', styles.name)} onClick={() => void push(pathTo('/admin/users/:id', { id: userId }))}>
            {displayName}
          </Button>
          {rewardTotal !== 0 && <PointsAmountChip amount={rewardTotal} />}
          <span className="body-small">{formatTimeAgoVi(createdAt)}</span>
        </div>
        <p className="body-small muted">{formatTimeAndDate(createdAt)}</p>
        {details.length > 0 && <p className="body-small muted">{details.join(' · ')}</p>}
        {body !== undefined && <button type="button" className={styles.body} onClick={() => copyText(body, 'Đã chép nội dung')}>{body}</button>}
        {images.length > 0 && <BugImageStrip paths={images} />}
        {audioPath !== undefined && <VoiceNotePlayer path={audioPath} seconds={report.audioSeconds} />}
        {messageCount > 0 && (
          <p className={clsx('body-small', adminUnread ? styles.answered : 'muted')}>
            💬 {messageCount} {adminUnread
              ? `tin · người báo vừa trả lời (${formatTimeAgoVi(lastMessageAt)})`
              : `tin · tin cuối ${formatTimeAgoVi(lastMessageAt)}`}
          </p>
        )}
        <div className={styles.actions}>
          <Button kind="text" icon={<Badge value={adminUnread}><MdChatBubbleOutline /></Badge>} onClick={() => void openThread()}>
            {messageCount < 1 ? 'Hỏi thêm' : `Trao đổi (${messageCount})`}
          </Button>
          {isHandling ? <ProgressRing size={20} /> : report.status === 'done'
            ? <Button kind="text" icon={<MdUndo />} onClick={() => void markBugReportHandled(false)}>Mở lại</Button>
            : <Button wide={false} icon={<MdCheck />} onClick={() => void markBugReportHandled(true)}>Đã xử lý</Button>}
        </div>
      </div>
    </Card>
  )
}
