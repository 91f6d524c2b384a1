/*
 * Draws the card with the day's test progress. Until the quota is met it counts finished tests
 * against it; afterwards, if the gem balance has a usable price, it counts reports towards the
 * next gem. perGem carries this choice for both the number and the bar: undefined stands for the
 * quota, a value for the gems. The sentence below is picked by quotaLine from the same state.
 */
import { MdCalendarToday, MdInfoOutline } from 'react-icons/md'
import { areGemsOff, type GemBalance } from '../../core/balances.ts'
import { GiftSongButton } from '../../points/giftSong/GiftSongButton.tsx'
import { quotaMet } from '../../quota/quota.ts'
import { useQuotaExplanation } from '../../quota/QuotaNotices.tsx'
import type { AppListing } from '../../records/appListing.ts'
import type { DailyQuotaStatus } from '../../records/dailyQuotaStatus.ts'
import { Card } from '../../ui/controls/Card.tsx'
import { FoldedText } from '../../ui/controls/FoldedText.tsx'
import { GemGlyphText, gemGlyph } from '../../ui/controls/GlyphText.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { LinearProgress } from '../../ui/controls/Progress.tsx'
import { Tooltip } from '../../ui/controls/Tooltip.tsx'
import { AnimatedProgressBar } from '../../ui/effects/AnimatedProgressBar.tsx'
import { type Translate, useText } from '../../ui/strings.ts'
import styles from './GroupQuotaCard.module.css'

interface GroupQuotaCardProps {
  status: DailyQuotaStatus | undefined
  /** Of others, in the user's testing group. */
  groupApps: readonly AppListing[]
  gems: GemBalance | undefined
}

/** How far the user is with the day's tests, and after them on the way to the next gem. */
export function GroupQuotaCard({ status, groupApps, gems }: GroupQuotaCardProps) {
  const t = useText()
  const showQuotaExplanation = useQuotaExplanation()
  // Without a status the card reads as a day with nothing done, 0 / 1.
  const { done, quota, mode } = status ?? { done: 0, quota: 1, mode: 'pool' }
  const isMet = quotaMet({ done, quota, mode })
  // A missing balance or a price below 1 keeps the quota in view, and so the remainder below is
  // never taken by 0.
  const perGem = isMet && gems && gems.perGem >= 1 ? gems.perGem : undefined
  // The reports since the last full gem. With 10 per gem, 23 reports give 3, shown as 3 / 10, and
  // 20 give 0, the start of a new round. A negative count is raised to 0 first, since % would keep
  // its sign.
  const towardsGem = perGem === undefined ? 0 : Math.max(0, gems?.reports ?? 0) % perGem
  const title = mode === 'group' ? t('Hôm nay · nhóm', 'Today · group') : t('Hôm nay', 'Today')
  // The button with the explanation needs a loaded status whose gate is on, and goes as soon as
  // the quota is met.
  const isWaiting = status?.gate === true && !isMet
  // A quota of 0 gets an empty bar, as 0 / 0 would hand NaN to the progress.
  return (
    <Card className={styles.card}>
      <div className={styles.header}>
        <MdCalendarToday />
        <span className="title-medium">{title}</span>
        {isWaiting && (
          <IconButton
            icon={<MdInfoOutline />} label={t('Vì sao phải đủ quota?', 'Why do I need to meet the quota?')}
            className={styles.why} onClick={() => showQuotaExplanation({ required: quota, done })}
          />
        )}
        <GiftSongButton />
        <b className={styles.count} data-gems={perGem !== undefined}>
          {perGem === undefined ? `${done} / ${quota}` : `${towardsGem} / ${perGem}`}
        </b>
      </div>
      {perGem === undefined
        ? <LinearProgress label={title} value={quota === 0 ? 0 : done / quota} />
        : <GemProgress reports={towardsGem} perGem={perGem} />}
      <FoldedText className={styles.line}>
        <GemGlyphText text={quotaLine({ isMet, mode, quota, gems, installed: groupApps.filter((app) => app.installedByMe).length }, t)} />
      </FoldedText>
    </Card>
  )
}

/**
 * reports is a remainder and stays below perGem, so there is always something left and the bar
 * never looks full: 3 of 10 leaves 7 and fills 0.3.
 */
function GemProgress({ reports, perGem }: { reports: number; perGem: number }) {
  const t = useText()
  const left = perGem - reports
  const text = t(`Còn ${left} báo cáo nữa để có thêm 1 viên ngọc`, `${left} more reports to earn 1 more gem`)
  return <Tooltip onTap text={text} className={styles.gems}><AnimatedProgressBar label={text} value={reports / perGem} /></Tooltip>
}

interface QuotaLineInput {
  isMet: boolean
  mode: string
  quota: number
  /**
   * How many of the group's apps the user has installed. Only the last sentence, for an open group
   * quota, tells it.
   */
  installed: number
  gems: GemBalance | undefined
}

/**
 * The order of the checks matters: a met quota wins over the mode, and switched-off gems have to
 * be caught before the sentence that promises more of them.
 */
function quotaLine({ isMet, mode, quota, installed, gems }: QuotaLineInput, t: Translate): string {
  if (isMet && areGemsOff(gems)) {
    return t(
      'Quá đã!!! Hãy tiếp tục test thêm, để đưa app của bạn lên đầu danh sách.',
      'Awesome!!! Keep testing to push your app to the top of the list.',
    )
  }
  // Both languages end in a space, so the glyph can be put behind either; GemGlyphText receives
  // the joined text in the card.
  if (isMet) {
    return t(
      'Quá đã!!! Hãy tiếp tục test thêm, để đưa app của bạn lên đầu danh sách và kiếm thêm ',
      'Awesome!!! Keep testing to push your app to the top of the list and earn more ',
    ) + gemGlyph
  }
  // Takes 'pool' and every other mode that isn't 'group', so the two sentences below are about
  // groups only.
  if (mode !== 'group') {
    return t(
      'Test app mỗi ngày → thử chức năng có tâm 15 giây để Google ghi nhận → chụp hình để báo chủ app 🎉',
      'Test an app every day → use a real feature for 15 seconds so Google notices → take a screenshot to show the app owner 🎉',
    )
  }
  // Must come before the last sentence, which would otherwise ask for reports for 0 apps.
  if (quota === 0) {
    return t(
      'Nhóm chưa tính quota hôm nay (đang trong 24h cài app / chờ ngày bắt đầu). Hãy cài đủ app của các thành viên.',
      'No group quota today yet (within the 24h install window / waiting for the start date). Install all members’ apps.',
    )
  }
  return t(
    `Nộp báo cáo cho ${quota} app trong nhóm mỗi ngày để không bị trừ điểm. Đã cài ${installed} app.`,
    `Submit reports for ${quota} group apps every day to avoid penalties. ${installed} installed.`,
  )
}
