import { phone } from '#phone'
import { backendClient, callProcedure, unwrap } from '../../backend/client.ts'
import { compressImageForUpload } from '../../backend/compression.ts'
import { callTwiceAtMost, type LastTry, orFindDone, payingOnce } from '../../backend/lostAnswer.ts'
import { isCustomBackendHost, probeBackendGate } from '../../backend/maintenance.ts'
import { memberId } from '../../backend/memberFiles.ts'
import type { Scope } from '../../backend/scope.ts'
import { source, sourceFamily } from '../../backend/source.ts'
import { trimToNull } from '../../core/formats.ts'
import { asList, isObject, readJsonNumAsInt } from '../../core/json.ts'
import { type BugReport, type BugReportMessage, parseBugReport, parseBugReportThread } from './bugReport.ts'

const bucket = 'bug_reports'
type Pictures = readonly Uint8Array<ArrayBuffer>[]

const readReports = (answer: unknown) => asList(answer).map(parseBugReport)

export const myBugReportsProvider = source({
  name: 'my_bug_reports', fetch: async () => readReports(await callProcedure('my_bug_reports')),
})
export const bugReportThreadProvider = sourceFamily((id: string) => ({
  name: 'bug_report_thread', fetch: async () => parseBugReportThread(await callProcedure('bug_report_thread', { p_id: id })),
}))
export const bugStatuses = ['open', 'waiting', 'done'] as const
export type BugStatus = (typeof bugStatuses)[number]
export const adminBugReportsProvider = sourceFamily((status: BugStatus) => ({
  name: 'admin_bug_reports', fetch: async () => readReports(await callProcedure('admin_bug_reports', { p_status: status })),
}))

export const refreshAdminBugReports = (scope: Scope): Promise<unknown> =>
  Promise.all(bugStatuses.map((status) => scope.refresh(adminBugReportsProvider(status))))
export const refreshBugReportLists = (scope: Scope): Promise<unknown> =>
  Promise.all([scope.refresh(myBugReportsProvider), refreshAdminBugReports(scope)])

// ---------------------------------------------------------------------------------------------- files

/**
 * Where pictures lie already. Whoever tries again after a failure names the same files: by them the backend knows a report
 * that it has, when only its answer got lost.
 */
const storedPaths = new WeakMap<Uint8Array, string>()

/** One after the other; answers where they lie, in their order. */
async function uploadBugReportImages(images: Pictures, prefix: string): Promise<string[]> {
  const paths: string[] = []
  for (const [index, image] of images.entries()) {
    const path = storedPaths.get(image) ?? `${prefix}_${index}.jpg`
    paths.push(path)
    if (storedPaths.has(image)) continue
    const jpeg = await compressImageForUpload(image, 1600, 82)
    const files = (await backendClient()).storage.from(bucket)
    await unwrap(() => files.upload(path, jpeg, { contentType: 'image/jpeg', cacheControl: '3600', upsert: false }))
    storedPaths.set(image, path)
  }
  return paths
}

/** An address that reads a private file for an hour. */
export async function bugReportFileUrl(path: string): Promise<string> {
  const files = (await backendClient()).storage.from(bucket)
  const { signedUrl } = await unwrap(() => files.createSignedUrl(path, 3600)) as { signedUrl: string }
  return signedUrl
}

// ---------------------------------------------------------------------------------------------- calls

/** Answers the points that it earned. */
export async function submitBugReport(text: string, images: Pictures, screen: string | undefined): Promise<number> {
  const paths = await uploadBugReportImages(images, `${memberId()}/bug_${Date.now()}`)
  const version = await appVersionLabel()
  const answer = await callTwiceAtMost('submit_bug_report', {
    p_body: trimToNull(text), p_images: paths, p_audio: null, p_audio_seconds: null, p_screen: screen ?? null,
    p_app_version: version, p_device: await bugReportDeviceLabel(),
  })
  return isObject(answer) ? readJsonNumAsInt(answer.points) : 0
}

/** What the caller has added to a conversation since it had so many messages. */
async function findAdded(id: string, messageCount: number, isMeant: (message: BugReportMessage) => boolean) {
  const { messages } = parseBugReportThread(await callProcedure('bug_report_thread', { p_id: id }))
  return messages.slice(messageCount).find((message) => message.mine && isMeant(message))
}

/**
 * What sends the replies of one view. When an answer got lost and the conversation can't be read either, the next try with the
 * same words and pictures looks there first: they may have arrived, and somebody may have written since.
 */
export function repliesToBugReports() {
  /** With the number of messages before them. */
  const unanswered = new Map<string, number>()
  return async function replyToBugReport({ id, userId, messageCount }: BugReport, text: string, images: Pictures): Promise<void> {
    memberId()
    // All pictures of a report lie in its reporter's folder, also those that an administrator adds.
    const paths = await uploadBugReportImages(images, `${userId}/reply_${Date.now()}`)
    const body = trimToNull(text)
    const reply = JSON.stringify([body, paths])
    const lastTry = unanswered.get(reply)
    const before = lastTry ?? messageCount
    const findReply = () => findAdded(id, before, (message) => JSON.stringify([message.body ?? null, message.images]) === reply)
    unanswered.set(reply, before)
    if (lastTry === undefined || !await findReply()) {
      await orFindDone<unknown>(callProcedure('reply_bug_report', { p_id: id, p_body: body, p_images: paths }), findReply)
    }
    unanswered.delete(reply)
  }
}

export const setBugReportDone = (id: string, isDone: boolean, note: string | null): Promise<unknown> =>
  callTwiceAtMost('admin_set_bug_report', { p_id: id, p_done: isDone, p_note: note })

interface Reward { points: number; reason: string }

/** By report. The sheet may be closed after a failure, and opened again before the conversation tells what arrived. */
const unansweredRewards = new Map<string, Reward>()
const lastRewardOf = (id: string): LastTry<Reward> => ({
  read: async () => unansweredRewards.get(id),
  write: async (reward) => void (reward ? unansweredRewards.set(id, reward) : unansweredRewards.delete(id)),
})

/** What rewards a report, or takes points for it, and answers how many. What the conversation showed before counts no more. */
export const rewardsFor = ({ id, messageCount }: BugReport) => payingOnce(
  async ({ points, reason }: Reward): Promise<number> => {
    await callProcedure('admin_reward_bug_report', { p_id: id, p_points: points, p_reason: reason })
    return points
  },
  async (tried) => (await findAdded(id, messageCount, ({ isReward, points, body }) =>
    isReward && points === tried.points && body === tried.reason))?.points,
  lastRewardOf(id),
)

// ---------------------------------------------------------------------------------------------- what goes along

/** "2.3.1+45" */
async function appVersionLabel(): Promise<string | null> {
  try {
    const { version, buildNumber } = await phone.packageInfo()
    return `${version}+${buildNumber}`
  } catch {
    return null
  }
}

async function describeDeviceForReport(): Promise<string | undefined> {
  try {
    const { manufacturer, model, release, sdkLevel } = await phone.buildInfo()
    return `${manufacturer} ${model} · Android ${release} (SDK ${sdkLevel})`
  } catch {
    return undefined
  }
}

/** The phone, and which server answered it where the maker's own gateway stands between. */
async function bugReportDeviceLabel(): Promise<string | null> {
  const [device, gate] = await Promise.all([describeDeviceForReport(), isCustomBackendHost() ? backendGateLabel() : undefined])
  return [device, gate].filter((part) => part !== undefined).join(' · ') || null
}

async function backendGateLabel(): Promise<string> {
  const gate = await probeBackendGate({ timeout: 3_000 })
  return gate ? `máy chủ ${gate.server}/${gate.mode}` : 'cổng ?'
}
