/*
 * Holds the state of an open report form: the app, the picked screenshots, the feedback with its
 * typing stats, and the queued report if there is one. `useReportForm` joins these, and
 * `useQueuedReportOfForm` watches the queue to refill the form after a failure or close it after
 * an arrival. `useAddScreenshots` works on the finished form: it checks the launch, lets the
 * tester pick, and adds only what passes the checks.
 */
import { useAtomValue } from 'jotai'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { phone } from '#phone'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import { appDetailProvider } from '../../records/appSources.ts'
import { useToast } from '../../ui/controls/toast.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { installedHereProvider, testLaunchTimes } from '../install/testLaunch.ts'
import { loadFeedbackDraft, useKeptFeedback } from './feedbackDrafts.ts'
import { readExifSummary } from './fingerprint.ts'
import { usePickedScreenshots } from './pickedScreenshots.ts'
import { isOnItsWay, type QueuedReport, useQueuedReport } from './reportQueue.ts'
import { checkScreenshot, launchClockText, TEST_SECONDS, testLaunchWindowOf } from './screenshotRules.ts'
import { countTyping, followAttention, restoreTypingStopwatch, snapshotTypingStats, startTypingStopwatch } from './typing.ts'

export type ReportForm = ReturnType<typeof useReportForm>

/** Today's report on one app, as long as its form is open. */
export function useReportForm(appId: string) {
  const detail = useSource(appDetailProvider(appId))
  const app = detail.data
  const isHere = useAtomValue(installedHereProvider(app?.packageName ?? ''))
  const picked = usePickedScreenshots()
  const feedback = useFeedback(appId)
  const [provesRelease, setProvesRelease] = useState(false)
  const { run: runWithBusyFlag, isBusy } = useBusyAction()
  const isSubmitting = isBusy()
  // Restoring brings back the images, the text and the release choice together, so the form can be
  // sent again as it was.
  const queued = useQueuedReportOfForm(appId, {
    isEmpty: picked.screenshots.length === 0,
    restoreFromQueuedReport(report) {
      picked.replaceAll(report.images)
      feedback.restore(report)
      setProvesRelease(report.releaseId !== undefined)
    },
    onSent: feedback.finish,
  })
  // `isSubmitting` covers the form's own action, while `busy` also covers a report that is being
  // sent in the background.
  return {
    appId, app, detail, picked, feedback, provesRelease, setProvesRelease, queued, isSubmitting, runWithBusyFlag,
    busy: isSubmitting || isOnItsWay(queued),
    maxImages: app?.maxReportImages ?? 6,
    /** The phone's plain answer. One that can't tell leaves the rules as they are. */
    isMissingHere: app !== undefined && isHere === false,
  }
}

/** The feedback field. Its text stays on the phone until the report has arrived. */
function useFeedback(appId: string) {
  // Read once when the form opens; drafts that are stored later don't change what is being typed.
  const [draft] = useState(() => loadFeedbackDraft(appId))
  const [text, setText] = useState(draft?.comment ?? '')
  // One object for the life of the form, changed in place by the typing functions. With a draft it
  // goes on from the stored stats instead of starting from nothing.
  const [stopwatch] = useState(() => {
    const started = startTypingStopwatch()
    if (draft) restoreTypingStopwatch(started, draft.comment, draft.stats)
    return started
  })
  const finish = useKeptFeedback(appId, () => ({ comment: text, stats: snapshotTypingStats(stopwatch) }))
  // The returned function ends the subscription when the form closes.
  useEffect(() => phone.onForegroundChange((isInFront) => followAttention(stopwatch, { isInFront })), [stopwatch])
  return {
    text,
    change(next: string) {
      // The stopwatch gets the whole new text, so each change of the field has to pass through
      // here to be counted.
      countTyping(stopwatch, next)
      setText(next)
    },
    setFocused: (hasFocus: boolean) => followAttention(stopwatch, { hasFocus }),
    stats: () => snapshotTypingStats(stopwatch),
    /** What was changed since the report was sent counts more. */
    restore(report: QueuedReport) {
      const { comment, stats } = loadFeedbackDraft(appId) ?? report
      restoreTypingStopwatch(stopwatch, comment, stats)
      setText(comment)
    },
    /** The text has arrived, or whoever sends it keeps it. */
    finish,
  }
}

interface FollowedForm {
  /**
   * Whether no screenshot is picked; only then may a failed report be put back into the form.
   */
  isEmpty: boolean
  restoreFromQueuedReport: (report: QueuedReport) => void
  onSent: () => void
}

/** A form whose report arrives in the background closes; one whose report fails gets it back. */
function useQueuedReportOfForm(appId: string, { isEmpty, restoreFromQueuedReport, onSent }: FollowedForm) {
  const { showToast } = useToast()
  const { pop } = useNavigation()
  const queued = useQueuedReport(appId)
  // The entry seen before, needed to tell a change from a state that was there already.
  const last = useRef<QueuedReport | undefined>(undefined)
  // As an effect event it sees the current `isEmpty` and callbacks, while the effect itself runs
  // only when the entry changes.
  const follow = useEffectEvent((current: QueuedReport | undefined) => {
    const before = last.current
    last.current = current
    // Acts once, when an error appears, and also when the form opens on a report that has failed
    // already, since nothing was seen before. Screenshots picked in the meantime are never
    // overwritten.
    if (current?.error !== undefined && before?.error === undefined && isEmpty) {
      restoreFromQueuedReport(current)
      showToast(current.error, { error: true })
    }
    // An entry that vanishes while on its way has arrived. One that had failed and is then cleared
    // doesn't close the form.
    if (isOnItsWay(before) && !current) {
      // This has to come before `pop`: closing the form stores its text as a draft, unless the
      // form was marked as finished.
      onSent()
      pop()
    }
  })
  useEffect(() => follow(queued), [queued])
  return queued
}

/** Lets the tester pick screenshots, and keeps those that were taken while testing and not changed since. */
export function useAddScreenshots({ appId, isMissingHere, maxImages, picked }: ReportForm) {
  const t = useText()
  const scope = useScope()
  const { showToast, showErrorToast } = useToast()
  return async function addScreenshotsFromGallery() {
    // Whoever tests on another phone has no launch on this one.
    const launchedAt = isMissingHere ? undefined : scope.get(testLaunchTimes).get(appId)
    // The tile can be tapped without any launch, so the window is checked here too, before the
    // gallery opens.
    if (!isMissingHere && !testLaunchWindowOf(launchedAt).ready) {
      showToast(t(
        'Bấm "Test App" và dùng app ít nhất 15 giây rồi mới thêm ảnh.',
        'Tap "Test App" and use the app for at least 15 seconds before adding screenshots.',
      ), { error: true })
      return
    }
    const files = await picked.pickFromGallery(maxImages)
    // The verdicts keep the order of the files. If one file can't be read, the whole selection
    // fails.
    const verdicts = await Promise.all(files.map(async (file) => checkScreenshot(await readExifSummary(file), launchedAt)))
      .catch((error: unknown) => {
        showErrorToast(error)
        // Without verdicts no file is accepted and both counts below are 0, so the error is the
        // only message.
        return []
      })
    // Matched by index: accepted, early, accepted adds the first and the third file.
    picked.add(files.filter((_, index) => verdicts[index] === 'accepted'))
    const edited = verdicts.filter((verdict) => verdict === 'edited').length
    const early = verdicts.filter((verdict) => verdict === 'early').length
    const lines = []
    if (edited > 0) {
      lines.push(t(
        `Bỏ ${edited} ảnh đã qua phần mềm chỉnh sửa. Hãy nộp ảnh chụp gốc, không chỉnh sửa.`,
        `Removed ${edited} screenshot(s) edited with photo-editing software. Submit original, unedited screenshots.`,
      ))
    }
    // The launch time is part of the message, so it must be known.
    if (early > 0 && launchedAt) {
      const time = launchClockText(launchedAt)
      lines.push(t(
        `Bỏ ${early} ảnh chụp lúc chưa test đủ ${TEST_SECONDS} giây (mở app lúc ${time}). Hãy chụp ảnh mới trong app.`,
        `Removed ${early} screenshot(s) taken before ${TEST_SECONDS} seconds of testing (app opened at ${time}). Take new screenshots in the app.`,
      ))
    }
    // Both reasons share one toast, as two lines. The accepted screenshots have been added either
    // way.
    if (lines.length > 0) showToast(lines.join('\n'), { error: true })
  }
}
