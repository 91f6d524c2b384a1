/*
 * Draws the top of a request's page: the person, their strikes and lock, the need, a progress bar
 * and the terms. The status decides the colour of the section and whether it shows the number
 * still needed or a closing line. When a refresh brings a new need, CountingNumber runs from the
 * old number to the new one instead of jumping.
 */
import { type CSSProperties, useEffect, useRef, useState } from 'react'
import { MdHistory, MdLock, MdVerified, MdWarningAmber } from 'react-icons/md'
import { formatCompactCount, formatTimeDayMonth } from '../core/formats.ts'
import { observable } from '../core/observable.ts'
import { useReducedMotion } from '../ui/activity.ts'
import { Avatar } from '../ui/controls/ProfileAvatar.tsx'
import { easeOutCubic } from '../ui/effects/curves.ts'
import type { Colour } from '../ui/effects/light.ts'
import { playProgress } from '../ui/effects/progress.ts'
import { plural } from '../ui/strings/english.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { TintedPill } from './VouchParts.tsx'
import { type VouchCase, vouchProgress } from './vouch.ts'
import { AmbientBob } from './VouchMotion.tsx'
import styles from './VouchRedemptionHeader.module.css'

/**
 * A status that is missing here has no colour, and the section then falls back to white at a
 * strength of 0.54.
 */
const statusColours: Readonly<Record<string, Colour>> = { done: '91 214 138', open: '255 90 90' }

/** Who asks, and how much is still missing. */
export function VouchRedemptionHeader({ request }: { request: VouchCase }) {
  const t = useText()
  const { displayName, avatarUrl, status, strikes, strikeLimit, lockedUntil, startNeed, need } = request
  // Can be undefined in spite of its type, because the record is keyed by any string; both
  // fallbacks in the style below depend on that.
  const colour = statusColours[status]
  // Without a lock this stays undefined, and the lock's pill is left out.
  const time = lockedUntil && formatTimeDayMonth(lockedUntil)
  const start = formatCompactCount(startNeed)
  return (
    <section className={styles.header} style={{ '--status': colour ?? '255 255 255', '--strength': colour ? 1 : 0.54 } as CSSProperties}>
      <div className={styles.glow} />
      <AmbientBob phase={2.4} amplitude={3} className={styles.ring}><Avatar address={avatarUrl} name={displayName} radius={34} /></AmbientBob>
      <h2 className={styles.name}>{displayName}</h2>
      <div className={styles.pills}>
        <TintedPill colour="255 90 90" icon={<MdWarningAmber />}>
          {t(`${strikes}/${strikeLimit} cảnh báo`, `${strikes}/${strikeLimit} strikes`)}
        </TintedPill>
        {time !== undefined && <TintedPill colour="255 210 122" icon={<MdLock />}>{t(`Khóa tới ${time}`, `Locked until ${time}`)}</TintedPill>}
      </div>
      {status === 'open'
        ? (
          <>
            <p className={styles.label}>{t('Còn thiếu', 'Still needed')}</p>
            <p className={styles.need}><CountingNumber value={need} /> <span>{t('điểm', 'points')}</span></p>
          </>
        )
        : (
          <p className={styles.over}>
            {status === 'done' ? <MdVerified /> : <MdHistory />}
            {status === 'done' ? t('Đã chuộc xong', 'Redeemed') : t('Đã đóng · đã hoàn điểm', 'Closed · refunded')}
          </p>
        )}
      <div className={styles.track}>
        <div className={styles.fill} data-done={status === 'done' || undefined} style={{ width: `${100 * vouchProgress(request)}%` }} />
      </div>
      <p className={styles.sums}>
        <span>{t(`Cần ${start} lúc mở`, `${start} needed at start`)}</span>
        <b>{paidText(t, request)}</b>
      </p>
      {status === 'open' && <p className={styles.terms}>{termsText(t, request)}</p>}
    </section>
  )
}

/**
 * Parts that are zero turn to false and are filtered out before joining, so no lone separator is
 * left. No points and 2 gold bars give "2 gold bars"; with nothing paid the result is an empty
 * string.
 */
function paidText(t: Translate, { pointsPaid, goldPaid }: VouchCase): string {
  const points = formatCompactCount(pointsPaid)
  return [
    pointsPaid > 0 && t(`đã góp ${points} điểm`, `${points} points in`),
    goldPaid > 0 && t(`${goldPaid} thỏi vàng`, `${goldPaid} ${plural(goldPaid, 'gold bar', 'gold bars')}`),
  ].filter((part) => part !== false).join(' · ')
}

/**
 * The sentence about the strike's expiry is added just when a date is known; the one about the
 * points a contributor needs is there in either case.
 */
function termsText(t: Translate, { minGuarantorPoints, strikeExpiresAt }: VouchCase): string {
  const points = formatCompactCount(minGuarantorPoints)
  const time = strikeExpiresAt && formatTimeDayMonth(strikeExpiresAt)
  return t(`Người góp cần có ít nhất ${points} điểm.`, `Contributors need at least ${points} points.`)
    + (time === undefined ? '' : t(` Cảnh báo tự mất lúc ${time}.`, ` The strike expires at ${time}.`))
}

const countLength = 700

/** Counts from what it showed to its new value. */
function CountingNumber({ value }: { value: number }) {
  // Starts out showing the value itself, so the first render does not count up from zero.
  const reducedMotion = useReducedMotion()
  const [shown, setShown] = useState(value)
  // Holds the number now on the screen. If the value changes in the middle of a count, the next
  // one goes on from there. Reading the state instead would make it a dependency, and each step
  // would restart the effect.
  const latest = useRef(value)
  useEffect(() => {
    const from = latest.current
    // Covers the first run and a change of reducedMotion alone once the count is over.
    if (from === value) return
    const leaving = new AbortController()
    const progress = observable(0)
    progress.subscribe((share) => {
      // From 500 to 300, the halfway point has an eased share of 0.875, so 500 − 200 × 0.875 shows
      // 325. Most of the way is covered early and the end is slow.
      latest.current = Math.round(from + (value - from) * easeOutCubic(share))
      setShown(latest.current)
    })
    // With reduced motion the count gets a length of 1 rather than being skipped, so the final
    // number still arrives by the same path.
    void playProgress(progress, reducedMotion ? 1 : countLength, leaving.signal)
    // Ends the running count before the next one starts, and when the header goes away, so that
    // just one of them sets the number.
    return () => leaving.abort()
  }, [value, reducedMotion])
  return <b>{formatCompactCount(shown)}</b>
}
