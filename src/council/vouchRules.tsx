/*
 * Shows the vouching rules in an alert, with the percentage and the number of top judges taken
 * from the rules it is given, so the text follows the values in force.
 */
import { MdInfoOutline } from 'react-icons/md'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import { LightMarkup } from '../ui/LightMarkup.tsx'
import type { Translate } from '../ui/strings.ts'
import type { VouchRules } from './vouch.ts'

/**
 * `t` picks between two lists of lines here, not two strings. The chosen one is joined with line
 * breaks, which `pre-line` keeps visible; without that style the rules would run together.
 */
export const showVouchRulesDialog = (t: Translate, { alert }: Dialogs, { goldPercent, judgeTop }: VouchRules): Promise<void> => alert({
  icon: <MdInfoOutline />,
  title: t('Luật bảo lãnh', 'Vouching rules'),
  body: (
    <p style={{ whiteSpace: 'pre-line' }}>
      <LightMarkup text={t(vietnameseRules(goldPercent, judgeTop), englishRules(goldPercent, judgeTop)).join('\n')} />
    </p>
  ),
})

/**
 * `goldPercent` is what remains, not what is taken off: at 30, a need of 100 drops to 30.
 */
const vietnameseRules = (goldPercent: number, judgeTop: number) => [
  '• Mỗi vụ chuộc: giảm **1** cảnh báo của người bị cảnh báo.',
  '• Góp điểm: Nhiều người có thể cùng góp nhiều lần.',
  `• Góp 1 [gold]: giảm số điểm còn thiếu đi còn ${goldPercent}%.`,
  `• Top ${judgeTop} **Người Phán Xử** (bảng xếp hạng Hội đồng): có quyền giảm hoặc tăng số điểm cần bảo lãnh.`,
  '• Cảnh báo có thể tự hết hạn trước khi chuộc xong.',
]

/**
 * Keep it line for line with the Vietnamese list.
 */
const englishRules = (goldPercent: number, judgeTop: number) => [
  '• Each request redeems: lowers the strike count of the person asking by **1**.',
  '• Chip in points: many people can chip in, many times.',
  `• Give 1 [gold]: the remaining points drop to ${goldPercent}%.`,
  `• Top ${judgeTop} **Judges** (Judgement council leaderboard): may lower or raise the points needed to vouch.`,
  '• The strike may expire on its own before it is redeemed.',
]
