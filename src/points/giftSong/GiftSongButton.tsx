import { clsx } from 'clsx'
import { useRef, useState, useSyncExternalStore } from 'react'
import { useSource } from '../../backend/source.ts'
import { userProfileProvider } from '../../backend/userProfile.ts'
import { tooltipProps } from '../../ui/controls/tooltip.ts'
import { GiftSongFace } from '../../ui/effects/GiftSongFace.tsx'
import { TagShapeBorder } from '../../ui/effects/TagShapeBorder.tsx'
import { useText } from '../../ui/strings.ts'
import { giftSongFee, giftSongStatusProvider } from './giftSong.ts'
import styles from './GiftSongButton.module.css'
import { GiftSongNotes, type PlayedSong } from './GiftSongNotes.tsx'
import { giftSongPlaybackProvider, stopGiftSong } from './playback.ts'
import { usePlayGiftSong } from './usePlayGiftSong.ts'

/** Plays the song that a member gave to everybody. The first time is free. */
export function GiftSongButton() {
  const t = useText()
  const button = useRef<HTMLButtonElement>(null)
  const status = useSource(giftSongStatusProvider).data
  const balance = useSource(userProfileProvider).data?.points
  const isPlaying = useSyncExternalStore(giftSongPlaybackProvider.subscribe, giftSongPlaybackProvider.get)
  const [played, setPlayed] = useState<PlayedSong>()
  const { playGiftSong, isBusy } = usePlayGiftSong((song) => {
    const face = button.current?.firstElementChild
    if (face) setPlayed({ ...song, place: face.getBoundingClientRect() })
  })
  if (!status?.on) return null

  const fee = giftSongFee(status, balance)
  const label = isPlaying
    ? t('Dừng', 'Stop')
    : fee < 1 ? t('Nghe món quà', 'Play the gift song') : t(`Nghe lại: ${fee} điểm`, `Replay: ${fee} points`)
  return (
    <span className={styles.song}>
      <button
        ref={button} type="button" aria-label={label} aria-busy={isBusy || undefined}
        className={clsx('pressable', styles.button)} {...tooltipProps(label)}
        onClick={isPlaying ? stopGiftSong : () => void playGiftSong(status, fee)}
      >
        <GiftSongFace isPlaying={isPlaying} />
      </button>
      {!isPlaying && fee > 0 && <TagShapeBorder>{fee}{t(' điểm', ' pts')}</TagShapeBorder>}
      {played && <GiftSongNotes key={played.playNumber} song={played} />}
    </span>
  )
}
