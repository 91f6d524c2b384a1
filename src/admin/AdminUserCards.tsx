/*
 * Shows one user's profile and devices to an administrator. ProfileCard turns the fields into
 * labelled rows, with small helpers wording those that have several states. DevicesCard shows the
 * current device, the devices this user owns and other accounts on the same device. The last two
 * arrive as raw JSON, so their rows read each field by name.
 */
import { MdChevronRight, MdDeveloperBoard, MdPerson, MdSmartphone } from 'react-icons/md'
import { formatDayMonthYear, formatTime, formatTimeAgoVi, formatTimeAndDate, localDayKeyOf } from '../core/formats.ts'
import { flagOf, type JsonObject, parseDateTimeOrNull } from '../core/json.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { AdminInfo, AdminInfoRow } from './adminParts.tsx'
import { adminUserPath, jsonAsText, wordOf } from './adminTexts.ts'
import type { AdminUserDetail } from './adminUsers.ts'
import styles from './AdminUserScreen.module.css'

export function ProfileCard({ user }: { user: AdminUserDetail }) {
  const { gold, lastSeenAt, rulesAcceptedAt, councilStrikes, groupId } = user
  // A deposit of 2 reads " (cọc 2)" after the number of bars needed; 0 or 1 adds nothing.
  const deposit = gold.deposit >= 2 ? ` (cọc ${gold.deposit})` : ''
  // Rows with several states get finished text from the helpers below. The council row turns red
  // from the first strike, and the held bars appear from 1 upwards. A group row exists only when
  // there is a groupId.
  return (
    <Card>
      <AdminInfo>
        <AdminInfoRow label="ID" value={user.id} />
        <AdminInfoRow label="Tạo lúc" value={formatTimeAndDate(user.createdAt)} />
        <AdminInfoRow label="Hoạt động" value={`${formatTimeAgoVi(lastSeenAt)} (${formatTimeAndDate(lastSeenAt)})`} />
        <AdminInfoRow label="Luật chơi" value={rulesAcceptedAt ? `đồng ý ${formatTimeAndDate(rulesAcceptedAt)}` : 'chưa đồng ý'} />
        <AdminInfoRow label="Google Group" value={groupText(user)} />
        <AdminInfoRow label="Onboarding" value={onboardingText(user.onboarding)} />
        <AdminInfoRow
          label="Chuỗi ngày" value={`${user.dailyStreak} (dài nhất ${user.longestStreak}) · cần ${gold.need} thỏi để vào nhóm${deposit}`}
        />
        <AdminInfoRow
          label="Báo cáo" value={`${user.reportsTotal} hợp lệ · ${user.reportsRejected} bị từ chối · ${user.reportsInvalid} hội đồng hủy`}
        />
        <AdminInfoRow label="Hội đồng" danger={councilStrikes >= 1} value={strikeText(user)} />
        <AdminInfoRow label="Thỏi vàng" value={`${gold.bars} trong ví${gold.held >= 1 ? ` · đang cọc ${gold.held}` : ''}`} />
        <AdminInfoRow label="App đã giúp" value={user.appsCompleted} />
        {groupId !== undefined && <AdminInfoRow label="Nhóm" value={groupId} />}
      </AdminInfo>
    </Card>
  )
}

/**
 * The order of the tests matters: a verified membership wins over a mere claim, and only without
 * either does the text say that nothing was claimed. A claim adds the email in brackets when one
 * is known.
 */
function groupText({ groupVerifiedAt, groupClaimedAt, groupEmail }: AdminUserDetail): string {
  if (groupVerifiedAt) return `đã xác nhận ${formatTimeAndDate(groupVerifiedAt)}`
  if (!groupClaimedAt) return 'chưa khai'
  return `khai đã join ${formatTimeAndDate(groupClaimedAt)} — chờ đối chiếu${groupEmail === undefined ? '' : ` (${groupEmail})`}`
}

/**
 * Steps { a: 5, b: 10 } become "a +5, b +10". With no steps the join gives an empty string, and
 * the fallback after || takes over.
 */
const onboardingText = (steps: JsonObject): string =>
  Object.entries(steps).map(([step, points]) => `${step} +${jsonAsText(points)}`).join(', ') || 'chưa có'

/**
 * Two strikes under a limit of three read "2/3 cảnh báo"; a lockedUntil adds the day and time up
 * to which the lock holds.
 */
function strikeText({ councilStrikes, strike: { limit, lockedUntil } }: AdminUserDetail): string {
  const lock = lockedUntil ? ` · khóa cảnh báo tới ${localDayKeyOf(lockedUntil)} ${formatTime(lockedUntil)}` : ''
  return `${councilStrikes}/${limit} cảnh báo${lock} (chi tiết + gỡ: web admin)`
}

interface DevicesCardProps {
  user: AdminUserDetail
  busy: boolean
  /**
   * Called with the device_id of the row that was tapped; the card itself releases nothing and
   * relies on busy from its parent.
   */
  onRelease: (deviceId: string) => void
}

export function DevicesCard({ user, busy, onRelease }: DevicesCardProps) {
  // The default name steps in only when deviceOwnerName is undefined, and it is used only if the
  // device belongs to someone else.
  const { deviceId, isEmulator, deviceModel, ownsDevice, deviceOwnerName = 'người khác', devices, sameDevice } = user
  // ownsDevice has three states: undefined gives a dash, true names this user, and false names the
  // other owner.
  const owner = ownsDevice === undefined ? '—' : ownsDevice ? 'chính người này' : deviceOwnerName
  return (
    <Card>
      <AdminInfo>
        <AdminInfoRow label="Hiện tại" value={deviceId === undefined ? 'chưa đăng ký' : `${deviceId}${isEmulator ? ' (máy ảo)' : ''}`} />
        {deviceModel !== undefined && <AdminInfoRow label="Máy" value={deviceModel} />}
        <AdminInfoRow label="Chủ thiết bị" value={owner} />
      </AdminInfo>
      {devices.length > 0 && (
        <div className={styles.devices}>
          <p className="body-small">Thiết bị người này là chủ</p>
          {devices.map((device) => <DeviceRow key={wordOf(device, 'device_id')} device={device} busy={busy} onRelease={onRelease} />)}
        </div>
      )}
      {sameDevice.length > 0 && (
        <div className={styles.devices}>
          <p className="body-small danger">Tài khoản khác cùng thiết bị</p>
          {sameDevice.map((account) => <SameDeviceRow key={wordOf(account, 'id')} account={account} />)}
        </div>
      )}
    </Card>
  )
}

function DeviceRow({ device, busy, onRelease }: { device: JsonObject } & Omit<DevicesCardProps, 'user'>) {
  // The same id is the row's title, its React key above and the argument of onRelease, so what the
  // administrator reads is what gets released.
  const id = wordOf(device, 'device_id')
  const use = flagOf(device, 'current') ? 'đang dùng' : 'không còn dùng'
  return (
    <ListTile
      icon={flagOf(device, 'is_emulator') ? <MdDeveloperBoard /> : <MdSmartphone />} title={<span className={styles.selectable}>{id}</span>}
      subtitle={`${wordOf(device, 'model')} · ${use} · ${formatTimeAgoVi(parseDateTimeOrNull(wordOf(device, 'last_seen_at')))}`}
      trailing={<Button kind="text" disabled={busy} onClick={() => onRelease(id)}>Thả</Button>}
    />
  )
}

function SameDeviceRow({ account }: { account: JsonObject }) {
  const { push } = useNavigation()
  // The date arrives as text, so it is parsed before formatting. A tap on the row opens that other
  // account's own admin page.
  const created = formatDayMonthYear(parseDateTimeOrNull(wordOf(account, 'created_at')))
  return (
    <ListTile
      icon={<MdPerson />} title={wordOf(account, 'display_name') + (flagOf(account, 'banned') ? ' (khóa)' : '')}
      subtitle={`${wordOf(account, 'email')} · ${wordOf(account, 'points')} điểm · tạo ${created}`}
      trailing={<MdChevronRight />} onClick={() => void push(adminUserPath(wordOf(account, 'id')))}
    />
  )
}
