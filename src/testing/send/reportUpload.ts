import { callProcedure } from '../../backend/client.ts'
import { signedInUser } from '../../backend/session.ts'
import { putImageWithRetry, requestUploadSlots } from '../../backend/uploads.ts'
import { CloudinaryException, NotSignedInException } from '../../core/appErrors.ts'
import { BackendError } from '../../core/backendErrors.ts'
import { mapWithConcurrency } from '../../core/concurrency.ts'
import { trimToNull } from '../../core/formats.ts'
import {
  asObject, flagOf, intOf, isObject, type JsonObject, parseDateTimeOrNull, readJsonNumAsInt, requiredText, textOf,
} from '../../core/json.ts'
import type { SubmitStage } from '../../core/kinds.ts'
import { parseAppListing } from '../../records/appListing.ts'
import { errorMessageFor } from '../../ui/errorMessages.ts'
import type { AppStrings } from '../../ui/strings.ts'
import { computeScreenshotFingerprint, reportImageItem, type ReportImageItem } from './fingerprint.ts'
import { outcomeText, outcomeTitle, releaseConfirmedText, releaseFailedText } from './reportTexts.ts'
import { inReportTurn } from './reportTurns.ts'
import { refuseOldScreenshot } from './screenshotRules.ts'
import type { TypingStats } from './typing.ts'

/** A picked screenshot as its file is: whatever is shrunk or cut would lose what the checks ask for. */
export type ScreenshotFile = Uint8Array<ArrayBuffer>

/** What a tester has put together about one app. */
export interface ReportToSend {
  readonly appId: string
  readonly comment: string
  readonly images: readonly ScreenshotFile[]
  readonly stats: TypingStats
  /** The announced release that one of the screenshots shows. */
  readonly releaseId?: string
  readonly releaseVersion?: string
}

/** `done` and `total` count screenshots. */
export interface SubmitProgress {
  readonly stage: SubmitStage
  readonly done: number
  readonly total: number
}
export type OnProgress = (progress: SubmitProgress) => void

const PREPARED_AT_ONCE = 2
const UPLOADED_AT_ONCE = 3

/** A report that failed after its uploads is sent again with the same ones. */
const uploaded = new WeakMap<ScreenshotFile, ReportImageItem>()

/** Fingerprints, checks and uploads screenshots. Nothing is uploaded before all of them have passed. */
export async function prepareReportImages(images: readonly ScreenshotFile[], onProgress: OnProgress): Promise<ReportImageItem[]> {
  const total = images.length
  const known = images.flatMap((image) => uploaded.get(image) ?? [])
  if (known.length === total) {
    // They may have waited for a new try since yesterday.
    for (const [index, item] of known.entries()) refuseOldScreenshot(index + 1, parseDateTimeOrNull(item.taken_at))
    return known
  }
  const counter = (stage: SubmitStage) => {
    let done = 0
    onProgress({ stage, done, total })
    return () => {
      done += 1
      if (done < total) onProgress({ stage, done, total })
    }
  }
  const countPrepared = counter('preparing')
  const fingerprints = await mapWithConcurrency(images, PREPARED_AT_ONCE, async (image, index) => {
    const fingerprint = await computeScreenshotFingerprint(image)
    refuseOldScreenshot(index + 1, fingerprint.takenAt)
    countPrepared()
    return fingerprint
  })
  const slots = await requestUploadSlots(fingerprints.map(({ jpeg }) => jpeg))
  const countUploaded = counter('uploading')
  const items = await mapWithConcurrency(fingerprints, UPLOADED_AT_ONCE, async (fingerprint, index) => {
    const slot = slots[index]
    if (!slot) throw new CloudinaryException('badResponse')
    const item = reportImageItem(fingerprint, await putImageWithRetry(slot, fingerprint.jpeg))
    countUploaded()
    return item
  })
  for (const [index, image] of images.entries()) {
    const item = items[index]
    if (item) uploaded.set(image, item)
  }
  return items
}

/** The backend's answer to a report. */
export type SubmitReportResult = Readonly<ReturnType<typeof parseSubmitReportResult>> & {
  /** Why what its tester added after a lost answer stayed out of it. */
  readonly refusedAddition?: BackendError
}

const parseSubmitReportResult = (json: JsonObject) => ({
  id: requiredText(json, 'id'),
  status: textOf(json, 'status', 'pending'),
  streakDay: intOf(json, 'streak_day', 1),
  /** Provisional, with the feedback bonus. */
  points: intOf(json, 'points'),
  /** A screenshot looks like one that the tester sent lately, by so many per cent. */
  suspect: flagOf(json, 'suspect'),
  similarity: intOf(json, 'similarity'),
  /** Replaces a rejected report of today. */
  resubmitted: flagOf(json, 'resubmitted'),
  /** The tester's own app. */
  self: flagOf(json, 'self'),
  guest: flagOf(json, 'guest'),
  feedbackBonus: intOf(json, 'feedback_bonus'),
  /** The app had enough testers already: half the points. */
  overFull: flagOf(json, 'over_full'),
  /** Doesn't count toward the day's quota. */
  quotaFree: flagOf(json, 'quota_free'),
})

/** The backend may take back the bonus for feedback that wasn't typed. */
function applyFeedbackRevoked(result: SubmitReportResult, answer: JsonObject): SubmitReportResult {
  const revoked = Math.min(result.feedbackBonus, Math.max(0, readJsonNumAsInt(answer.feedback_revoked)))
  return { ...result, points: result.points - revoked, feedbackBonus: result.feedbackBonus - revoked }
}

async function submitReport({ appId, comment, images, stats }: ReportToSend, onProgress: OnProgress): Promise<SubmitReportResult> {
  if (images.length === 0) throw new RangeError('originals: cần ít nhất 1 ảnh')
  const tester = signedInUser.get()?.userId
  const items = await prepareReportImages(images, onProgress)
  // Whoever has signed in meanwhile mustn't send another member's report.
  if (signedInUser.get()?.userId !== tester) throw new NotSignedInException()
  onProgress({ stage: 'submitting', done: items.length, total: items.length })
  const words = trimToNull(comment)
  const submit = () => callProcedure('submit_report', { p_app: appId, p_images: items, p_comment: words })
  const result = await inReportTurn(submit).then(
    (answer) => parseSubmitReportResult(asObject(answer, 'submit_report')),
    (error: unknown) => findArrivedReport({ appId, items, words }, error),
  )
  const judged = words === null ? undefined : await recordReportTyping(result.id, stats)
  return judged ? applyFeedbackRevoked(result, judged) : result
}

interface SentReport {
  readonly appId: string
  readonly items: readonly ReportImageItem[]
  readonly words: string | null
}

/**
 * A connection that breaks may lose only the answer. Then the backend has the report with these very pictures, and
 * refuses it when it is sent again: only what its tester added since is still to be sent. Any other failure stays one.
 */
async function findArrivedReport({ appId, items, words }: SentReport, failure: unknown): Promise<SubmitReportResult> {
  const report = await callProcedure('app_detail', { p_app: appId })
    .then((answer) => parseAppListing(asObject(answer, 'app_detail')).myReport)
    .catch(() => undefined)
  const added = items.filter((item) => !report?.images.some(({ url }) => url === item.url))
  // A rejected one is to be replaced, which has failed.
  if (!report || report.status === 'rejected' || added.length === items.length) throw failure
  const { id, status, streakDay, pointsAwarded, maxSimilarity } = report
  let refusedAddition: BackendError | undefined
  if (added.length > 0 || words !== trimToNull(report.comment ?? '')) {
    await callProcedure('add_report_images', { p_report: id, p_images: added, p_comment: words ?? '' }).catch((error: unknown) => {
      // Its owner has reviewed it meanwhile. The report itself is there.
      if (!(error instanceof BackendError)) throw error
      refusedAddition = error
    })
  }
  return {
    id, status, streakDay, points: pointsAwarded, suspect: status === 'suspect', similarity: maxSimilarity, resubmitted: false,
    self: status === 'self', guest: status === 'guest', feedbackBonus: 0, overFull: false, quotaFree: false,
    refusedAddition,
  }
}

const TYPING_TIME_OUT = 6_000

/** The report is stored already: no failure here may look like one of the report. */
async function recordReportTyping(reportId: string, stats: TypingStats): Promise<JsonObject | undefined> {
  const timeOut = new Promise<never>((_resolve, reject) => {
    setTimeout(() => reject(new Error(`no answer within ${TYPING_TIME_OUT} ms`)), TYPING_TIME_OUT)
  })
  try {
    const answer = await Promise.race([callProcedure('record_report_typing', { p_report: reportId, p_stats: stats }), timeOut])
    return isObject(answer) ? answer : undefined
  } catch (error) {
    console.debug(`record_report_typing: ${error}`)
    return undefined
  }
}

/** Tells the backend that a report shows the tester's update to an announced release. */
export async function confirmRelease(releaseId: string, reportId: string): Promise<{ points: number; already: boolean }> {
  const answer = asObject(await callProcedure('confirm_release', { p_release: releaseId, p_report: reportId }), 'confirm_release')
  return { points: intOf(answer, 'points'), already: flagOf(answer, 'already') }
}

/** A sent report, and what its tester is told about it. */
export interface SubmitOutcome {
  readonly result: SubmitReportResult
  readonly title: string
  readonly message: string
}

export async function submitReportWithSummary(report: ReportToSend, strings: AppStrings, onProgress: OnProgress): Promise<SubmitOutcome> {
  const result = await submitReport(report, onProgress)
  const release = report.releaseId === undefined || result.guest
    ? ''
    : await confirmReportedRelease(report.releaseId, report.releaseVersion ?? '', result.id, strings)
  const message = outcomeText(strings, result, release)
  const refusal = result.refusedAddition ? `${errorMessageFor(strings, result.refusedAddition)}\n\n` : ''
  return { result, title: outcomeTitle(strings, result), message: refusal + message }
}

async function confirmReportedRelease(releaseId: string, version: string, reportId: string, strings: AppStrings): Promise<string> {
  try {
    const { points, already } = await confirmRelease(releaseId, reportId)
    return already ? '' : releaseConfirmedText(strings, version, points)
  } catch (error) {
    return releaseFailedText(strings, errorMessageFor(strings, error))
  }
}
