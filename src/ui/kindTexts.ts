/*
 * Holds Vietnamese and English labels for mission filters and tabs, as pairs to spread into a
 * translation call. Vietnamese comes first. Record demands an entry for each kind, so a new kind
 * without texts fails type checking.
 */
import type { MissionOpenFilter, MissionTab } from '../core/kinds.ts'

/** Names of choices, as in `t(...missionTabTexts[tab])`. */
type Texts = readonly [vi: string, en: string]

export const missionOpenFilterTexts: Record<MissionOpenFilter, Texts> = {
  all: ['Hiện tất cả nhiệm vụ đặc biệt', 'Show all special missions'],
  unjoined: ['Hiện nhiệm vụ chưa tham gia + bài cần nộp lại', 'Show missions not joined yet + ones to resubmit'],
  none: ['Chỉ hiện 1 nhiệm vụ ưu tiên nhất', 'Show only the top-priority mission'],
}

export const missionTabTexts: Record<MissionTab, Texts> = {
  created: ['Tôi tạo', 'Created'],
  doing: ['Đang làm', 'Doing'],
  open: ['Đang mở', 'Open'],
  done: ['Đã xong', 'Done'],
  admin: ['Tất cả', 'All'],
}
