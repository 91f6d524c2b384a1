/*
 * Shows the two hammers with which a judge lowers or raises the points still needed, and below
 * them a line on who may strike and how full the held hammer is. Each hammer reports its level
 * into one shared observable, which the status line subscribes to. The status line writes those
 * changes straight into the DOM, so holding a hammer doesn't render the panel again. Strikes,
 * refusals and early releases go up to the parent, which also supplies the status text.
 */
import { clsx } from 'clsx'
import { useEffect, useRef, useState } from 'react'
import { MdGavel, MdLock, MdVerified } from 'react-icons/md'
import { observable } from '../core/observable.ts'
import { useText } from '../ui/strings.ts'
import styles from './HammerPanel.module.css'
import { type HammerSpec, hammers, JudgeHammer } from './JudgeHammer.tsx'
import { TintedPill, VouchSectionHeader } from './VouchParts.tsx'
import { needAfterHammer, type VouchRules } from './vouch.ts'
import { AmbientBob } from './VouchMotion.tsx'

/** The hammer that was touched last, and how full it is. */
interface Held {
  spec: HammerSpec
  /**
   * From 0 to 1, as the hammer reports it.
   */
  level: number
}

interface HammerPanelProps {
  need: number
  rules: VouchRules
  /** The user is one of the judges who may strike. */
  enabled: boolean
  busy: boolean
  statusText: string
  /** `up`: the red one, which raises the need. */
  onStrike: (up: boolean) => void
  onRefused: () => void
  onEarlyRelease: () => void
  onImpact: () => void
}

/** The best judges may move the price of a strike, once for each request. */
export function HammerPanel({ need, rules, enabled, busy, statusText, onStrike, ...on }: HammerPanelProps) {
  // `on` holds the three callbacks that pass through to both hammers unchanged; `onStrike` is kept
  // apart because it needs the direction added.
  const t = useText()
  const percent = rules.judgePercent
  // Made once by the initialiser and kept for the life of the panel. There is no setter on purpose
  // of rendering: a new level is put into the observable, not into React's state. Red at level 0
  // is merely the start value.
  const [held] = useState(() => observable<Held>({ spec: hammers.red, level: 0 }))
  // A function that returns elements, not a component: a component defined here would be a new
  // type on each render, and React would remount the hammers and lose a charge in progress.
  const hammer = (spec: HammerSpec, phase: number, label: string) => (
    <AmbientBob phase={phase} amplitude={4}>
      <JudgeHammer
        spec={spec} label={label} enabled={enabled} busy={busy} onStrike={() => onStrike(spec.up)} {...on}
        onProgress={(level) => held.set({ spec, level })}
      >
        <p className={styles.caption}>
          <b style={{ color: `rgb(${spec.colour})` }}>{spec.up ? '+' : '−'}{percent}%</b>
          <span>{need} → {needAfterHammer(need, rules, spec.up)}</span>
        </p>
      </JudgeHammer>
    </AmbientBob>
  )
  return (
    <section className={styles.panel}>
      <VouchSectionHeader icon={<MdGavel />} title={t('Búa phán xử', "Judge's hammers")} trailing={<TintedPill colour="255 210 122">Top {rules.judgeTop}</TintedPill>} />
      <div className={styles.hammers}>
        {hammer(hammers.blue, 5, t(
          `Búa xanh: giảm ${percent}% số điểm còn thiếu`, `Blue hammer: lower the remaining points by ${percent}%`,
        ))}
        {hammer(hammers.red, 3.6, t(
          `Búa đỏ: tăng ${percent}% số điểm còn thiếu`, `Red hammer: raise the remaining points by ${percent}%`,
        ))}
      </div>
      <HammerStatus held={held} enabled={enabled} text={statusText} />
    </section>
  )
}

interface HammerStatusProps {
  /**
   * Only reading and listening are asked for, so the status line can't change the level.
   */
  held: { get: () => Held; subscribe: (listener: (held: Held) => void) => () => void }
  enabled: boolean
  text: string
}

/** Who may strike; while a hammer is held, how full it is. That changes with every frame, so it isn't rendered anew. */
function HammerStatus({ held, enabled, text }: HammerStatusProps) {
  const t = useText()
  const status = useRef<HTMLDivElement>(null)
  const fill = useRef<HTMLSpanElement>(null)
  const percent = useRef<HTMLSpanElement>(null)
  // The returned unsubscribe function serves as the effect's cleanup.
  useEffect(() => held.subscribe(({ spec, level }) => {
    if (!status.current || !fill.current || !percent.current) return
    // With every frame only what has to.
    const { dataset, style } = status.current
    // The exact comparisons work because the hammer clamps its level, so both 0 and 1 are really
    // reached.
    const state = level === 0 ? 'none' : level === 1 ? 'full' : 'some'
    if (dataset.level !== state) dataset.level = state
    // Changes only when the other hammer is taken up, so the property is compared before it is
    // written.
    if (style.getPropertyValue('--colour') !== spec.colour) style.setProperty('--colour', spec.colour)
    fill.current.style.setProperty('--level', String(level))
    // Rounded down, so that 0.999 still reads 99% and 100% appears only when the hammer is full.
    percent.current.textContent = `${Math.floor(level * 100)}%`
  }), [held])
  return (
    <div ref={status} className={styles.status} data-level="none">
      <p className={clsx(styles.text, !enabled && styles.locked)}>
        {enabled ? <MdVerified color="#ffd27a" /> : <MdLock />}<span>{text}</span>
      </p>
      <div className={styles.channel}>
        <b>{t('Vận lực', 'Channelling')}</b>
        <span className={styles.track}><span ref={fill} className={styles.fill} /></span>
        <span ref={percent} className={styles.percent} />
      </div>
    </div>
  )
}
