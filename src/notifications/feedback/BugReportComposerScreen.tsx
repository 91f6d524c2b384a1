/*
 * Takes a description and pictures, sends them as one bug report and closes the page once the
 * server has answered. Text and pictures live in the screen's own state; useSendBugReport does the
 * sending, and useDiscardQuestion guards the way out while something unsent is held. The two are
 * tied through isSending: while it is true the form is inert and leaving asks nothing.
 */
import { useAtomValue } from 'jotai'
import { useState } from 'react'
import { MdHistory, MdLightbulb, MdPhotoCamera, MdPhotoLibrary, MdSend } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { userProfileProvider } from '../../backend/userProfile.ts'
import { BugGlyph } from '../../ui/controls/BugGlyph.tsx'
import { Button } from '../../ui/controls/Button.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { Content, Page } from '../../ui/controls/Page.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { SendIconButton } from '../../ui/controls/SendIconButton.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useBackHandler, useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import { unreadBugReplyCountProvider } from '../inbox/unreadCounts.ts'
import { PickedStrip } from './BugImageThumbnail.tsx'
import { myBugReportsProvider, submitBugReport } from './bugReportCalls.ts'
import styles from './BugReportComposerScreen.module.css'
import { mostPictures, useAttachedPictures } from './useAttachedPictures.ts'

interface BugReportComposerScreenProps {
  /** The screen that it was opened from, as administrators will read it. */
  from?: string
  text?: string
}

/** Where a member tells the administrators of a bug or an idea. */
export function BugReportComposerScreen({ from, text = '' }: BugReportComposerScreenProps) {
  const t = useText()
  const { push } = useNavigation()
  const unread = useAtomValue(unreadBugReplyCountProvider)
  // The prop only seeds the state, so a later change of text doesn't replace what has been typed.
  const [description, setDescription] = useState(text)
  const pictures = useAttachedPictures()
  // Blank text counts as nothing: three spaces without a picture can't be sent and aren't asked
  // about on leaving. A single picture without a word is enough for both.
  const isDirty = description.trim() !== '' || pictures.images.length > 0
  // Sending takes pictures.images as they stand at that moment, so it is held back during
  // preparation even when there is already text.
  const canSend = isDirty && !pictures.isPreparing
  const { isSending, sendBugReport } = useSendBugReport()
  // Once sending has begun, leaving pops at once. The call goes on without the page, and
  // useSendBugReport deals with that case.
  const leave = useDiscardQuestion(isDirty && !isSending)
  const send = () => void sendBugReport(description, pictures.images, from)
  // MyBugReportsScreen opens this page with from set to "my_bugs", so the list already lies
  // beneath it. The clock button then goes back through leave, with its question, instead of
  // stacking a second list on top; from elsewhere it pushes the list. Both send buttons start the
  // same send: the upper one gets no handler while canSend is false, the lower one is disabled.
  return (
    <Page
      title={(
        <h1 className={styles.title}>
          <BugGlyph size={20} />{t('Báo lỗi', 'Report a bug')}
          <MdLightbulb size={20} className={styles.idea} />{t('ý tưởng cho admin', 'idea for admin')}
        </h1>
      )}
      actions={(
        <>
          <IconButton
            icon={<MdHistory />} badge={unread > 0} label={t('Báo lỗi đã gửi', 'My reports')}
            onClick={() => { if (from === 'my_bugs') leave(); else void push('/bug-reports') }}
          />
          <SendIconButton label={t('Gửi báo lỗi', 'Send report')} busy={isSending} onSend={canSend ? send : undefined} />
        </>
      )}
    >
      <Content>
        <div className={styles.form} inert={isSending}>
          <p className="muted">{t(
            'Gặp lỗi hay điều gì lạ? Mô tả cho admin biết — kèm ảnh chụp màn hình hoặc ghi âm nếu dễ hơn gõ chữ.',
            "Found a bug or something odd? Describe it for the admin — attach screenshots or a voice note if that's easier than typing.",
          )}</p>
          <TextField
            multiline rows={5} maxRows={12} maxLength={4000} autoCapitalize="sentences" value={description} onChange={setDescription} disabled={isSending}
            hint={t('Bạn đang làm gì thì gặp lỗi? App hiện ra sao?', 'What were you doing when it happened? What did the app show?')}
          />
          <p className="title-small">{t('Ảnh', 'Images')} ({pictures.images.length}/{mostPictures})</p>
          {pictures.images.length > 0 && <PickedStrip pictures={pictures} size={140} />}
          <div className={styles.buttons}>
            <Button kind="outlined" wide={false} icon={<MdPhotoLibrary />} disabled={isSending} onClick={() => void pictures.pick('gallery')}>
              {t('Chọn từ thư viện', 'Choose from gallery')}
            </Button>
            <Button kind="outlined" wide={false} icon={<MdPhotoCamera />} disabled={isSending} onClick={() => void pictures.pick('camera')}>
              {t('Chụp ảnh', 'Take a photo')}
            </Button>
          </div>
          <div className="body-small muted">
            <p>{t('App tự gửi kèm: màn đang mở, phiên bản app, đời máy.', 'The app also sends: current screen, app version, device model.')}</p>
            <p>{t(
              'Admin trả lời hoặc hỏi thêm sẽ có thông báo; xem và trả lời ở "Báo lỗi đã gửi" (nút đồng hồ góc trên, hoặc trong Hồ sơ).',
              'You\'ll be notified when the admin replies or asks for more; read and reply in "My reports" (clock button at the top, or in Profile).',
            )}</p>
          </div>
          <Button wide icon={isSending ? <ProgressRing size={18} stroke={2} /> : <MdSend />} disabled={!canSend || isSending} onClick={send}>
            {t('Gửi báo lỗi +3 điểm', 'Send report +3 points')}
          </Button>
          <div className={styles.center}>
            <p>{t('Ghi chú: nếu báo lỗi tầm bậy sẽ bị -10 điểm.', 'Note: junk or bogus reports cost -10 points.')}</p>
            <p className="body-small muted">{t(
              '🎁 Lỗi hoặc ý tưởng có giá trị có thể được admin thưởng thêm điểm — lý do ghi ngay trong phần trao đổi.',
              '🎁 Valuable bugs or ideas may earn extra points from the admin — the reason is shown right in the conversation.',
            )}</p>
          </div>
        </div>
      </Content>
    </Page>
  )
}

function useSendBugReport() {
  const t = useText()
  const scope = useScope()
  const { pop } = useNavigation()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  const isMounted = useIsMounted()
  return {
    isSending: isBusy(),
    // The whole sequence runs inside run, so the steps after the answer still belong to the busy
    // time. If submitBugReport rejects, none of them happens: the page stays open and the
    // description and pictures are still there for another try.
    sendBugReport: (description: string, images: readonly Uint8Array<ArrayBuffer>[], from: string | undefined) => run(async () => {
      const points = await submitBugReport(description, images, from)
      // The list may be open by now, above this page or in its place.
      void scope.refresh(myBugReportsProvider)
      // A member who left during the send gets neither the toast nor the pop, which could close
      // the page they have moved on to. The list's refresh stands before this check because it is
      // needed either way.
      if (!isMounted()) return
      if (points > 0) void scope.refresh(userProfileProvider)
      // The number comes from the server's answer and not from the "+3" on the button: 3 gives
      // "you got +3 points", while 0 gives the plain thanks.
      showToast(points < 1
        ? t('Đã gửi báo lỗi — cảm ơn bạn!', 'Bug report sent — thank you!')
        : t(`Đã gửi — bạn được +${points} điểm, cảm ơn bạn!`, `Sent — you got +${points} points, thank you!`))
      // The description is still filled in at this point. The discard question stays away only
      // because isSending is part of its condition, so popping has to happen before the busy time
      // ends.
      pop()
    }),
  }
}

/** Asks before anything unsent is lost. The form closes by itself once it was sent. */
function useDiscardQuestion(isHeld: boolean): () => void {
  const t = useText()
  const dialogs = useDialogs()
  const { pop } = useNavigation()
  const leave = async () => {
    // With nothing held, the first operand is already true and no dialog opens. Otherwise the page
    // is left only when discarding is confirmed; keeping on editing changes nothing.
    const isDiscarded = !isHeld || await dialogs.confirm({
      title: t('Bỏ báo lỗi này?', 'Discard this report?'),
      body: t('Nội dung, ảnh và ghi âm chưa gửi sẽ mất.', 'Unsent text, images and voice note will be lost.'),
      cancelLabel: t('Viết tiếp', 'Keep editing'), confirmLabel: t('Bỏ', 'Discard'),
    })
    if (isDiscarded) pop()
  }
  // The handler for going back and the returned function share one leave. The returned one may be
  // called at any time, since leave looks at isHeld itself.
  useBackHandler(isHeld, () => void leave())
  return () => void leave()
}
