/*
 * Lists the server jobs that can be started by hand and shortens their answers for a toast. Each
 * entry pairs its texts and icon with a run function. Most call one procedure directly, while the
 * audit goes through describeLedgerAudit and already answers with a sentence.
 */
import type { IconType } from 'react-icons'
import { MdFactCheck, MdGroupAdd, MdLeaderboard, MdNightlight, MdUpdate } from 'react-icons/md'
import { callProcedure } from '../backend/client.ts'
import { describeLedgerAudit } from './adminCalls.ts'
import { jsonAsText } from './adminTexts.ts'

/** What the server does by itself at its time, started by hand. */
export interface AdminJob {
  key: string
  icon: IconType
  title: string
  subtitle?: string
  /** Begins the toast with the result. */
  label: string
  /**
   * Has the administrator confirm first; after a cancel the procedure is not called. Of the jobs
   * below, the daily settlement alone sets it.
   */
  asksFirst?: boolean
  run: () => Promise<unknown>
}

export const adminJobs: readonly AdminJob[] = [
  {
    key: 'daily', icon: MdNightlight, label: 'Chốt ngày', asksFirst: true, title: 'Chốt ngày hôm qua',
    subtitle: 'daily_settlement: quota, phạt, chuỗi ngày, hoàn thành nhóm (cron 00:05 VN)',
    // With null no day is named, which leaves it to the server to pick the one to close.
    run: () => callProcedure('admin_run_daily_settlement', { p_day: null }),
  },
  {
    key: 'tick', icon: MdUpdate, label: 'group_tick', title: 'group_tick ngay',
    subtitle: 'Kích hoạt nhóm hết hạn cài, đóng biểu quyết/case quá giờ, mở khóa, xếp hạng (cron 10 phút)',
    run: () => callProcedure('admin_group_tick'),
  },
  {
    key: 'form', icon: MdGroupAdd, label: 'Ghép nhóm', title: 'Ghép nhóm từ hàng đợi', subtitle: 'try_form_group (đủ group_size mới tạo)',
    run: () => callProcedure('admin_form_group'),
  },
  {
    key: 'lb', icon: MdLeaderboard, label: 'Xếp hạng', title: 'Tính lại bảng xếp hạng', run: () => callProcedure('admin_refresh_leaderboards'),
  },
  {
    key: 'audit', icon: MdFactCheck, label: 'Sổ điểm', title: 'Kiểm tra sổ điểm',
    subtitle: 'So profiles.points với tổng point_ledger từng người (phải khớp 100%)', run: describeLedgerAudit,
  },
]

/** What a job answered, in at most 160 characters. */
export function jobResultText(answer: unknown): string {
  // No answer at all reads "Xong"; 0, false and '' are answers and go through jsonAsText.
  const text = (answer ?? null) === null ? 'Xong' : jsonAsText(answer)
  // Splits by code points, so that the cut cannot tear an emoji's surrogate pair apart. Of 161
  // characters 160 remain, followed by the ellipsis.
  const characters = Array.from(text)
  return characters.length > 160 ? `${characters.slice(0, 160).join('')}…` : text
}
