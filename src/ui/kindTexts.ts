import type { IconCropReason } from '../core/failures.ts'
import type { MissionOpenFilter, MissionTab, SubmitStage, TesterSort } from '../core/kinds.ts'
import { textIn, type AppStrings } from './strings.ts'

/** Names of choices, as in `t(...testerSortTexts[sort])`. */
type Texts = readonly [vi: string, en: string]

export const testerSortTexts: Record<TesterSort, Texts> = {
  recent: ['Hoạt động gần nhất', 'Recent activity'],
  reports: ['Nhiều báo cáo nhất', 'Most reports'],
  streak: ['Chuỗi ngày dài nhất', 'Longest streak'],
  pending: ['Còn chờ duyệt trước', 'Pending review first'],
  name: ['Tên A→Z', 'Name A→Z'],
}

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

export const iconCropTexts: Record<IconCropReason, Texts> = {
  unreadable: ['Không đọc được ảnh', 'Could not read the image'],
  notPortrait: [
    'Ảnh không phải màn hình dọc — hãy chụp Play Store khi đang mở app',
    'Not a portrait screenshot — capture the Play Store while the app page is open',
  ],
  notFound: [
    'Không tìm thấy icon trong ảnh. Chụp lại khi Play Store đã hiện đủ tên + icon app.',
    'No icon found in the screenshot. Retake it once the Play Store shows the app name and icon.',
  ],
  monochrome: [
    'Icon trong ảnh chưa tải xong (chỉ 1 màu). Chờ Play hiện icon rồi chụp lại.',
    'The icon hadn’t loaded yet (single color). Wait for Play to show it, then retake.',
  ],
}

/** What sending a report is doing; images count from 1. */
export function submitStageText(strings: AppStrings, stage: SubmitStage, image: number, images: number): string {
  switch (stage) {
    case 'preparing':
      return textIn(strings, `Đang nén ảnh ${image}/${images}…`, `Compressing image ${image}/${images}…`)
    case 'uploading':
      return textIn(strings, `Đang tải ảnh ${image}/${images} lên…`, `Uploading image ${image}/${images}…`)
    case 'submitting':
      return textIn(strings, 'Đang gửi báo cáo…', 'Submitting report…')
  }
}
