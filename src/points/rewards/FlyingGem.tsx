import { useEffect, useState } from 'react'
import gem from '../../assets/images/gem.png'
import { useScope } from '../../backend/scope.ts'
import { observable } from '../../core/observable.ts'
import { easeIn } from '../../ui/effects/curves.ts'
import { playProgress, type Progress } from '../../ui/effects/progress.ts'
import { type Look, ProgressStyle } from '../../ui/effects/ProgressStyle.tsx'
import { soundEffectsProvider } from '../../ui/sounds.ts'
import styles from './FlyingGem.module.css'

const flightLength = 1300
const spacing = 350

/** From above the screen down over its middle, turning to and fro, so many pixels beside the middle. */
const fallBeside = (offset: number): Look => (share) => {
  const fallen = easeIn(share)
  return {
    transform: `translate(${offset}px, calc(-64px + ${fallen} * (60vh + 32px))) rotate(${0.18 * Math.sin(3 * Math.PI * share)}rad)`,
    opacity: String(fallen < 0.5 ? 1 : (1 - fallen) / 0.5),
  }
}
const looks = [0, -36, 36].map(fallBeside)

/** One of up to three gems that fall one after the other. */
export function FlyingGem({ place }: { place: number }) {
  const { get } = useScope()
  const [flight, setFlight] = useState<Progress>()
  useEffect(() => {
    const leaving = new AbortController()
    const timer = setTimeout(() => {
      void get(soundEffectsProvider).playGemSound()
      const started = observable(0)
      setFlight(started)
      void playProgress(started, flightLength, leaving.signal).then(() => setFlight(undefined))
    }, place * spacing)
    return () => {
      clearTimeout(timer)
      leaving.abort()
    }
  }, [get, place])
  const look = looks[place]
  return flight && look && (
    <ProgressStyle progress={flight} look={look} className={styles.gem}>
      <img src={gem} alt="" width={64} height={64} />
    </ProgressStyle>
  )
}
