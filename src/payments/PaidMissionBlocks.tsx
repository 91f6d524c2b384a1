/*
 * Provides the pieces of the mission screens that deal with real money. One tells a tester about
 * escrow, stake and own payouts; one explains why joining is blocked; one leads an owner to the
 * form for paid missions. The first two read the same mission settings through a shared hook that
 * has defaults to offer while nothing is loaded, so their texts can be shown at once and change
 * when the settings arrive. The texts come from plain functions that take the translator and
 * return what to show, which keeps the choice of case apart from the layout.
 */
import { useAtomValue } from 'jotai'
import type { ReactNode } from 'react'
import {
  MdChevronRight, MdGppMaybe, MdInfoOutline, MdOutlineDiamond, MdPayments, MdSupportAgent, MdVerifiedUser, MdWorkspacePremium,
} from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { formatVndDigits } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import type { Mission } from '../missions/mission.ts'
import { JoinRequirementsCard } from '../missions/PaidMissionViews.tsx'
import type { VndMissionInfo } from '../missions/vndMission.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { gemGlyph } from '../ui/controls/GlyphText.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { InlineInfoButton } from '../ui/controls/InlineInfoButton.tsx'
import { TokenIconLine } from '../ui/controls/NoteLine.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import styles from './PaidMissionBlocks.module.css'
import { isPayoutAlert, PayoutAccountButton, payoutStatusLabel } from './PayoutViews.tsx'
import { showVndHowItWorks } from './VndHowItWorksDialog.tsx'
import { vndBugReportLink } from './vndLinks.ts'
import { parseVndMissionSettings, vndEnabledProvider, vndMissionSettingsProvider } from './vndSources.ts'
import { isPayoutClosed } from './vndSummary.ts'

/** Until the settings are there, what they usually are. */
const useVndMissionSettings = () => useSource(vndMissionSettingsProvider).data ?? parseVndMissionSettings()

/** What a tester should know about the money of a mission: who guards it, what is at stake, and the own payouts. */
export function PaidMissionSection({ mission, vnd }: { mission: Mission; vnd: VndMissionInfo }) {
  const t = useText()
  const dialogs = useDialogs()
  // The names are shortened to those that the dialog expects, so the dialog and the payout list
  // below quote the same numbers.
  const { accountStableDays: stableDays, ownerPayDays: payDays, confirmDays } = useVndMissionSettings()
  // A member sees what became of the own stake, while a visitor sees what joining would cost. Only
  // the member's variant can be undefined, in which case the line is left out.
  const stake = mission.isMember ? memberStake(t, vnd) : visitorStake(t, vnd)
  return (
    <Card className={styles.stack}>
      <div className={styles.head}>
        <h2 className="title-medium">{t('Nhiệm vụ trả tiền 💵', 'Paid mission 💵')}</h2>
        <IconButton
          icon={<MdInfoOutline />} label={t('Tiền VND hoạt động ra sao', 'How VND payments work')}
          onClick={() => void showVndHowItWorks(dialogs, { stableDays, payDays, confirmDays })}
        />
      </div>
      <TokenIconLine
        icon={vnd.escrowFull ? <MdVerifiedUser /> : <MdGppMaybe />} color={vnd.escrowFull ? 'var(--success)' : 'var(--error)'}
        text={vnd.escrowFull
          ? t('Chủ app đã chốt đủ — chủ app không trả thì admin dùng tiền chốt trả bạn.', 'The owner paid full escrow — if they do not pay you, the admin pays you from it.')
          : t('Chủ app chưa chốt đủ — chủ app không trả thì bạn tự chịu rủi ro.', 'The owner has not paid full escrow — if they do not pay, you bear the risk.')}
      />
      {!mission.isMember && <JoinRequirementsCard req={vnd.req} />}
      {stake && <TokenIconLine icon={stake.icon} color={stake.color ?? 'var(--on-surface-variant)'} text={stake.text} />}
      {vnd.myPayouts.length > 0 && <MyPayouts mission={mission} vnd={vnd} payDays={payDays} />}
    </Card>
  )
}

/**
 * One line about a stake. The colour is set only once the stake is settled, green for refunded and
 * red for lost; otherwise the section uses its neutral colour.
 */
interface Stake {
  icon: ReactNode
  text: string
  color?: string
}

/**
 * With a gemDeposit of 2 the line names 2 gems and gold isn't looked at. With gemDeposit 0 and
 * goldDeposit 1 it names one gold bar, and with both at 0 it says that there is no stake. Unlike
 * the member's line, there is always a result.
 */
function visitorStake(t: Translate, { gemDeposit, goldDeposit }: VndMissionInfo): Stake {
  const icon = <MdWorkspacePremium />
  if (gemDeposit >= 1) return { icon, text: t(`Tester tham gia: cọc ${gemDeposit} ${gemGlyph}`, `Testers joining: stake ${gemDeposit} ${gemGlyph}`) }
  return { icon, text: goldDeposit >= 1 ? t('Tester tham gia: cọc 1 [gold]', 'Testers joining: stake 1 [gold]') : t('Tester tham gia: không cọc.', 'Testers joining: no stake.') }
}

/** Gems come before gold: a mission has only one of them. */
function memberStake(t: Translate, { myGemResult, myGemHeld, myGoldResult, myGoldHeld }: VndMissionInfo): Stake | undefined {
  // For each kind of stake the result is tested before the amount held. A settled stake is
  // therefore reported as refunded or lost even if the held amount is still above zero.
  const [gem, badge] = [<MdOutlineDiamond key="gem" />, <MdWorkspacePremium key="badge" />]
  const [back, lost] = ['var(--success)', 'var(--error)']
  if (myGemResult === 'refunded') return { icon: gem, color: back, text: t('Đã hoàn ngọc cọc.', 'Your staked gems were refunded.') }
  if (myGemResult === 'lost') {
    return { icon: gem, color: lost, text: t('Mất ngọc cọc (không thành công hoặc đứt chuỗi).', 'Staked gems lost (unsuccessful or streak broken).') }
  }
  // Still at stake, so no colour: with no result and myGemHeld at 3, the line says that 3 gems are
  // staked. Gold is looked at only if this test fails as well.
  if (myGemHeld >= 1) return { icon: gem, text: t(`Đang cọc ${myGemHeld} ${gemGlyph}`, `${myGemHeld} ${gemGlyph} staked`) }
  if (myGoldResult === 'refunded') return { icon: badge, color: back, text: t('Đã hoàn thỏi vàng cọc.', 'Your staked gold bar was refunded.') }
  if (myGoldResult === 'lost') {
    return { icon: badge, color: lost, text: t('Mất thỏi vàng cọc (không thành công hoặc đứt chuỗi).', 'Staked gold bar lost (unsuccessful or streak broken).') }
  }
  // Neither a result nor anything held, in gems or in gold: the member has no stake to talk about.
  if (myGoldHeld < 1) return undefined
  return {
    icon: badge,
    text: t(
      'Đang cọc 1 thỏi vàng — hoàn ngay khi bài của bạn được chấp nhận đủ lượt.',
      '1 gold bar staked — refunded as soon as all your submissions are accepted.',
    ),
  }
}

/**
 * The section renders this only when there is at least one payout. That matters for the admin
 * button, since the "every payout is closed" test is also true of an empty list. In the status
 * colours an alert comes before closed, so a status that is both is shown in red.
 */
function MyPayouts({ mission: { title }, vnd: { myPayouts }, payDays }: { mission: Mission; vnd: VndMissionInfo; payDays: number }) {
  const t = useText()
  const { push } = useNavigation()
  // A single payout without an account is enough to offer the account button. It also brings up
  // the waiting note, which otherwise needs a due payout.
  const needsAccount = myPayouts.some(({ status }) => status === 'waitingAccount')
  // The report opens with the mission's title already in its text, followed by a line break, so
  // that the admin can tell which mission is meant.
  const askAdmin = () => void push(vndBugReportLink(t(`Nhiệm vụ trả tiền "${title}":\n`, `Paid mission "${title}":\n`)))
  return (
    <div className={styles.payouts}>
      <h3 className="title-medium">{t('Khoản tiền của bạn', 'Your payments')}</h3>
      {myPayouts.map(({ amount, status }, place) => (
        // Two payouts may be alike.
        // oxlint-disable-next-line react/no-array-index-key
        <p key={place} className={styles.payout}>
          <span>{formatVndDigits(amount)} đ</span>
          <span style={{ color: isPayoutAlert(status) ? 'var(--error)' : isPayoutClosed({ status }) ? 'var(--success)' : 'var(--on-surface-variant)' }}>
            {payoutStatusLabel(t, status)}
          </span>
        </p>
      ))}
      {(needsAccount || myPayouts.some(({ status }) => status === 'due')) && (
        <p><strong>{t(`Đợi chủ app chuyển khoản trong ${payDays} ngày.`, `Wait for the app owner to transfer within ${payDays} days.`)}</strong></p>
      )}
      <div className={styles.actions}>
        {needsAccount && <PayoutAccountButton exists={false} kind="tonal" />}
        <Button kind="outlined" wide={false} icon={<MdPayments />} onClick={() => void push('/vnd?tab=receive')}>{t('Tiền VND', 'VND payments')}</Button>
        {!myPayouts.every(isPayoutClosed) && (
          <Button kind="outlined" wide={false} icon={<MdSupportAgent />} onClick={askAdmin}>{t('Liên hệ admin', 'Contact admin')}</Button>
        )}
      </div>
    </div>
  )
}

/** Why the viewer can't join, when it has to do with money: in short, and in full behind the ⓘ. */
export function VndJoinBlockNotice({ mission }: { mission: Mission }) {
  // The short text is part of the page, and the long one is built at the same time but shown only
  // in the dialog behind the button.
  const t = useText()
  const dialogs = useDialogs()
  // One number serves both ways to qualify: days that an app has been in testing and days that it
  // has been in production.
  const days = useVndMissionSettings().prodMinDays
  // How many reports earn one gem. It comes with the profile, and 48 stands in while the profile
  // is loading or has no such figure.
  const perGem = useSource(userProfileProvider).data?.gems?.perGem ?? 48
  const { short, long } = joinBlockTexts(t, mission, { days, perGem })
  return (
    <p className="danger">
      {short}{' '}
      <InlineInfoButton label={t('Vì sao?', 'Why?')} onClick={() => void dialogs.alert({ icon: <MdInfoOutline />, body: long })} />
    </p>
  )
}

/**
 * Turns the reason for the block into two texts. The mission may lack its payment info, so each
 * value used here has a fallback and the notice can still be rendered.
 */
function joinBlockTexts(t: Translate, { joinBlock, vnd }: Mission, { days, perGem }: { days: number; perGem: number }) {
  // Missing requirements count as 0, and so do the viewer's own figures below when "mine" is
  // absent. The text then reads, for example, "you have 0" instead of showing undefined.
  const { minPoints = 0, minHearts = 0, minGold = 0, minStreak = 0, mine } = vnd?.req ?? {}
  // The fallback is 1 and not 0, because the number is used only in the text that asks for gems,
  // where 0 would make no sense.
  const gems = vnd?.gemDeposit ?? 1
  // Names and values are matched by position, here and in the next line, so a change to one array
  // has to be made in the same place in the other. Gold isn't among them and is printed
  // unformatted.
  const [points, hearts, streak] = [minPoints, minHearts, minStreak].map(formatVndDigits)
  const [myPoints, myHearts, myStreak] = [mine?.points ?? 0, mine?.hearts ?? 0, mine?.streak ?? 0].map(formatVndDigits)
  // The long text for the four requirement cases. It explains how the figures are counted, which
  // is the same for each of them; only their short texts name the figure that falls short.
  const required = t(
    'Chủ app đặt điều kiện cho nhiệm vụ này. Số tính như ở bảng xếp hạng: điểm (kỳ "Tất cả"), số trái tim bạn nhận được, số thỏi vàng, streak 🔥 dài nhất. Đủ điều kiện rồi quay lại tham gia nha.',
    'The app owner set requirements for this mission. Numbers are counted as on the leaderboard: points ("All time"), hearts you received, gold bars, longest 🔥 streak. Come back and join once you qualify.',
  )
  switch (joinBlock) {
    case 'vnd_no_app': return {
      short: t(
        `Cần có app đang test ≥ ${days} ngày hoặc app đã production ≥ ${days} ngày`,
        `You need an app in testing for ≥ ${days} days or in production for ≥ ${days} days`,
      ),
      long: t(
        `Nhiệm vụ trả tiền chỉ dành cho người cũng đang làm app: bạn cần 1 app đang test đã chạy tổng cộng ít nhất ${days} ngày, hoặc 1 app đã lên production ít nhất ${days} ngày. Đăng app hoặc chờ đủ ngày rồi quay lại nha.`,
        `Paid missions are only for people who also build apps: you need an app in testing that has run for at least ${days} days in total, or an app in production for at least ${days} days. Publish an app or wait until it qualifies, then come back.`,
      ),
    }
    // This block is about time: meeting today's quota opens paid missions from tomorrow, not at
    // once, and the long text has to say so.
    case 'vnd_quota_yesterday': return {
      short: t('Hôm qua bạn bị trừ điểm vì thiếu quota — hôm nay chưa tham gia được', 'You were penalised for missing quota yesterday — you cannot join today'),
      long: t(
        'Ngày chốt gần nhất bạn chưa làm đủ quota nên bị trừ điểm. Hôm nay làm đủ quota thì từ ngày mai tham gia nhiệm vụ trả tiền được.',
        "You did not meet your quota on the last settled day and were penalised. Meet today's quota and you can join paid missions from tomorrow.",
      ),
    }
    // Both numbers appear in the long text: with gems at 2 and perGem at 48, it asks for a stake
    // of 2 gems and says that 48 reports earn one.
    case 'vnd_no_gem': return {
      short: t(`Cần ${gems} ngọc để cọc`, `You need ${gems} gems to stake`),
      long: t(
        `Nhiệm vụ này cọc ${gems} ngọc khi tham gia (chủ app chọn). Mỗi ${perGem} báo cáo test cho app người khác = 1 ngọc. Ngọc được hoàn ngay khi bài của bạn được chấp nhận đủ lượt.`,
        `This mission stakes ${gems} gems when you join (set by the app owner). Every ${perGem} test reports for other people's apps = 1 gem. The gems are refunded as soon as all your submissions are accepted.`,
      ),
    }
    case 'vnd_req_points': return {
      short: t(`Cần ≥ ${points} điểm xếp hạng (bạn có ${myPoints})`, `Needs ≥ ${points} ranking points (you have ${myPoints})`), long: required,
    }
    case 'vnd_req_hearts': return {
      short: t(`Cần ≥ ${hearts} trái tim (bạn có ${myHearts})`, `Needs ≥ ${hearts} hearts (you have ${myHearts})`), long: required,
    }
    case 'vnd_req_gold': return {
      short: t(`Cần ≥ ${minGold} thỏi vàng (bạn có ${mine?.gold ?? 0})`, `Needs ≥ ${minGold} gold bars (you have ${mine?.gold ?? 0})`), long: required,
    }
    case 'vnd_req_streak': return {
      short: t(`Cần streak ≥ ${streak} ngày (bạn có ${myStreak})`, `Needs a streak of ≥ ${streak} days (you have ${myStreak})`), long: required,
    }
    // Covers the missing gold stake and also any reason without a case of its own, including none
    // at all. A new reason needs its own case, or viewers will be told that they lack a gold bar.
    default: return {
      short: t('Cần 1 thỏi vàng để cọc', 'You need 1 gold bar to stake'),
      long: t(
        'Tham gia nhiệm vụ trả tiền phải cọc 1 thỏi vàng. Test liên tục dài ngày để có thỏi vàng. Thỏi được hoàn ngay khi bài của bạn được chấp nhận đủ lượt.',
        'Joining a paid mission stakes 1 gold bar. Test many days in a row to earn gold bars. The bar is refunded as soon as all your submissions are accepted.',
      ),
    }
  }
}

/** Leads from the form of a points mission to that of a paid one, which takes its place. */
export function CreatePaidMissionEntry({ appId }: { appId: string }) {
  const t = useText()
  // Replacing instead of pushing means that going back from the paid form doesn't return to the
  // points form.
  const { replace } = useNavigation()
  // The atom is read in each render, and this early return comes after the last hook. A hook added
  // below it would run only while payments are enabled and break React's order of hooks.
  if (!useAtomValue(vndEnabledProvider)) return null
  return (
    <button type="button" className={`pressable ${styles.entry}`} onClick={() => replace(pathTo('/apps/:id/missions/new-vnd', { id: appId }))}>
      <MdPayments />
      <span className={styles.texts}>
        <strong>{t('Nhiệm vụ trả tiền 💵', 'Paid mission 💵')}</strong>
        <span className={styles.subtitle}>
          {t('Trả thưởng cho tester bằng tiền VND · admin duyệt rồi mới mở', 'Reward testers in VND · opens after admin approval')}
        </span>
      </span>
      <MdChevronRight />
    </button>
  )
}
