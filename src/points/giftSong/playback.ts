import song from '../../assets/sounds/gift_song.mp3'
import { signedInUser } from '../../backend/session.ts'
import { observable } from '../../core/observable.ts'

/** Whether the song is heard, wherever its button is. */
export const giftSongPlaybackProvider = observable(false)

let player: HTMLAudioElement | undefined

/** An element of its own and not a sound effect: the phone lets it take the place of other music. */
function createPlayer(): HTMLAudioElement {
  const created = new Audio(song)
  created.onplaying = () => giftSongPlaybackProvider.set(true)
  created.onpause = () => giftSongPlaybackProvider.set(false)
  return created
}

/** From the start. Rejects when the phone or the browser doesn't let it sound. */
export async function startGiftSong(): Promise<void> {
  player ??= createPlayer()
  player.currentTime = 0
  try {
    await player.play()
  } catch (error) {
    // One that couldn't load the song wouldn't try again.
    player = undefined
    throw error
  }
}

export const stopGiftSong = (): void => player?.pause()
signedInUser.subscribe(stopGiftSong)
