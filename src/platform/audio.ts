let output: AudioContext | undefined

/**
 * Starts a short sound and gives what stops it. Sounds play over each other and over the music of
 * other apps: an audio element would ask the phone to silence those.
 */
export async function startSound(address: string, volume: number, onEnd: () => void): Promise<() => void> {
  output ??= new AudioContext()
  // Without a tap the browser may keep the output waiting; the sound then starts with the next one.
  void output.resume()
  const response = await fetch(address)
  if (!response.ok) throw new Error(`The sound is missing (${response.status})`)
  const player = output.createBufferSource()
  player.buffer = await output.decodeAudioData(await response.arrayBuffer())
  const gain = output.createGain()
  gain.gain.value = volume
  player.connect(gain).connect(output.destination)
  player.onended = () => {
    gain.disconnect()
    onEnd()
  }
  player.start()
  return () => player.stop()
}
