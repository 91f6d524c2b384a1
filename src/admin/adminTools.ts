/*
 * Lists the admin console's menu entries in two groups and gathers the counts that stand beside
 * them. useToolCounts reads several sources and folds them into one object, from which an entry's
 * countOf picks its number and countLabel builds the words for it. The type of that object is
 * taken from the hook's return value, so the compiler ties the entries to the fields the hook
 * offers. An entry whose count may be out of date after a visit can name a refresh in onReturn.
 */
import type { IconType } from 'react-icons'
import {
  MdAddPhotoAlternate, MdBugReport, MdDeleteSweep, MdGavel, MdHistory, MdMarkEmailRead, MdPeople, MdReportProblem, MdTune,
  MdVerified, MdWhatshot,
} from 'react-icons/md'
import type { Scope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { intOf } from '../core/json.ts'
import type { PagePath } from '../core/paths.ts'
import { adminBugReportsProvider } from '../notifications/feedback/bugReportCalls.ts'
import { countDeletableCleanupApps } from '../records/cleanup.ts'
import { cleanupListProvider } from '../records/todayBundle.ts'
import { adminStatsProvider } from './adminSources.ts'
import { orUnreadable } from './adminTexts.ts'
import { glowPendingCountProvider } from './glowWeek.ts'

/** How much waits behind each entry; none as long as nobody knows. */
type ToolCounts = ReturnType<typeof useToolCounts>

export interface AdminTool {
  icon: IconType
  title: string
  subtitle?: string
  path: PagePath
  /**
   * Picks the entry's number out of the shared counts. Undefined means that the number isn't
   * known, which differs from a known 0.
   */
  countOf?: (counts: ToolCounts) => number | undefined
  /** What the count counts. */
  countLabel?: (counts: ToolCounts) => string
  /** Once its page has closed. */
  onReturn?: (scope: Scope) => void
}

/**
 * Must be called as a hook: every useSource runs unconditionally and in the same order, also the
 * two inside the returned object, so none may move behind a condition. Until a source has data its
 * fields are undefined, except deleteDays, which falls back to 14 so that a label can be built at
 * any time.
 */
export function useToolCounts() {
  const stats = useSource(adminStatsProvider).data
  const profile = useSource(userProfileProvider).data
  const cleanup = useSource(cleanupListProvider).data
  // Each figure is read in its own orUnreadable, so a failure on dupe_devices leaves only that
  // count undefined while council_open can still show. Without stats nothing is read at all.
  const figure = (key: string) => stats && orUnreadable(() => intOf(stats, key), undefined)
  return {
    sharedPhones: figure('dupe_devices'),
    unverified: figure('users_unverified'),
    openCases: figure('council_open'),
    hiddenApps: profile?.adminHiddenApps,
    groupProofs: profile?.adminPendingProofs,
    certificates: profile?.adminPendingCompletion,
    deletableApps: cleanup && countDeletableCleanupApps(cleanup),
    deleteDays: cleanup?.deleteDays ?? 14,
    bugReports: useSource(adminBugReportsProvider('open')).data?.length,
    glowingNames: useSource(glowPendingCountProvider).data,
  }
}

export const reviewTools: readonly AdminTool[] = [
  {
    icon: MdPeople, title: 'Người dùng', subtitle: 'Tìm, khóa/mở, chỉnh điểm, thiết bị, vai trò', path: '/admin/users',
    countOf: ({ sharedPhones }) => sharedPhones, countLabel: () => 'trùng máy',
  },
  {
    icon: MdReportProblem, title: 'Báo "không tải được" / app bị ẩn', subtitle: 'Xem lý do, xóa báo, mở lại app', path: '/admin/blocks',
    countOf: ({ hiddenApps }) => hiddenApps,
  },
  {
    icon: MdDeleteSweep, title: 'App cần xóa', subtitle: 'App dừng vì chủ app không hoạt động · xóa khỏi hệ thống (chỉ admin bấm)',
    path: '/cleanup', countOf: ({ deletableApps }) => deletableApps, countLabel: ({ deleteDays }) => `dừng ≥ ${deleteDays} ngày`,
  },
  {
    icon: MdAddPhotoAlternate, title: 'Duyệt ảnh Google Group của app (+15)', path: '/admin/app-proofs', countOf: ({ groupProofs }) => groupProofs,
  },
  {
    icon: MdVerified, title: 'Duyệt chứng nhận hoàn thành (+10)', path: '/admin/completion-proofs', countOf: ({ certificates }) => certificates,
  },
  {
    icon: MdMarkEmailRead, title: 'Đối chiếu Google Group (+25)', subtitle: 'Tự động mỗi 5 phút · xem trạng thái, dán CSV chỉ khi cron lỗi',
    path: '/admin/group-check', countOf: ({ unverified }) => unverified, onReturn: (scope) => void scope.refresh(adminStatsProvider),
  },
  {
    icon: MdGavel, title: 'Hội đồng Người Phán Xử', subtitle: 'Công tắc "Tất cả" trong màn hội đồng để đóng case', path: '/council',
    countOf: ({ openCases }) => openCases,
  },
  {
    icon: MdBugReport, title: 'Báo lỗi từ người chơi', subtitle: 'Nút con bọ đỏ: chữ, ảnh, ghi âm', path: '/admin/bug-reports',
    countOf: ({ bugReports }) => bugReports, countLabel: () => 'chưa xử lý',
  },
  {
    icon: MdWhatshot, title: 'Tên phát sáng tuần', subtitle: 'Duyệt Top 10 tuần trước · loại thì người dưới dồn lên', path: '/admin/glow',
    countOf: ({ glowingNames }) => glowingNames, countLabel: () => 'chờ duyệt',
    // Fetches the count anew once the page closes, as the number read before may be out of date by
    // then.
    onReturn: (scope) => void scope.refresh(glowPendingCountProvider),
  },
]

export const ruleTools: readonly AdminTool[] = [
  {
    icon: MdTune, title: 'Cấu hình (app_settings)', subtitle: 'Quota, nhóm, hội đồng, chống gian lận, ngưỡng ẩn', path: '/admin/settings',
  },
  { icon: MdHistory, title: 'Nhật ký thao tác admin', path: '/admin/audit' },
]
