import { hold, noise, pitch, room, strike, thump, track } from './synth.mjs'

const beat = 60 / 104

/** Melody by bars of four beats: note and length in beats; a dash is a rest. */
const melody = [
  'A4 .5 C5 .5 F5 1 E5 .5 F5 .5 C5 1',
  'D5 .5 E5 .5 G5 1 F5 .5 E5 .5 C5 1',
  'A5 1 F5 .5 D5 .5 F5 .75 G5 .25 A5 1',
  'Bb5 .5 A5 .5 G5 .5 F5 .5 G5 1.5 - .5',
  'A4 .5 C5 .5 F5 1 E5 .5 F5 .5 A5 1',
  'G5 .5 F5 .5 E5 1 C5 .5 E5 .5 G5 1',
  'A5 .5 Bb5 .5 C6 1 Bb5 .5 A5 .5 G5 .5 F5 .5',
  'D5 .5 F5 .5 A5 .5 G5 .5 E5 1 G5 1',
  'F5 3 - 1',
]

/** Chords by half bars: the bass note, then three notes from low to high. */
const harmony = [
  'F2 A3 C4 F4', 'F2 A3 C4 F4', 'E2 G3 C4 E4', 'E2 G3 C4 E4', 'D2 A3 D4 F4', 'D2 A3 D4 F4', 'Bb2 Bb3 D4 F4', 'C3 G3 C4 E4',
  'F2 A3 C4 F4', 'A2 A3 C4 E4', 'C3 G3 C4 E4', 'C3 G3 Bb3 E4', 'F2 A3 C4 F4', 'Bb2 Bb3 D4 F4', 'G2 Bb3 D4 F4', 'C3 G3 Bb3 E4',
]

function playMelody(song) {
  for (const [bar, line] of melody.entries()) {
    const tokens = line.split(' ')
    let at = bar * 4 * beat
    for (let i = 0; i < tokens.length; i += 2) {
      const length = Number(tokens[i + 1]) * beat
      if (tokens[i] !== '-') {
        const frequency = pitch(tokens[i])
        strike(song, 'bell', { at, frequency, gain: 0.3, pan: 0.1 })
        // from the second half on a flute joins the music box
        if (bar >= 4) hold(song, { at, length: length + 0.06, frequency, gain: 0.13, pan: -0.15, vibrato: 0.004 })
      }
      at += length
    }
  }
}

function playHarmony(song) {
  for (const [half, chord] of harmony.entries()) {
    const [bass, ...notes] = chord.split(' ').map(pitch)
    const at = half * 2 * beat
    strike(song, 'bass', { at, frequency: bass, gain: 0.34 })
    strike(song, 'bass', { at: at + 1.5 * beat, frequency: bass * 2, gain: 0.14 })
    for (const [i, frequency] of notes.entries()) {
      hold(song, { at, length: 2 * beat + 0.1, frequency, gain: 0.035, pan: i * 0.5 - 0.5, rise: 0.2, bright: 0.3 })
    }
    for (const [i, note] of [0, 2, 1, 2].entries()) {
      strike(song, 'kalimba', { at: at + i * beat * 0.5, frequency: notes[note], gain: 0.13, pan: 0.45 })
    }
  }
}

function playRhythm(song) {
  for (let eighth = 0; eighth < 64; eighth++) {
    const at = eighth * beat * 0.5
    noise(song, { at, length: 0.07, gain: eighth % 2 === 1 ? 0.035 : 0.018, pan: -0.4, colour: 0.95, seed: eighth + 3 })
    if (eighth >= 16 && eighth % 4 === 0) thump(song, { at, gain: 0.3 })
    if (eighth >= 16 && eighth % 4 === 2) noise(song, { at, length: 0.12, gain: 0.07, pan: 0.2, colour: 0.5, seed: eighth + 90 })
  }
}

function playEnding(song) {
  const at = 32 * beat
  for (const [i, note] of ['F2', 'C3', 'A3', 'C4', 'F4', 'A4', 'C5', 'F5', 'A5', 'C6', 'F6'].entries()) {
    strike(song, i < 2 ? 'bass' : 'bell', { at: at + i * 0.07, frequency: pitch(note), gain: i < 2 ? 0.3 : 0.13, pan: i / 8 - 0.6 })
  }
}

/** A thank-you tune: a music box over soft chords, a flute and a light rhythm joining on the way. */
export function giftSong() {
  const song = track(32 * beat + 3.2)
  playMelody(song)
  playHarmony(song)
  playRhythm(song)
  playEnding(song)
  room(song, 0.3)
  return song
}
