import { atom } from 'jotai'
import { scopeAtom } from '../backend/scope.ts'
import { appSettingsProvider } from '../backend/settings.ts'
import { logFailure } from '../core/backendErrors.ts'
import { startSound } from '../platform/audio.ts'
import { isPhoneSoundOn } from '../platform/device.ts'

const files = import.meta.glob<string>('../assets/sounds/*.mp3', { eager: true, query: '?url', import: 'default' })

/** The short sounds of rewards. They may overlap; none of the calls fails. */
export interface SoundEffectsPlayer {
  /** Done when the sound has started or was left out. */
  playSoundEffect(asset: string): Promise<void>
  playPointsDropSound(): Promise<void>
  playReportCoinSound(): Promise<void>
  /** One of the seven gem sounds by chance. */
  playGemSound(): Promise<void>
}

/** No effect is this long: a sound that never reports its end is stopped. */
const longestEffect = 15_000

export const soundEffectsProvider = atom((get): SoundEffectsPlayer => {
  const scope = get(scopeAtom)

  async function playSoundEffect(asset: string): Promise<void> {
    const volume = scope.get(appSettingsProvider).notificationVolume
    if (volume <= 0 || !(await isPhoneSoundOn())) return
    try {
      await playToTheEnd(files[`../assets/${asset}`] ?? asset, volume / 100)
    } catch (error) {
      logFailure(asset, error)
    }
  }

  return {
    playSoundEffect,
    playPointsDropSound: () => playSoundEffect('sounds/points_drop.mp3'),
    playReportCoinSound: () => playSoundEffect('sounds/report_coin.mp3'),
    playGemSound: () => playSoundEffect(`sounds/gem_${Math.floor(Math.random() * 7) + 1}.mp3`),
  }
})

async function playToTheEnd(address: string, volume: number): Promise<void> {
  let stop = () => {}
  const guard = setTimeout(() => stop(), longestEffect)
  try {
    stop = await startSound(address, volume, () => clearTimeout(guard))
  } catch (error) {
    clearTimeout(guard)
    throw error
  }
}
