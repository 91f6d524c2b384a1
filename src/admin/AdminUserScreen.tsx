/*
 * Loads one member by the id it is given and lays the record out as a detail page. AdminUserScreen
 * owns the loading: the source is keyed by userId, and the refresh button reloads that same
 * member. Once the record is there, AsyncView hands it to UserDetail, which creates the admin
 * actions and passes the record on to the header, the cards and the lists. The pieces below it
 * hold no copy of the record, so a refreshed one reaches them through props.
 */
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { formatTimeAndDate } from '../core/formats.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { InfoChip } from '../ui/controls/Chip.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { Avatar } from '../ui/controls/ProfileAvatar.tsx'
import { SkeletonDetailPage } from '../ui/controls/Skeleton.tsx'
import { AdminRefreshButton, AdminSectionTitle } from './adminParts.tsx'
import { UserActionButtons } from './AdminUserActions.tsx'
import { DevicesCard, ProfileCard } from './AdminUserCards.tsx'
import { ActionsOnUser, AppsOfUser, LedgerOfUser, PenaltiesOfUser } from './AdminUserLists.tsx'
import { type AdminUserDetail, adminUserDetailProvider, refreshAdminUser } from './adminUsers.ts'
import styles from './AdminUserScreen.module.css'
import { useUserActions } from './useUserActions.tsx'

/** Everything about one member, and what an administrator may do to him. */
export function AdminUserScreen({ userId }: { userId: string }) {
  const scope = useScope()
  // The title reads the data outside AsyncView, so it needs its own fallback text for as long as
  // no record is there.
  const user = useSource(adminUserDetailProvider(userId))
  return (
    <Page title={user.data?.displayName ?? 'Người dùng'} actions={<AdminRefreshButton onRefresh={() => refreshAdminUser(scope, userId)} />}>
      <AsyncView noRetry value={user} loading={<SkeletonDetailPage />}>{(detail) => <UserDetail user={detail} />}</AsyncView>
    </Page>
  )
}

/**
 * Split from the screen because useUserActions needs a loaded user, and a hook can't be called
 * inside the render function given to AsyncView.
 */
function UserDetail({ user }: { user: AdminUserDetail }) {
  // One set of actions serves both the buttons and the devices card, so releasing a device and the
  // other actions share one busy state. Calling the hook again for the card would separate them.
  const actions = useUserActions(user)
  return (
    <Content>
      <UserHeader user={user} />
      {user.deviceCheck !== undefined && <p className={styles.notice}>{deviceNotice(user, user.deviceCheck)}</p>}
      <AdminSectionTitle>Thao tác</AdminSectionTitle>
      <UserActionButtons user={user} actions={actions} />
      <AdminSectionTitle>Hồ sơ</AdminSectionTitle>
      <ProfileCard user={user} />
      <AdminSectionTitle>Thiết bị</AdminSectionTitle>
      <DevicesCard user={user} busy={actions.isBusy} onRelease={actions.confirmReleaseDevice} />
      <AppsOfUser apps={user.apps} />
      <PenaltiesOfUser penalties={user.penalties} />
      <LedgerOfUser entries={user.ledger} />
      <ActionsOnUser actions={user.adminActions} />
    </Content>
  )
}

/**
 * A ban without an end date is shown as unlimited, so a missing bannedUntil has a meaning here and
 * isn't just a gap in the data. The ban chip hangs on the banned flag alone; an end date without
 * that flag shows nothing.
 */
const UserHeader = ({ user }: { user: AdminUserDetail }) => (
  <div className={styles.header}>
    <Avatar address={user.avatarUrl} name={user.displayName} radius={28} letterSize={22} />
    <div className={styles.texts}>
      <p className="title-medium">{user.displayName}</p>
      {user.email !== undefined && <p className="body-small muted">{user.email}</p>}
      <div className={styles.chips}>
        <InfoChip label={`${user.points} điểm`} />
        <InfoChip label={`${user.playStars} sao`} />
        {user.isAdmin && <InfoChip accent label="admin" />}
        {user.banned && (
          <InfoChip danger label={user.bannedUntil ? `khóa tới ${formatTimeAndDate(user.bannedUntil)}` : 'khóa vô thời hạn'} />
        )}
      </div>
    </div>
  </div>
)

/**
 * Any check other than 'emulator' is worded as a second account on somebody else's device, so a
 * new kind of check needs its own branch here. The defaults keep the word undefined out of the
 * sentence when the device or its owner is unknown.
 */
const deviceNotice = ({ deviceId = '', deviceOwnerName = '?' }: AdminUserDetail, check: string): string => (check === 'emulator'
  ? 'Máy ảo → chỉ xem, không nộp/cài/bỏ phiếu được.'
  : `Tài khoản phụ: thiết bị ${deviceId} thuộc "${deviceOwnerName}" → bị chặn nộp/cài/bỏ phiếu. Nếu đúng là người khác dùng máy này thì giữ nguyên; nếu người này đổi máy → "Gán thiết bị" cho họ.`)
