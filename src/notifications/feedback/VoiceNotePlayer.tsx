/*
 * Shows a voice note as a play button, a bar and a time readout, and fetches its audio only at the
 * first tap. That tap builds an audio element, whose media events then copy its state into React
 * state, so the view follows the element and doesn't keep time itself. The element is kept for
 * later taps once it has begun to play, and leaving the view pauses it.
 */
import { useEffect, useRef, useState } from 'react'
import { MdPause, MdPlayArrow } from 'react-icons/md'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { LinearProgress, ProgressRing } from '../../ui/controls/Progress.tsx'
import { useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'
import { bugReportFileUrl } from './bugReportCalls.ts'
import styles from './VoiceNotePlayer.module.css'

/** "62:05" */
export const formatPlaybackTime = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`

/** Plays the voice note of a report. `seconds` is its length as the report tells it, until the file itself does. */
export function VoiceNotePlayer({ path, seconds }: { path: string; seconds: number }) {
  const t = useText()
  const { run, isBusy } = useBusyAction()
  // Shown until the first media event replaces it, so the reported length stands there before
  // anything is loaded.
  const [playback, setPlayback] = useState({ isPlaying: false, position: 0, length: seconds })
  const audio = useRef<HTMLAudioElement>(undefined)
  const isMounted = useIsMounted()
  // The ref is read at the moment of leaving, not when the effect is set up, so it finds a player
  // that was stored long after the first drawing.
  useEffect(() => () => audio.current?.pause(), [])

  /** The address is asked for once; a failure leaves the next tap to try again. */
  async function loadAudio(): Promise<HTMLAudioElement> {
    if (audio.current) return audio.current
    const player = new Audio(await bugReportFileUrl(path))
    // A media element's duration is NaN before its metadata arrives and may be Infinity for a
    // stream; `seconds` stands in for both. At the end the position goes back to 0, ready to be
    // played again.
    const follow = () => setPlayback({
      isPlaying: !player.paused && !player.ended, position: player.ended ? 0 : player.currentTime,
      length: Number.isFinite(player.duration) ? player.duration : seconds,
    })
    for (const event of ['play', 'pause', 'timeupdate', 'durationchange', 'ended']) player.addEventListener(event, follow)
    return player
  }
  const toggleVoiceNotePlayback = () => {
    // No state is set here: the element's own "pause" event turns the button back.
    if (playback.isPlaying) return audio.current?.pause()
    void run(async () => {
      const player = await loadAudio()
      // Fetching the address may outlast the view, and nobody would be left to stop the sound.
      if (!isMounted()) return
      await player.play()
      // Kept only after play() has succeeded. When it rejects, the ref stays empty and the next
      // tap asks for a new address.
      audio.current = player
      // Who left while it began hears nothing of it.
      if (!isMounted()) player.pause()
    })
  }
  // 30 of 120 seconds fill a quarter of the bar. A length near 0 shows an empty bar instead of
  // dividing by it, and a position beyond the length stops at 1.
  const { isPlaying, position, length } = playback
  return (
    <div className={styles.player}>
      <IconButton
        icon={isBusy() ? <ProgressRing size={20} stroke={2} /> : isPlaying ? <MdPause /> : <MdPlayArrow />} disabled={isBusy()}
        label={isPlaying ? t('Tạm dừng', 'Pause') : t('Phát', 'Play')} onClick={toggleVoiceNotePlayback}
      />
      <LinearProgress value={length < 0.001 ? 0 : Math.min(1, position / length)} label={t('Ghi âm', 'Voice note')} />
      <span className={styles.time}>{formatPlaybackTime(position)} / {formatPlaybackTime(length)}</span>
    </div>
  )
}
