/*
 * Gathers the notices about the member's standing in a fixed order, from the rules reminder to the
 * last quota penalty. The reminder, the account lock and the penalty are tested here, while the
 * strike and device cards get the profile without a condition.
 */
import { MdChevronRight, MdMenuBook, MdWarningAmber } from 'react-icons/md'
import { AccountLockCard, DeviceStatusCard } from '../../accounts/StatusCards.tsx'
import { type MissedQuotaPenalty, onboardingStepPoints, type UserProfile } from '../../backend/userProfile.ts'
import { formatDayMonth } from '../../core/formats.ts'
import { StrikeLockBanner } from '../../council/StrikeLockBanner.tsx'
import { StrikesCard } from '../../council/StrikesCard.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { WarningCard } from '../../ui/controls/WarningCard.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'

/** What restricts the member, cost points or still waits to be done. */
export const ProfileStatusCards = ({ profile }: { profile: UserProfile }) => (
  <>
    {!profile.rulesAcceptedAt && <RulesReminderCard points={onboardingStepPoints.rules} />}
    {profile.banned && <AccountLockCard profile={profile} />}
    <StrikeLockBanner profile={profile} />
    <StrikesCard profile={profile} />
    <DeviceStatusCard profile={profile} />
    {profile.lastPenalty && profile.lastPenalty.pointsCut > 0 && <QuotaPenaltyCard penalty={profile.lastPenalty} />}
  </>
)

/**
 * Shown until the profile carries an acceptance of the rules. The card only leads to the rules
 * page; accepting happens elsewhere, and the reminder goes once the profile says so.
 */
function RulesReminderCard({ points }: { points: number }) {
  const t = useText()
  const { push } = useNavigation()
  return (
    <Card flush>
      <ListTile
        icon={<MdMenuBook className="accent" />}
        title={<span className="title-medium">{t('Đọc & đồng ý luật chơi', 'Read & accept the rules')}</span>}
        subtitle={t(`Đồng ý luật chơi để nhận +${points} điểm`, `Accept the rules to get +${points} points`)}
        trailing={<MdChevronRight />}
        onClick={() => void push('/rules')}
      />
    </Card>
  )
}

/**
 * The caller passes only penalties that cut more than zero points, so the text can put a minus
 * sign before the number.
 */
function QuotaPenaltyCard({ penalty: { day, missing, percent, pointsCut } }: { penalty: MissedQuotaPenalty }) {
  const t = useText()
  // Without a day the date is left out of the sentence: 2 missing apps, 5 points and 10 percent
  // read "2 apps short → −5 points (penalty rate 10%)".
  const date = day && formatDayMonth(day)
  return (
    <WarningCard icon={<MdWarningAmber />}>
      {t(
        `Thiếu ${missing} app${date ? ` ngày ${date}` : ''} → −${pointsCut} điểm (mức phạt ${percent}%). Test đủ quota mỗi ngày để không bị trừ.`,
        `${missing} apps short${date ? ` on ${date}` : ''} → −${pointsCut} points (penalty rate ${percent}%). Meet the daily quota to avoid penalties.`,
      )}
    </WarningCard>
  )
}
