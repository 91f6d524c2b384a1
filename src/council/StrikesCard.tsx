/*
 * Lists a member's strikes with their cause, date and days left, and offers a button that leads to
 * a vouch request. The card hides itself when there are no strikes and changes to its warning
 * style shortly before the limit. A row opens its council case when the strike has one. The vouch
 * button works from the list of strikes alone, so the lock screen can use it without the card.
 */
import { clsx } from 'clsx'
import { MdChevronRight, MdVolunteerActivism, MdWarningAmber } from 'react-icons/md'
import type { StrikeCase, UserProfile } from '../backend/userProfile.ts'
import { formatDayMonth } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { plural } from '../ui/strings/english.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { StrikeExplainerButton } from './StrikeExplainer.tsx'
import styles from './StrikesCard.module.css'

/** The member's strikes, and the way to have one cleared. */
export function StrikesCard({ profile: { strikes, strikeLimit } }: { profile: UserProfile }) {
  const t = useText()
  if (strikes.length === 0) return null
  // True from one strike below the limit: with a limit of 3 it turns on at the second strike and
  // stays on at three or more. With a limit of 1, a single strike is enough.
  const isWarning = strikes.length >= strikeLimit - 1
  // The row key joins the case id and the time of the strike, because caseId may be undefined; two
  // strikes without a case still get different keys as long as their times differ.
  return (
    <Card className={clsx(styles.card, isWarning && styles.warning)}>
      <div className={styles.head}>
        <MdWarningAmber />
        <h2 className="title-medium">{t(`${strikes.length}/${strikeLimit} cảnh báo`, `${strikes.length}/${strikeLimit} strikes`)}</h2>
        <StrikeExplainerButton strikeLimit={strikeLimit} />
      </div>
      <p>
        {t(
          `Đủ ${strikeLimit} cảnh báo là bị khóa — nhờ người bảo lãnh để gỡ bớt nha.`,
          `Reach ${strikeLimit} strikes and your account gets locked — ask someone to vouch for you to clear one.`,
        )}
      </p>
      <ul>{strikes.map((strike) => <StrikeRow key={`${strike.caseId} ${strike.struckAt.getTime()}`} strike={strike} />)}</ul>
      <div className={styles.actions}><VouchButton strikes={strikes} kind="text" /></div>
    </Card>
  )
}

/** To the request that is open already, or to where one is made. */
export function VouchButton({ strikes, kind }: { strikes: readonly StrikeCase[]; kind: 'filled' | 'text' }) {
  const t = useText()
  const { push } = useNavigation()
  // The first strike with a bailCaseId decides where the button leads, and later ones are not
  // looked at. With an empty list, or no such strike, id is undefined and the button starts a new
  // request at /bail.
  const id = strikes.find(({ bailCaseId }) => bailCaseId !== undefined)?.bailCaseId
  return (
    <Button kind={kind} icon={<MdVolunteerActivism />} onClick={() => void push(id === undefined ? '/bail' : pathTo('/bail/:id', { id }))}>
      {id === undefined ? t('Nhờ bảo lãnh', 'Ask for a vouch') : t('Xem vụ bảo lãnh', 'View my vouch request')}
    </Button>
  )
}

function StrikeRow({ strike }: { strike: StrikeCase }) {
  const t = useText()
  const { push } = useNavigation()
  const { caseId, bailNeed } = strike
  // Counted from the phone's clock at render time, so the number changes when the row renders
  // again and not by itself.
  const days = daysLeft(strike.expiresAt)
  // bailNeed is compared with undefined and not tested for truth, so a need of 0 still shows as "0
  // points to go".
  const text = (
    <span className={styles.text}>
      {causeText(t, strike)}
      <span className="body-small">
        {t(` · mất sau ${days} ngày`, ` · expires in ${days} ${plural(days, 'day', 'days')}`)}
        {bailNeed !== undefined && t(` · đang chuộc: còn thiếu ${bailNeed} điểm`, ` · being redeemed: ${bailNeed} points to go`)}
      </span>
    </span>
  )
  // A strike without a case id has no page to open, so it becomes a plain span instead of a
  // button. Both forms share the text and the row style, and the button adds the chevron.
  return (
    <li>
      {caseId === undefined
        ? <span className={styles.row}>{text}</span>
        : (
          <button type="button" className={`pressable ${styles.row}`} onClick={() => void push(pathTo('/council/:id', { id: caseId }))}>
            {text}<MdChevronRight size={20} />
          </button>
        )}
    </li>
  )
}

/**
 * The "?" stands in for an undefined app name. A strike for a wrong rejection says so; otherwise,
 * also when isOwnerStrike is undefined, the text gives just the app and the date.
 */
function causeText(t: Translate, { appName = '?', struckAt, isOwnerStrike }: StrikeCase): string {
  const date = formatDayMonth(struckAt)
  return isOwnerStrike
    ? t(`${appName} · bạn từ chối sai · ngày ${date}`, `${appName} · you rejected wrongly · on ${date}`)
    : t(`${appName} · ngày ${date}`, `${appName} · on ${date}`)
}

/**
 * One hour in milliseconds. daysLeft drops the part of an hour before it rounds up to days, so 24
 * h 30 min counts as 24 hours and gives 1 day, while 25 hours gives 2. Less than an hour gives 0,
 * and a time already past is held at 0 instead of going negative.
 */
const hour = 3_600_000
/** Whole hours first, and then days begun. */
const daysLeft = (time: Date): number => Math.max(0, Math.ceil(Math.trunc((time.getTime() - Date.now()) / hour) / 24))
