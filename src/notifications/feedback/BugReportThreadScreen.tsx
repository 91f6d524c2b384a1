/*
 * Shows the conversation about one report, lets the viewer reply, and gives administrators buttons
 * for points and for closing or reopening it. What is drawn comes from
 * bugReportThreadProvider(reportId): a reply or a reward isn't added to it locally but goes to the
 * server, after which the provider is refreshed. Composer and admin buttons appear only with the
 * loaded thread, because both need its report. Beside this, useReadMessages ties the inbox to the
 * open thread in both directions.
 */
import { useEffect, useRef, useState } from 'react'
import { MdCardGiftcard, MdCheck, MdPerson, MdPhotoCamera, MdPhotoLibrary, MdUndo } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import { pathTo } from '../../core/paths.ts'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { Button } from '../../ui/controls/Button.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { Page } from '../../ui/controls/Page.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { SendIconButton } from '../../ui/controls/SendIconButton.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { markNotificationsRead, notificationsProvider } from '../inbox/notifications.ts'
import { unreadBugNotificationIds } from '../notification.ts'
import { PickedStrip } from './BugImageThumbnail.tsx'
import { BugMessage, BugReportCard, BugStatusNote } from './BugMessages.tsx'
import type { BugReport, BugReportThread } from './bugReport.ts'
import { bugReportThreadProvider, refreshBugReportLists, repliesToBugReports } from './bugReportCalls.ts'
import styles from './BugReportThreadScreen.module.css'
import { openBugRewardSheet } from './BugRewardDialog.tsx'
import { useAttachedPictures } from './useAttachedPictures.ts'
import { useReportHandling } from './useReportHandling.ts'

/** What a member and the administrators write about one report. */
export function BugReportThreadScreen({ reportId }: { reportId: string }) {
  const t = useText()
  const scope = useScope()
  const source = bugReportThreadProvider(reportId)
  const thread = useSource(source)
  // False until the thread has loaded, so the title starts with the reporter's wording even for an
  // administrator.
  const isAdminView = thread.data?.isAdminView === true
  // Neither data nor a load under way. Only then is onRefresh withheld; during the first load it
  // is already given.
  const isFailed = thread.data === undefined && !thread.isLoading
  useReadMessages(reportId)
  return (
    <Page
      title={isAdminView ? 'Trao đổi báo lỗi' : t('Trao đổi với admin', 'Conversation with admin')}
      actions={isAdminView && thread.data && <AdminActions report={thread.data.report} />}
      onRefresh={isFailed ? undefined : () => scope.refresh(source)}
      bottom={thread.data && <BugReplyComposer report={thread.data.report} />}
    >
      <AsyncView value={thread}>{(data) => <Messages thread={data} />}</AsyncView>
    </Page>
  )
}

/** Reads in the inbox what is read here, and shows what has just arrived there. */
function useReadMessages(reportId: string): void {
  const scope = useScope()
  const { data: notifications } = useSource(notificationsProvider)
  // Joined into one string because an effect compares its dependencies by identity: a new array
  // would run it again after each render, whereas "4,7" equals "4,7".
  const unread = unreadBugNotificationIds(notifications, reportId).join()
  const isFirst = useRef(true)
  useEffect(() => {
    if (unread !== '') {
      // The first run leaves loading to the screen's own useSource. Ids that turn up in a later
      // run announce something the thread on screen may not have yet, so it is fetched again.
      if (!isFirst.current) void scope.refresh(bugReportThreadProvider(reportId))
      // Turns "4,7" back into [4, 7]. Number ignores the index that map passes along, which
      // parseInt would take for a radix. A failure is dropped, so it doesn't disturb reading.
      markNotificationsRead(scope, unread.split(',').map(Number)).catch(() => undefined)
    }
    // Set even when nothing was unread, so notifications that load after the first run count as
    // newly arrived. Being a ref, it causes no render.
    isFirst.current = false
  }, [scope, reportId, unread])
}

/** The newest message is in sight, at first and whenever one is added. */
function Messages({ thread }: { thread: BugReportThread }) {
  const end = useRef<HTMLDivElement>(null)
  const { messages } = thread
  // Depends on the count alone: a refresh that brings no further message leaves the reader's
  // scroll position as it is.
  useEffect(() => { end.current?.scrollIntoView({ block: 'end' }) }, [messages.length])
  return (
    <div className={styles.list}>
      <BugStatusNote thread={thread} />
      <BugReportCard thread={thread} />
      {messages.map((message, index) => (
        // Messages have no number; none ever leaves.
        // oxlint-disable-next-line react/no-array-index-key
        <BugMessage key={index} message={message} thread={thread} />
      ))}
      <div ref={end} />
    </div>
  )
}

/**
 * Status picks the last button: done offers reopening, any other value offers marking as done.
 * While that change is under way a ring takes the button's place and the points button is
 * disabled, so the two actions can't be started together from here.
 */
function AdminActions({ report }: { report: BugReport }) {
  const { id, userId, status } = report
  const scope = useScope()
  const dialogs = useDialogs()
  const { push } = useNavigation()
  const { showToast } = useToast()
  const { isHandling, markBugReportHandled } = useReportHandling(id)
  const reward = async () => {
    const points = await openBugRewardSheet(dialogs, report)
    // Also when it was closed after a failure: the reward may have arrived.
    void scope.refresh(bugReportThreadProvider(id))
    // Undefined means that the sheet closed without a confirmed booking. There is nothing to
    // announce then, although the thread has been refreshed above.
    if (points === undefined) return
    void refreshBugReportLists(scope)
    // The sign is turned for a deduction: 20 reads "+20", while -10 reads as 10 points taken.
    showToast(points >= 1 ? `Đã thưởng +${points} điểm — đã báo người báo` : `Đã trừ ${-points} điểm — đã báo người báo`)
  }
  return (
    <>
      <IconButton icon={<MdPerson />} label="Xem người báo" onClick={() => void push(pathTo('/admin/users/:id', { id: userId }))} />
      <IconButton icon={<MdCardGiftcard />} label="Thưởng / trừ điểm" disabled={isHandling} onClick={() => void reward()} />
      {isHandling ? <ProgressRing size={20} /> : status === 'done'
        ? <Button kind="text" icon={<MdUndo />} onClick={() => void markBugReportHandled(false)}>Mở lại</Button>
        : <Button kind="text" icon={<MdCheck />} onClick={() => void markBugReportHandled(true)}>Đã xử lý</Button>}
    </>
  )
}

function BugReplyComposer({ report }: { report: BugReport }) {
  const t = useText()
  const scope = useScope()
  const [text, setText] = useState('')
  const pictures = useAttachedPictures()
  // The function itself is passed as the initializer, so React calls it on mount and keeps what it
  // returns. One replying function thus serves each try of this composer, including a retry after
  // a failure.
  const [replyToBugReport] = useState(repliesToBugReports)
  const { run, isBusy } = useBusyAction()
  const canSend = (text.trim() !== '' || pictures.images.length > 0) && !pictures.isPreparing
  const sendBugReply = () => void run(async () => {
    // The fields are emptied only after this has resolved. If it rejects, text and pictures stay
    // in place for the next press.
    await replyToBugReport(report, text, pictures.images)
    setText('')
    pictures.clear()
    // Neither refresh is awaited, so the composer doesn't stay busy until the thread and the lists
    // have loaded.
    void scope.refresh(bugReportThreadProvider(report.id))
    void refreshBugReportLists(scope)
  })
  // Being inert during the send keeps the text from changing between the press and setText(''),
  // which would otherwise wipe words typed meanwhile.
  return (
    <div className={styles.composer} inert={isBusy()}>
      {pictures.images.length > 0 && <PickedStrip pictures={pictures} size={68} />}
      <div className={styles.row}>
        <IconButton icon={<MdPhotoLibrary />} label={t('Chọn từ thư viện', 'Choose from gallery')} onClick={() => void pictures.pick('gallery')} />
        <IconButton icon={<MdPhotoCamera />} label={t('Chụp ảnh', 'Take a photo')} onClick={() => void pictures.pick('camera')} />
        <TextField
          multiline rows={1} maxRows={5} maxLength={2000} counter={false} autoCapitalize="sentences" value={text} onChange={setText}
          hint={t('Nhập trả lời…', 'Write a reply…')}
        />
        <SendIconButton label={t('Gửi trả lời', 'Send reply')} busy={isBusy()} onSend={canSend ? sendBugReply : undefined} />
      </div>
    </div>
  )
}
