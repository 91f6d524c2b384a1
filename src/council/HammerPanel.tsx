import { clsx } from 'clsx'
import { type CSSProperties, useState, useSyncExternalStore } from 'react'
import { MdGavel, MdLock, MdVerified } from 'react-icons/md'
import { observable } from '../core/observable.ts'
import { useText } from '../ui/strings.ts'
import styles from './HammerPanel.module.css'
import { type HammerSpec, hammers, JudgeHammer } from './JudgeHammer.tsx'
import { TintedPill, VouchSectionHeader } from './VouchParts.tsx'
import { needAfterHammer, type VouchRules } from './vouch.ts'
import { AmbientBob } from './VouchMotion.tsx'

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
  const t = useText()
  const percent = rules.judgePercent
  // Of the hammer that was touched last.
  const [held] = useState(() => observable<{ spec: HammerSpec; level: number }>({ spec: hammers.red, level: 0 }))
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
      <VouchSectionHeader icon={<MdGavel />} title={t('Búa phán xử', "Judge's hammers")} trailing={<TintedPill colour="#ffd27a">Top {rules.judgeTop}</TintedPill>} />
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
  held: { get: () => { spec: HammerSpec; level: number }; subscribe: (listener: () => void) => () => void }
  enabled: boolean
  text: string
}

/** Who may strike; while a hammer is held, how full it is. */
function HammerStatus({ held, enabled, text }: HammerStatusProps) {
  const { spec, level } = useSyncExternalStore(held.subscribe, held.get)
  return (
    <div className={styles.status}>
      <p className={clsx(styles.text, !enabled && styles.locked, level > 0 && styles.hidden)}>
        {enabled ? <MdVerified color="#ffd27a" /> : <MdLock />}<span>{text}</span>
      </p>
      {level > 0 && <ChannellingBar spec={spec} level={level} />}
    </div>
  )
}

function ChannellingBar({ spec, level }: { spec: HammerSpec; level: number }) {
  const t = useText()
  const share = Math.min(1, Math.max(0, level))
  return (
    <div className={styles.channel} style={{ '--colour': spec.colour, '--level': share } as CSSProperties}>
      <b>{t('Vận lực', 'Channelling')}</b>
      <span className={styles.track}><span className={clsx(styles.fill, share === 1 && styles.full)} /></span>
      <span className={styles.percent}>{Math.floor(level * 100)}%</span>
    </div>
  )
}
