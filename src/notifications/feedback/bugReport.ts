import { FormatError } from '../../core/backendErrors.ts'
import { asObject, flagOf, intOf, type JsonObject, optionalText, optionalTime, requiredText, textOf } from '../../core/json.ts'

/** A bug or an idea that a member sent to the administrators. */
export type BugReport = ReturnType<typeof parseBugReport>

export function parseBugReport(value: unknown) {
  const json = asObject(value, 'bug_report')
  const createdAt = requiredTime(json)
  return {
    id: requiredText(json, 'id'),
    /** The folder of its files. */
    userId: textOf(json, 'user_id'),
    /** "open", "waiting" for the reporter's answer, or "done". */
    status: textOf(json, 'status', 'open'),
    /** The reporter has replies to read. */
    unread: flagOf(json, 'unread'),
    /** The administrators have something to read. */
    adminUnread: flagOf(json, 'admin_unread'),
    createdAt,
    lastMessageAt: optionalTime(json, 'last_msg_at') ?? createdAt,
    messageCount: intOf(json, 'n_messages'),
    body: optionalText(json, 'body'),
    images: pathsOf(json),
    audioPath: optionalText(json, 'audio_path'),
    audioSeconds: intOf(json, 'audio_seconds'),
    /** What administrators gave for it, less what they took. */
    rewardTotal: intOf(json, 'reward_total'),
    displayName: textOf(json, 'display_name', '—'),
    email: optionalText(json, 'email'),
    device: optionalText(json, 'device'),
    appVersion: optionalText(json, 'app_version'),
    screen: optionalText(json, 'screen'),
  }
}

const pathsOf = ({ images }: JsonObject): string[] => (Array.isArray(images) ? images.map(String) : [])

function requiredTime(json: JsonObject): Date {
  const time = optionalTime(json, 'created_at')
  if (!time) throw new FormatError('created_at: missing')
  return time
}

export type BugReportMessage = ReturnType<typeof parseBugReportMessage>

function parseBugReportMessage(value: unknown) {
  const json = asObject(value, 'message')
  return {
    /** Points given or taken, with the reason as its text. */
    isReward: optionalText(json, 'kind') === 'reward',
    points: intOf(json, 'points'),
    body: optionalText(json, 'body'),
    createdAt: requiredTime(json),
    /** Of an administrator, and only for administrators. */
    senderName: optionalText(json, 'sender_name'),
    fromAdmin: flagOf(json, 'from_admin'),
    mine: flagOf(json, 'mine'),
    images: pathsOf(json),
  }
}

export type BugReportThread = ReturnType<typeof parseBugReportThread>

export function parseBugReportThread(value: unknown) {
  const json = asObject(value, 'bug_report_thread')
  const isOwner = flagOf(json, 'is_owner')
  return {
    report: parseBugReport(json.report),
    messages: Array.isArray(json.messages) ? json.messages.map(parseBugReportMessage) : [],
    isOwner,
    /** An administrator who opens his own report is its reporter. */
    isAdminView: flagOf(json, 'is_admin') && !isOwner,
  }
}

/** Where a report was begun, as administrators read it. */
const bugReportScreenNames = new Map(Object.entries({
  today: 'Hôm nay', my_apps: 'App của tôi', group: 'Test nhóm', ranking: 'Xếp hạng', profile: 'Hồ sơ', my_bugs: 'Báo lỗi đã gửi',
}))

/** What the application sent along, for administrators. */
export const reportDetails = ({ screen, appVersion, device }: BugReport): string[] => [
  screen !== undefined && `Màn: ${bugReportScreenNames.get(screen) ?? screen}`,
  appVersion !== undefined && `Bản ${appVersion}`,
  device,
].filter((part) => typeof part === 'string')
