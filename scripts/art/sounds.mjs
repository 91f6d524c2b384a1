// Synthesises the sounds of the application and encodes them with ffmpeg.
// node scripts/art/sounds.mjs [name ...]
import { spawnSync } from 'node:child_process'
import { mkdirSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { giftSong } from './gift_song.mjs'
import { master, noise, pitch, room, strike, track, wav } from './synth.mjs'

const target = join(dirname(fileURLToPath(import.meta.url)), '../../src/assets/sounds')

/** A coin that lands and bounces, each bounce sooner and softer than the one before. */
function coinBounces(to, at, frequency, gain) {
  // Each entry holds delay, strength and a slight change of pitch. For a coin at 0.01 s with 2350
  // Hz and gain 0.34, the second bounce comes at 0.115 s with about 2432 Hz and gain 0.17. The
  // gaps shrink from 105 to 75, 52 and 36 ms.
  for (const [after, strength, turn] of [[0, 1, 1], [0.105, 0.5, 1.035], [0.18, 0.28, 0.985], [0.232, 0.16, 1.05], [0.268, 0.09, 1.02]]) {
    strike(to, 'coin', { at: at + after, frequency: frequency * turn, gain: gain * strength, pan: after * 1.5 - 0.15 })
  }
}

function pointsDrop() {
  // The G5 below would ring for about 1.1 s, so the end of the track cuts it off. The fade in
  // master keeps that cut from clicking.
  const sound = track(0.95)
  noise(sound, { at: 0, length: 0.05, gain: 0.05, colour: 0.9 })
  coinBounces(sound, 0.01, 2350, 0.34)
  strike(sound, 'kalimba', { at: 0.01, frequency: pitch('G5'), gain: 0.5 })
  strike(sound, 'kalimba', { at: 0.105, frequency: pitch('C6'), gain: 0.36 })
  room(sound, 0.2)
  return sound
}

function reportCoin() {
  const sound = track(1.3)
  for (const [i, note] of ['C5', 'E5', 'G5', 'C6'].entries()) {
    strike(sound, 'kalimba', { at: i * 0.075, frequency: pitch(note), gain: 0.42 + i * 0.05, pan: i * 0.15 - 0.2 })
  }
  // The fourth note starts at 3 * 0.075 = 0.225 s, and the coin and the bell land together with
  // it.
  coinBounces(sound, 0.225, 2637, 0.26)
  strike(sound, 'bell', { at: 0.225, frequency: pitch('G6'), gain: 0.1 })
  room(sound, 0.22)
  return sound
}

/** Seven gems ring on one scale, so that several at once make a chord. */
function gem(root, second, sparkle) {
  const sound = track(1.25)
  strike(sound, 'glass', { at: 0, frequency: pitch(root), gain: 0.5, pan: -0.15 })
  strike(sound, 'glass', { at: 0.07, frequency: pitch(second), gain: 0.36, pan: 0.15 })
  strike(sound, 'glass', { at: 0.14, frequency: pitch(sparkle), gain: 0.2, pan: 0.3 })
  // Half the frequency is an octave lower, which puts a soft ground under the glass notes.
  strike(sound, 'bell', { at: 0, frequency: pitch(root) / 2, gain: 0.14 })
  room(sound, 0.28)
  return sound
}

/**
 * Notes are given as start in seconds, name and gain. Equal starts sound together, and a note that
 * starts near the end of the length is cut short.
 */
function phrase(length, instrument, notes) {
  const sound = track(length)
  for (const [at, note, gain] of notes) strike(sound, instrument, { at, frequency: pitch(note), gain })
  room(sound, 0.25)
  return sound
}

/**
 * Values are functions, so only the sounds asked for are computed, and each call returns a fresh
 * track that master may change in place.
 */
const sounds = {
  'points_drop.mp3': pointsDrop,
  'report_coin.mp3': reportCoin,
  'gem_1.mp3': () => gem('C6', 'G6', 'E7'),
  'gem_2.mp3': () => gem('D6', 'A6', 'D7'),
  'gem_3.mp3': () => gem('E6', 'G6', 'C7'),
  'gem_4.mp3': () => gem('G6', 'C7', 'E7'),
  'gem_5.mp3': () => gem('A6', 'E6', 'C7'),
  'gem_6.mp3': () => gem('E6', 'C7', 'G7'),
  'gem_7.mp3': () => gem('G5', 'D6', 'G6'),
  'gift_song.mp3': giftSong,
  // plucked strings on a five-note scale for Vietnamese, a bell call for English
  'notification.m4a': () => phrase(1.5, 'pluck', [[0, 'D5', 0.3], [0.11, 'G5', 0.34], [0.22, 'A5', 0.3], [0.4, 'D6', 0.36], [0.4, 'D5', 0.14]]),
  'notification_en.m4a': () => phrase(1.5, 'bell', [[0, 'G5', 0.4], [0.14, 'E5', 0.34], [0.28, 'C6', 0.42], [0.28, 'C5', 0.16]]),
}

function encode(name, sound) {
  const codec = name.endsWith('.mp3') ? ['-c:a', 'libmp3lame'] : ['-c:a', 'aac']
  const bitrate = ['-b:a', name === 'gift_song.mp3' ? '112k' : '96k']
  const options = ['-y', '-loglevel', 'error', '-f', 'wav', '-i', 'pipe:0', ...codec, ...bitrate, '-map_metadata', '-1']
  const path = join(target, name)
  // The WAV goes in through standard input, so no temporary file is needed. Dropping metadata and
  // asking for bitexact output keeps tags and encoder versions out of the result.
  const { status, stderr, error } = spawnSync('ffmpeg', [...options, '-fflags', '+bitexact', path], { input: wav(sound) })
  // If ffmpeg can't be started, status is null and error says why. If it ran and failed, the
  // reason is in stderr.
  if (status !== 0) throw error ?? new Error(String(stderr))
  return statSync(path).size
}

mkdirSync(target, { recursive: true })
const wanted = process.argv.slice(2)
for (const [name, make] of Object.entries(sounds)) {
  if (wanted.length > 0 && !wanted.includes(name)) continue
  // The order is fixed: master scales the finished mix, and only then may wav turn it into 16 bit
  // numbers, which throws on values out of range.
  const sound = make()
  // the song plays at full volume and for longer, so it is a little softer than the short rewards
  master(sound, name === 'gift_song.mp3' ? { loudness: -15, fade: 1 } : { loudness: -14 })
  // The file is written while this message is put together, because encode is called inside it and
  // returns the size.
  console.log(`${name} ${(sound.left.length / 44100).toFixed(2)} s ${(encode(name, sound) / 1024).toFixed(1)} KB`)
}
