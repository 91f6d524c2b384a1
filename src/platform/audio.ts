let output: AudioContext | undefined
let soundCount = 0

/** Browsers keep a page silent until the user touches it, and some let only that touch itself end the silence. */
function wakeOutput(): Promise<void> {
  output ??= new AudioContext()
  return output.resume()
}

function wakeByTouch(): void {
  void wakeOutput().then(restOutput)
}

/** An output that runs keeps the phone's loudspeaker at work. */
function restOutput(): void {
  if (soundCount === 0) void output?.suspend()
}

if (typeof AudioContext !== 'undefined') addEventListener('click', wakeByTouch, { once: true, capture: true })

const patience = 500

/** A sound that can't be heard yet is left out: it would come with the next touch, long after its reason. */
async function openOutput(): Promise<AudioContext> {
  await Promise.race([wakeOutput(), new Promise((resolve) => { setTimeout(resolve, patience) })])
  if (output?.state !== 'running') throw new Error('The page is silent until it is touched')
  return output
}

/**
 * Starts a short sound and gives what stops it. Sounds play over each other and over the music of
 * other apps: an audio element would ask the phone to silence those.
 */
export async function startSound(address: string, volume: number, onEnd: () => void): Promise<() => void> {
  soundCount += 1
  const finish = () => {
    soundCount -= 1
    restOutput()
  }
  try {
    const [context, sound] = await Promise.all([openOutput(), download(address)])
    const player = context.createBufferSource()
    player.buffer = await context.decodeAudioData(sound)
    const gain = context.createGain()
    gain.gain.value = volume
    player.connect(gain).connect(context.destination)
    player.onended = () => {
      gain.disconnect()
      finish()
      onEnd()
    }
    player.start()
    return () => player.stop()
  } catch (error) {
    finish()
    throw error
  }
}

let lastNotification: Promise<() => void> | undefined

/** One at a time: a new one cuts the last. */
export async function startNotificationSound(address: string, volume: number): Promise<void> {
  lastNotification?.then((stop) => stop(), () => undefined)
  lastNotification = startSound(address, volume, () => undefined)
  await lastNotification
}

async function download(address: string): Promise<ArrayBuffer> {
  const response = await fetch(address)
  if (!response.ok) throw new Error(`The sound is missing (${response.status})`)
  return response.arrayBuffer()
}
