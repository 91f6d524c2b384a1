// A small synthesiser: every sound of the application is made of these few instruments.
export const sampleRate = 44100

export const midi = (note) => 440 * 2 ** ((note - 69) / 12)

const steps = { C: 0, D: 2, E: 4, F: 5, G: 7, A: 9, B: 11 }

/** 'A4', 'Bb5' or 'F#3' as a frequency. */
export function pitch(name) {
  const [, letter, accidental, octave] = /^([A-G])([b#]?)(\d)$/.exec(name) ?? []
  if (letter === undefined) throw new Error(`No note is called ${name}`)
  return midi(12 * (Number(octave) + 1) + steps[letter] + (accidental === '#' ? 1 : accidental === 'b' ? -1 : 0))
}

/** Ratio to the fundamental, strength, and how many seconds it takes to fall to a thousandth. */
const instruments = {
  glass: { attack: 0.002, partials: [[1, 1, 1.5], [2.01, 0.35, 1], [3.02, 0.22, 0.6], [5.4, 0.1, 0.28], [8.9, 0.05, 0.12]] },
  bell: { attack: 0.003, partials: [[1, 1, 1.9], [2, 0.28, 1.2], [3.98, 0.2, 0.5], [9.2, 0.03, 0.08]] },
  kalimba: { attack: 0.003, partials: [[1, 1, 1.1], [2, 0.12, 0.5], [5.8, 0.14, 0.12], [3, 0.08, 0.4]] },
  pluck: {
    attack: 0.002,
    partials: [[1, 1, 1.6], [2, 0.6, 1], [3, 0.42, 0.75], [4, 0.26, 0.5], [5, 0.17, 0.36], [6, 0.1, 0.25], [7, 0.07, 0.2]],
  },
  coin: { attack: 0.001, partials: [[1, 0.8, 0.42], [1.47, 0.7, 0.34], [2.09, 0.55, 0.26], [2.56, 0.35, 0.2], [3.9, 0.2, 0.1]] },
  bass: { attack: 0.012, partials: [[1, 1, 1.6], [2, 0.3, 0.7], [3, 0.1, 0.4]] },
}

/** A stereo track that instruments add their notes to. */
export function track(seconds) {
  const length = Math.ceil(seconds * sampleRate)
  return { left: new Float64Array(length), right: new Float64Array(length) }
}

function add({ left, right }, start, length, gain, pan, sampleAt) {
  const first = Math.round(start * sampleRate)
  const count = Math.min(Math.round(length * sampleRate), left.length - first)
  const leftGain = gain * Math.cos(((pan + 1) * Math.PI) / 4)
  const rightGain = gain * Math.sin(((pan + 1) * Math.PI) / 4)
  for (let i = 0; i < count; i++) {
    const value = sampleAt(i / sampleRate, i)
    left[first + i] += value * leftGain
    right[first + i] += value * rightGain
  }
}

/** Strikes a tuned instrument: each partial is a sine that dies away on its own. */
export function strike(to, name, { at, frequency, gain = 1, pan = 0 }) {
  const { attack, partials } = instruments[name]
  // high notes ring shorter, as they do on real instruments
  const ring = Math.min(1.4, Math.max(0.45, (523 / frequency) ** 0.35))
  for (const [ratio, strength, decay] of partials) {
    const partial = frequency * ratio
    if (partial > sampleRate * 0.42) continue
    const fall = Math.log(1000) / (decay * ring)
    add(to, at, decay * ring * 1.15, gain * strength, pan, (time) => {
      const rise = Math.min(1, time / attack)
      return Math.sin(2 * Math.PI * partial * time) * rise * rise * Math.exp(-fall * time)
    })
  }
}

/** A held, breathing tone for melodies (vibrato) and chords (soft). */
export function hold(to, { at, length, frequency, gain = 1, pan = 0, vibrato = 0, rise = 0.06, bright = 0.15 }) {
  let phase = 0
  add(to, at, length, gain, pan, (time) => {
    const sway = 1 + vibrato * Math.min(1, time * 3) * Math.sin(2 * Math.PI * 5.2 * time)
    phase += (2 * Math.PI * frequency * sway) / sampleRate
    const envelope = Math.sin((Math.PI / 2) * Math.min(1, time / rise, (length - time) / 0.12)) ** 2
    return envelope * (Math.sin(phase) + bright * Math.sin(2 * phase) + bright * 0.5 * Math.sin(3 * phase))
  })
}

/** A short breath of noise: shaker, brush or the air of a falling coin. */
export function noise(to, { at, length, gain = 1, pan = 0, colour = 0.6, seed = 1 }) {
  let state = seed
  let previous = 0
  add(to, at, length, gain, pan, (time) => {
    state = (state * 48271) % 2147483647
    const white = (state / 2147483647) * 2 - 1
    const high = white - previous * colour
    previous = white
    return high * Math.min(1, time / 0.004) * (1 - time / length) ** 3
  })
}

export function thump(to, { at, gain = 1 }) {
  let phase = 0
  add(to, at, 0.22, gain, 0, (time) => {
    phase += (2 * Math.PI * (52 + 70 * Math.exp(-time * 38))) / sampleRate
    return Math.sin(phase) * Math.min(1, time / 0.004) * Math.exp(-time * 16) * (1 - time / 0.22)
  })
}

/** One small room for all sounds: parallel echoes whose highs die first. */
export function room(source, amount) {
  const wet = { left: new Float64Array(source.left.length), right: new Float64Array(source.right.length) }
  for (const [side, offset] of [['left', 0], ['right', 23]]) {
    for (const delay of [1116, 1277, 1422, 1617].map((samples) => samples + offset)) {
      const line = new Float64Array(delay)
      let damped = 0
      for (let i = 0; i < source[side].length; i++) {
        const echo = line[i % delay]
        damped = echo * 0.65 + damped * 0.35
        line[i % delay] = (source.left[i] + source.right[i]) * 0.5 + damped * 0.74
        wet[side][i] += echo * 0.25
      }
    }
  }
  for (const side of ['left', 'right']) {
    for (let i = 0; i < source[side].length; i++) source[side][i] += wet[side][i] * amount
  }
}

/** Brings the loudest tenth of a second to the given level, keeps peaks below full scale, fades the end out. */
export function master({ left, right }, { loudness, fade = 0.08 }) {
  const window = Math.round(sampleRate / 10)
  let loudest = 0
  let peak = 0
  for (let start = 0; start < left.length; start += window / 2) {
    let sum = 0
    const end = Math.min(left.length, start + window)
    for (let i = Math.floor(start); i < end; i++) {
      sum += (left[i] ** 2 + right[i] ** 2) / 2
      peak = Math.max(peak, Math.abs(left[i]), Math.abs(right[i]))
    }
    loudest = Math.max(loudest, Math.sqrt(sum / window))
  }
  const gain = Math.min(10 ** (loudness / 20) / loudest, 0.72 / peak)
  const fadeLength = fade * sampleRate
  for (let i = 0; i < left.length; i++) {
    const level = gain * Math.min(1, (left.length - 1 - i) / fadeLength)
    left[i] *= level
    right[i] *= level
  }
}

/** A 16 bit stereo WAV file. */
export function wav({ left, right }) {
  const bytes = Buffer.alloc(44 + left.length * 4)
  bytes.write('RIFF', 0)
  bytes.writeUInt32LE(36 + left.length * 4, 4)
  bytes.write('WAVEfmt ', 8)
  bytes.writeUInt32LE(16, 16)
  bytes.writeUInt16LE(1, 20)
  bytes.writeUInt16LE(2, 22)
  bytes.writeUInt32LE(sampleRate, 24)
  bytes.writeUInt32LE(sampleRate * 4, 28)
  bytes.writeUInt16LE(4, 32)
  bytes.writeUInt16LE(16, 34)
  bytes.write('data', 36)
  bytes.writeUInt32LE(left.length * 4, 40)
  for (let i = 0; i < left.length; i++) {
    bytes.writeInt16LE(Math.round(left[i] * 32767), 44 + i * 4)
    bytes.writeInt16LE(Math.round(right[i] * 32767), 46 + i * 4)
  }
  return bytes
}
