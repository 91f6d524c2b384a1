/*
 * Holds the dashboard's tiles that set something off: the manual jobs and the message to all
 * users. Both cards draw an AdminJobTile and run their work through useBusyAction, which supplies
 * the busy state that blocks a second tap. Questions to the administrator come first, and the busy
 * state begins only once they are answered.
 */
import type { IconType } from 'react-icons'
import { MdCampaign, MdPlayArrow } from 'react-icons/md'
import { refreshAllSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { ProgressRing } from '../ui/controls/Progress.tsx'
import { showTextPromptDialog } from '../ui/controls/Prompts.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { sendBroadcast } from './adminCalls.ts'
import { type AdminJob, adminJobs, jobResultText } from './adminJobs.ts'
import { RowsCard, showAdminConfirmDialog } from './adminParts.tsx'
import { refreshAdminDashboard } from './adminSources.ts'

interface AdminJobTileProps {
  icon: IconType
  title: string
  subtitle?: string
  busy: boolean
  onRun: () => void
}

/**
 * While busy the tile has no click handler and a progress ring replaces the play icon.
 */
const AdminJobTile = ({ icon: Icon, title, subtitle, busy, onRun }: AdminJobTileProps) => (
  <ListTile
    icon={<Icon />} title={title} subtitle={subtitle} onClick={busy ? undefined : onRun}
    trailing={busy ? <ProgressRing size={20} stroke={2} label="Đang chạy" /> : <MdPlayArrow />}
  />
)

export function AdminJobsCard() {
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()

  // The job's own run is renamed runJob because run already names the busy wrapper of this card.
  async function runAdminJob({ key, label, asksFirst = false, run: runJob }: AdminJob) {
    // Jobs without asksFirst skip the dialog; the others stop here unless the administrator
    // confirms.
    const isSure = !asksFirst || await showAdminConfirmDialog(dialogs, 'Chạy', `Chạy "${label}"?`, {
      message: 'Job này ghi điểm/thông báo thật cho người dùng.',
    })
    if (!isSure) return
    // The job's key ties the busy state to its tile, matching isBusy(job.key) below.
    await run(key, async () => {
      // The refreshes need the finished job, so they come after the await; a job that throws
      // reaches neither them nor the toast. They are not awaited themselves, so the result shows
      // without waiting for fresh data.
      const answer = await runJob()
      void refreshAdminDashboard(scope)
      void refreshAllSections(scope)
      showToast(`${label}: ${jobResultText(answer)}`)
    })
  }

  return (
    <RowsCard rows={adminJobs} keyOf={({ key }) => key}>
      {(job) => (
        <AdminJobTile icon={job.icon} title={job.title} subtitle={job.subtitle} busy={isBusy(job.key)} onRun={() => void runAdminJob(job)} />
      )}
    </RowsCard>
  )
}

export function BroadcastCard() {
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  const title = 'Gửi thông báo cho mọi người'

  async function broadcastToAll() {
    const typed = await showTextPromptDialog(dialogs, {
      title, hint: 'VD: mọi người test vui vẻ!', maxLength: 300, maxLines: 4, confirmLabel: 'Tiếp tục',
    })
    // A dismissed prompt and a text of spaces both end up as an empty string and send nothing.
    const message = typed?.trim() ?? ''
    if (message === '') return
    const isSure = await showAdminConfirmDialog(dialogs, 'Gửi ngay', 'Gửi đến TẤT CẢ người dùng?', {
      destructive: true, message: `"${message}"\n\nMọi tester (chưa bị khóa) sẽ nhận push ngay. Không thu hồi được.`,
    })
    // The trimmed text is what gets sent, the same as the confirm dialog quoted. The toast waits
    // for sendBroadcast, whose answer is the number it shows.
    if (isSure) await run(async () => showToast(`Đã gửi cho ${await sendBroadcast(message)} người dùng`))
  }

  return (
    <Card flush>
      <AdminJobTile
        icon={MdCampaign} title={title} subtitle="Nội dung text tuỳ ý — push ngay cho mọi tester chưa bị khóa"
        busy={isBusy()} onRun={() => void broadcastToAll()}
      />
    </Card>
  )
}
