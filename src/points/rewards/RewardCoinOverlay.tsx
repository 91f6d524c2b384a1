/*
 * Joins the published points events to a coin queue and draws the coins above the page content. An
 * event passes the setting check into `coins.drop`; the queue calls back for the sound as a coin
 * starts, and its changing list re-renders the chips.
 */
import { type ReactNode, useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react'
import { useScope } from '../../backend/scope.ts'
import { RewardAmountChip } from '../../ui/controls/RewardAmountChip.tsx'
import { ScreenLayer } from '../../ui/controls/ScreenLayer.tsx'
import { soundEffectsProvider } from '../../ui/sounds.ts'
import { createCoinFall } from './coinFall.ts'
import { pointsDropProvider } from './pointsDrop.ts'
import { useDropAnimation } from './useDropAnimation.ts'

/** Lets the points that a member earns fall over every page. */
export function RewardCoinOverlay({ children }: { children: ReactNode }) {
  const { get } = useScope()
  const isWanted = useDropAnimation()
  // The lazy initial state keeps one queue across renders, so its spacing and limit hold.
  const [coins] = useState(() => createCoinFall(({ forTestReport }) => {
    const sounds = get(soundEffectsProvider)
    void (forTestReport ? sounds.playReportCoinSound() : sounds.playPointsDropSound())
  }))
  const falling = useSyncExternalStore(coins.falling.subscribe, coins.falling.get)
  // The subscription is made once, yet this reads the current `isWanted`; switching it off leaves
  // coins already queued alone.
  const drop = useEffectEvent((event: ReturnType<typeof pointsDropProvider.get>) => {
    if (event && isWanted) coins.drop(event)
  })
  useEffect(() => pointsDropProvider.subscribe((event) => drop(event)), [])
  useEffect(() => coins.stop, [coins])
  return (
    <>
      {children}
      {falling.length > 0 && (
        <ScreenLayer>
          {falling.map(({ key, points, fall, x }) => <RewardAmountChip key={key} amount={points} fall={fall} x={x * document.body.clientWidth} />)}
        </ScreenLayer>
      )}
    </>
  )
}
