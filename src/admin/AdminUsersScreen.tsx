/*
 * Lists members for an administrator, narrowed by a search text and a filter chip. UserSearch
 * writes both into one shared atom, while AdminUsersScreen reads the rows from a separate source,
 * so the two components don't pass anything to each other. The text reaches the atom after a pause
 * in typing, a chip at once. Each row becomes a tile with a summary and warning flags, and a click
 * on it opens that member's own page.
 */
import { clsx } from 'clsx'
import { useAtom } from 'jotai'
import { useEffect, useState } from 'react'
import { MdChevronRight } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { formatTimeAgoVi } from '../core/formats.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Chip } from '../ui/controls/Chip.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { Avatar } from '../ui/controls/ProfileAvatar.tsx'
import { SearchField } from '../ui/controls/SearchField.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { AdminEmptyText, AdminRefreshButton, RowsCard } from './adminParts.tsx'
import { adminUserPath } from './adminTexts.ts'
import { adminUserQueryProvider, type AdminUserRow, adminUsersProvider, mostUsers, refreshAdminUsers, userFilters } from './adminUsers.ts'
import styles from './AdminUsersScreen.module.css'

/**
 * In milliseconds, counted from the last change of the text.
 */
const typingPause = 400

/** All members, to be found by name, e-mail or phone. */
export function AdminUsersScreen() {
  const scope = useScope()
  // When the list is as long as mostUsers, a line under it says that it was cut. A result of
  // exactly that length shows the line too, since the length alone can't tell a full list from a
  // cut one.
  const users = useSource(adminUsersProvider)
  return (
    <Page title="Admin: người dùng" actions={<AdminRefreshButton onRefresh={() => refreshAdminUsers(scope)} />} header={<UserSearch />}>
      <AsyncView
        noRetry value={users} loading={<SkeletonList count={8} leadingSize={40} />}
        empty={<AdminEmptyText>Không có người dùng nào khớp.</AdminEmptyText>}
      >
        {(rows) => (
          <Content>
            <RowsCard rows={rows} keyOf={({ id }) => id}>{(user) => <AdminUserTile user={user} />}</RowsCard>
            {rows.length >= mostUsers && (
              <p className={clsx('body-small muted', styles.cap)}>Chỉ hiện 100 kết quả đầu — hãy tìm cụ thể hơn.</p>
            )}
          </Content>
        )}
      </AsyncView>
    </Page>
  )
}

function UserSearch() {
  const [{ query, filter }, setSearch] = useAtom(adminUserQueryProvider)
  // The field has its own text so that each key shows at once while the shared query lags behind.
  // It starts from the atom, so a query that is still set there reappears when the screen is
  // opened again.
  const [text, setText] = useState(query)
  // Each change of the text drops the timer before it and starts a new one. With "a" typed at 0 ms
  // and "n" at 150 ms, the first timer is cleared and the query becomes "an" at 550 ms.
  useEffect(() => {
    // Handing back the same object when the text is already the query leaves the atom unchanged,
    // as on the first run after mounting. The updater form takes the newest search, so a chip
    // chosen during the pause isn't overwritten by an older filter.
    const timer = setTimeout(() => setSearch((search) => (search.query === text ? search : { ...search, query: text })), typingPause)
    // This runs on unmounting as well, so text typed less than a pause before leaving isn't
    // applied.
    return () => clearTimeout(timer)
  }, [text, setSearch])
  return (
    <>
      <div className={styles.search}><SearchField hint="Tên, email hoặc device_id" value={text} onChange={setText} /></div>
      <div className={styles.filters}>
        {userFilters.map(({ key, label }) => (
          <Chip key={key} label={label} selected={key === filter} onClick={() => setSearch((search) => ({ ...search, filter: key }))} />
        ))}
      </div>
    </>
  )
}

/**
 * The flags line is left out when there are no flags, and a missing e-mail gets a placeholder
 * because the other figures follow it on the same line.
 */
function AdminUserTile({ user }: { user: AdminUserRow }) {
  const { push } = useNavigation()
  const { id, displayName, email, avatarUrl, points, reportsTotal, appsCount, lastSeenAt } = user
  const flags = flagsOf(user)
  return (
    <ListTile
      icon={<Avatar address={avatarUrl} name={displayName} radius={20} />}
      title={<span className={styles.title}><span className="ellipsis">{displayName}</span><span className="accent">{points} đ</span></span>}
      subtitle={(
        <>
          <span className="body-small">
            {email ?? '(không email)'} · {reportsTotal} báo cáo · {appsCount} app · hoạt động {formatTimeAgoVi(lastSeenAt)}
          </span>
          {flags.length > 0 && (
            <span className={styles.flags}>
              {flags.map(({ text, tone }) => <span key={text} className={clsx(styles.flag, styles[tone])}>{text}</span>)}
            </span>
          )}
        </>
      )}
      trailing={<MdChevronRight />} onClick={() => void push(adminUserPath(id))}
    />
  )
}

/**
 * The tone doubles as a class name in the style sheet, so a new tone needs a class there. The text
 * serves as the React key, so two flags of one user must not share it.
 */
interface UserFlag {
  text: string
  tone: 'accent' | 'danger' | 'phone' | 'quiet'
}

/** What needs attention, in a fixed order. */
function flagsOf({ isAdmin, banned, isEmulator, ownsDevice, deviceAccounts, rulesAccepted }: AdminUserRow): UserFlag[] {
  // ownsDevice is compared with true and false by name, because a user for whom it is neither gets
  // no device flag at all. An owner with deviceAccounts of 2 shows "+2 cùng máy"; with 0 the flag
  // is dropped.
  const flags: readonly (UserFlag | false)[] = [
    isAdmin && { text: 'admin', tone: 'accent' },
    banned && { text: 'khóa', tone: 'danger' },
    isEmulator && { text: 'máy ảo', tone: 'phone' },
    ownsDevice === false && { text: 'tài khoản phụ', tone: 'danger' },
    ownsDevice === true && deviceAccounts > 0 && { text: `+${deviceAccounts} cùng máy`, tone: 'phone' },
    !rulesAccepted && { text: 'chưa onboarding', tone: 'quiet' },
  ]
  // Conditions that didn't hold left false in their place; taking those out keeps the order of the
  // rest.
  return flags.filter((flag) => flag !== false)
}
