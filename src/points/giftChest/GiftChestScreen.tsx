import { clsx } from 'clsx'
import { useEffect, useEffectEvent, useState } from 'react'
import { MdCardGiftcard, MdLock } from 'react-icons/md'
import chestClosed from '../../assets/images/chest_closed.webp'
import chestOpened from '../../assets/images/chest_opened.webp'
import { errorMessageFor } from '../../ui/errorMessages.ts'
import { ChestHalo, ChestRays } from '../../ui/effects/ChestLights.tsx'
import { PointsSparkle } from '../../ui/effects/PointsSparkle.tsx'
import { type Progress, useLoopingProgress } from '../../ui/effects/progress.ts'
import { ProgressStyle } from '../../ui/effects/ProgressStyle.tsx'
import { type AppStrings, textIn, useAppStrings, useText } from '../../ui/strings.ts'
import styles from './GiftChestScreen.module.css'
import { closedChest, openedChest, risingPoints } from './motion.ts'
import { type ChestOutcome, useChestOpening } from './useChestOpening.ts'

const fadeLength = 250

interface GiftChestScreenProps {
  chestId: number
  onClose: () => void
}

/** Opens a gift chest and shows what was in it. Nothing else tells of these points. */
export function GiftChestScreen({ chestId, onClose }: GiftChestScreenProps) {
  const t = useText()
  const strings = useAppStrings()
  const [isClosing, setIsClosing] = useState(false)
  const { outcome, isRevealed, shake, reveal } = useChestOpening(chestId, () => setIsClosing(true))
  const close = useEffectEvent(onClose)
  useEffect(() => {
    if (!isClosing) return
    const timer = setTimeout(() => close(), fadeLength)
    return () => clearTimeout(timer)
  }, [isClosing])

  const isOpen = outcome?.status === 'ok' || outcome?.status === 'opened'
  const loop = useLoopingProgress(8000, { smooth: true })
  const size = Math.min(0.62 * document.body.clientWidth, 300)
  return (
    <div className={styles.screen} data-closing={isClosing || undefined}>
      <button type="button" aria-label={t('Đóng', 'Close')} className={styles.touchArea} disabled={!isRevealed} onClick={() => setIsClosing(true)} />
      <div className={styles.chest} style={{ width: size, height: size }}>
        {isOpen && <ChestRays size={size} loop={loop} opening={reveal} />}
        <ProgressStyle progress={isOpen ? reveal : shake} look={isOpen ? openedChest : closedChest} className={styles.picture}>
          <img src={chestClosed} alt="" hidden={isOpen} />
          <img src={chestOpened} alt="" hidden={!isOpen} />
        </ProgressStyle>
        {isOpen && <ChestHalo size={size} loop={loop} opening={reveal} />}
        {outcome?.status === 'ok' && !isRevealed && (
          <ProgressStyle progress={reveal} look={risingPoints} className={styles.rising}>
            <PointsRiseLabel points={outcome.points} loop={loop} />
          </ProgressStyle>
        )}
      </div>
      <ChestStatusPill isHighlighted={isOpen} message={outcome && isRevealed ? messageOf(strings, outcome) : ''} />
      <p className={styles.hint} data-shown={isRevealed && isOpen}>{t('Chạm để đóng', 'Tap to close')}</p>
    </div>
  )
}

const PointsRiseLabel = ({ points, loop }: { points: number; loop: Progress }) => (
  <span className={styles.points} data-text={`+${points}`}>+{points}<PointsSparkle progress={loop} /></span>
)

const ChestStatusPill = ({ message, isHighlighted }: { message: string; isHighlighted: boolean }) => (
  <p role="status" className={clsx(styles.pill, isHighlighted && styles.highlighted)} data-shown={message !== ''}>
    {isHighlighted ? <MdCardGiftcard /> : <MdLock />}{message}
  </p>
)

function messageOf(strings: AppStrings, { status, points, error }: ChestOutcome): string {
  if (error !== undefined) return errorMessageFor(strings, error)
  switch (status) {
    case 'ok': return textIn(strings, `+${points} điểm đã vào tài khoản của bạn!`, `+${points} points added to your account!`)
    case 'opened':
      return textIn(
        strings, `Bạn đã mở rương này rồi (+${points} điểm)`, `You've already opened this chest (+${points} points)`)
    case 'locked': return textIn(strings, 'Không mở được', "Can't open it")
  }
}
