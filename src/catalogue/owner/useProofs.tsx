/*
 * Lets an app's owner hand in two kinds of screenshot: Google's message that the closed test is
 * complete, and the Google Group in Play Console's tester settings. Both start with the same
 * picker, and without a picture both end quietly. The completion proof is sent as it is, while the
 * group proof is first read by checkGroupShot, whose result decides between sending it and asking
 * the owner what to do. After a group proof is sent, the app's details are refreshed, because the
 * closing message depends on its status.
 */
import { MdOutlinePhotoCamera, MdOutlinePhotoLibrary, MdWarningAmber } from 'react-icons/md'
import { communityGroupName } from '../../backend/config.ts'
import { useScope } from '../../backend/scope.ts'
import type { GroupShotResult } from '../../core/kinds.ts'
import { openExternalLink } from '../../platform/device.ts'
import { appDetailProvider } from '../../records/appSources.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import { usePickPictures } from '../../ui/usePickPictures.ts'
import { useAppPage } from '../appPage.ts'
import { checkGroupShot, type GroupProofReading, submitCompletionProof, submitGroupProof } from './proofs.ts'

type Source = 'gallery' | 'camera'
type Picture = Uint8Array<ArrayBuffer>

/** Asks where the screenshot comes from and lets the owner pick it; none when the owner doesn't, or when it fails. */
function usePickScreenshot(): () => Promise<Picture | undefined> {
  const dialogs = useDialogs()
  const pickPictures = usePickPictures()
  const showScreenshotSourceSheet = () => dialogs.openSheet<Source>((close) => <ScreenshotSources onChoose={close} />)
  return async function pickScreenshot() {
    const source = await showScreenshotSourceSheet()
    // No source and an empty list both give undefined, which the callers take as the end. Of
    // several pictures the first is used.
    return source && (await pickPictures({ source }))[0]
  }
}

/**
 * In the sheet, onChoose is the function that closes it, so one tap both closes the sheet and
 * delivers the source.
 */
function ScreenshotSources({ onChoose }: { onChoose: (source: Source) => void }) {
  const t = useText()
  return (
    <DialogBody flush>
      <ListTile
        icon={<MdOutlinePhotoLibrary />} title={t('Chọn ảnh chụp màn hình', 'Choose a screenshot')}
        onClick={() => onChoose('gallery')}
      />
      <ListTile
        icon={<MdOutlinePhotoCamera />} title={t('Chụp màn hình máy tính', 'Photograph your computer screen')}
        onClick={() => onChoose('camera')}
      />
    </DialogBody>
  )
}

/** On an app's page: picks and sends Google's message that the closed test is complete. */
export function useCompletionProof(appId: string): () => Promise<void> {
  const t = useText()
  const { showToast } = useToast()
  const { runAppPageAction } = useAppPage()
  const pickScreenshot = usePickScreenshot()
  return async function pickCompletionProof() {
    // Choosing happens before runAppPageAction, so that only the sending counts as the page's
    // action.
    const picture = await pickScreenshot()
    if (!picture) return
    await runAppPageAction(async () => {
      await submitCompletionProof(appId, picture)
      showToast(t(
        'Đã gửi ảnh. Admin duyệt xong bạn nhận điểm chứng nhận.',
        'Screenshot sent. You receive the certification points once the admin approves.',
      ))
    })
  }
}

/** On an app's page: picks the screenshot of the app's Google Group, looks for the group's name in it and sends it. */
export function useGroupProof(appId: string): () => Promise<void> {
  const dialogs = useDialogs()
  const isMounted = useIsMounted()
  const { runWithBusyFlag } = useAppPage()
  const pickScreenshot = usePickScreenshot()
  const sendGroupProof = useSendGroupProof(appId)
  const openPlayConsole = useOpenPlayConsole()
  return async function pickGroupProof() {
    const picture = await pickScreenshot()
    if (!picture) return
    // The cast keeps both types open. With a plain annotation the compiler would narrow the
    // variable to undefined, since it doesn't follow the assignment inside the callback, and would
    // still take it for undefined at the checks below.
    let result = undefined as GroupShotResult | undefined
    // The busy flag covers the reading alone. The sending starts its own page action afterwards,
    // so the two follow each other instead of nesting.
    await runWithBusyFlag(async () => { result = await checkGroupShot(picture) })
    // None: another action was running.
    if (result === undefined || !isMounted()) return
    // Every result except 'missing' is sent without a question. 'ok' gives ocrOk true; another
    // result gives false, and for an app that isn't paused the message then says that an admin or
    // the first tester's tap will confirm it.
    if (result !== 'missing') return sendGroupProof(picture, { manual: false, ocrOk: result === 'ok' })
    // The picture stays in memory while the dialog is open, so a manual review gets this same
    // picture without a second pick. Closing the dialog without a choice sends nothing.
    const choice = await dialogs.open<WrongScreenshotChoice>((close) => <WrongScreenshotDialog onChoose={close} />)
    // Starts again at the source sheet, with a new picture and a new reading. The number of rounds
    // has no limit.
    if (choice === 'pick') await pickGroupProof()
    else if (choice === 'console') await openPlayConsole()
    else if (choice === 'manual') await sendGroupProof(picture, { manual: true, ocrOk: false })
  }
}

function useSendGroupProof(appId: string) {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  const { runAppPageAction } = useAppPage()
  // The first match wins. A manual review is announced whatever the app's status; after that, a
  // paused app hears that it can be reopened, and only an app that isn't paused gets a message
  // that depends on ocrOk.
  const sentMessage = ({ manual, ocrOk }: GroupProofReading, isPaused: boolean) => {
    if (manual) {
      return t(
        'Đã gửi ảnh cho admin duyệt tay. Bạn có thể mở lại nhận tester ngay, không cần chờ — admin sẽ duyệt sau.',
        'Sent to an admin for manual review. You can reopen to testers right away — no need to wait, an admin will review it later.',
      )
    }
    if (isPaused) {
      return t(
        'Ảnh hợp lệ. Giờ bạn có thể bấm "Mở lại nhận tester".',
        'Screenshot accepted. You can now tap "Resume accepting testers".',
      )
    }
    return ocrOk
      ? t('Ảnh hợp lệ — đã xác nhận Google Group.', 'Screenshot accepted — Google Group confirmed.')
      : t(
        'Đã gửi ảnh. Admin duyệt hoặc tester đầu tiên bấm "Đã cài" sẽ tự xác nhận (+15).',
        'Screenshot sent. The admin will review it, or it auto-confirms when the first tester taps "Installed" (+15).',
      )
  }
  return async (picture: Picture, reading: GroupProofReading) => {
    await runAppPageAction(async () => {
      await submitGroupProof(appId, picture, reading)
      // Awaited because the next line peeks at these details. Without it, the message could rest
      // on the status from before the sending.
      await scope.refresh(appDetailProvider(appId))
      // Details that aren't in the cache count as not paused, so the message then follows the
      // reading.
      showToast(sentMessage(reading, scope.peek(appDetailProvider(appId))?.status === 'draft'))
    })
  }
}

/**
 * The dialog closes with one of these, and pickGroupProof acts on it: send the same picture, open
 * the console, or start over.
 */
type WrongScreenshotChoice = 'manual' | 'console' | 'pick'

function WrongScreenshotDialog({ onChoose }: { onChoose: (choice: WrongScreenshotChoice) => void }) {
  const t = useText()
  return (
    <DialogBody
      icon={<MdWarningAmber />} title={t('Ảnh chưa đúng', 'Wrong screenshot')}
      actions={(
        <>
          <Button kind="text" onClick={() => onChoose('manual')}>{t('Nhờ admin duyệt tay', 'Ask admin to review')}</Button>
          <Button kind="text" onClick={() => onChoose('console')}>{t('Mở Google Play Console', 'Open Google Play Console')}</Button>
          <Button onClick={() => onChoose('pick')}>{t('Chọn ảnh khác', 'Pick another image')}</Button>
        </>
      )}
    >
      {t(
        `Không thấy chữ "${communityGroupName}" trong ảnh. Hãy chụp lại màn Play Console → Closed testing → Testers: chọn Google Groups và thấy rõ email group trong danh sách. Nếu ảnh đã đúng mà app đọc không ra, bấm "Nhờ admin duyệt tay".`,
        `Couldn't find "${communityGroupName}" in the image. Retake Play Console → Closed testing → Testers: select Google Groups with the group email clearly visible in the list. If the screenshot is correct but the app can't read it, tap "Ask admin to review".`,
      )}
    </DialogBody>
  )
}

/**
 * Kept without the scheme, because the error message shows it for typing in by hand;
 * openPlayConsole puts https in front.
 */
const playConsoleAddress = 'play.google.com/console'

export function useOpenPlayConsole(): () => Promise<void> {
  const t = useText()
  const { showToast } = useToast()
  return async function openPlayConsole() {
    // A true result ends here without a message, as the console itself is the visible outcome.
    if (await openExternalLink(`https://${playConsoleAddress}`)) return
    showToast(t(
      `Không mở được trình duyệt. Hãy vào ${playConsoleAddress} trên máy tính.`,
      `Couldn't open a browser. Go to ${playConsoleAddress} on a computer.`,
    ), { error: true })
  }
}
