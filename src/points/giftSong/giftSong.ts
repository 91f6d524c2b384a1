import { callProcedure } from '../../backend/client.ts'
import { clearDailyMarker, readDailyMarker, writeDailyMarker } from '../../backend/dailyMarker.ts'
import { type LastTry, payingOnce } from '../../backend/lostAnswer.ts'
import { source } from '../../backend/source.ts'
import { flagOf, intOf, isObject, type JsonObject, optionalInt, readJsonNumAsInt } from '../../core/json.ts'

const marker = 'gift_song_status'
const lastPlay = 'gift_song_play'

export type GiftSongStatus = ReturnType<typeof parseGiftSongStatus>

export function parseGiftSongStatus(json: JsonObject) {
  const plays = intOf(json, 'plays')
  const step = optionalInt(json, 'fee_step')
  return {
    on: flagOf(json, 'on'),
    /** Counted by the backend. */
    plays,
    /** What the next play cost when the backend was asked. */
    nextFee: intOf(json, 'next_fee'),
    /** The next play's price before its limit, which is a share of the balance in per cent. */
    uncappedFee: step === undefined ? undefined : step * plays,
    maxPct: optionalInt(json, 'max_pct'),
  }
}

const off = parseGiftSongStatus({})

/** The next play's price. The backend works it out alike, and refuses any other. */
export function giftSongFee({ uncappedFee, maxPct, nextFee }: GiftSongStatus, balance: number | undefined): number {
  if (uncappedFee === undefined || maxPct === undefined || balance === undefined) return nextFee
  return Math.min(uncappedFee, balance > 0 ? Math.floor((balance * maxPct + 99) / 100) : 0)
}

const askStatus = () => callProcedure('gift_song_status')

async function fetchStatus(userId: string): Promise<GiftSongStatus> {
  const kept = await readDailyMarker(marker, userId)
  const status: unknown = kept === undefined ? await askStatus() : JSON.parse(kept)
  if (!isObject(status)) return off
  if (kept === undefined) await writeDailyMarker(marker, userId, JSON.stringify(status))
  return parseGiftSongStatus(status)
}

/** Asked once a day. Without an answer there is no song. */
export const giftSongStatusProvider = source<GiftSongStatus>({
  name: 'gift_song_status',
  sections: ['everything'],
  fetch: ({ user }) => (user ? fetchStatus(user.userId).catch(() => off) : off),
})

export const forgetGiftSongStatus = (): Promise<void> => clearDailyMarker(marker)

/** What is remembered of today follows the play. */
async function rememberPlay(userId: string, answer: JsonObject): Promise<void> {
  const kept = await readDailyMarker(marker, userId)
  if (kept === undefined) return
  try {
    const status: unknown = JSON.parse(kept)
    const changes = Object.entries(answer).filter(([key, value]) => ['plays', 'next_fee'].includes(key) && typeof value === 'number')
    await writeDailyMarker(marker, userId, JSON.stringify({ ...(status as JsonObject), ...Object.fromEntries(changes) }))
  } catch {
    await forgetGiftSongStatus()
  }
}

/** A play and its price, asked for when so many had been counted. */
interface Play { plays: number; fee: number }

/** Once the backend has counted the play, it is paid. */
async function findCountedPlay({ plays, fee }: Play): Promise<JsonObject | undefined> {
  const status = await askStatus()
  return isObject(status) && intOf(status, 'plays') > plays ? { fee, plays: status.plays, next_fee: status.next_fee } : undefined
}

/** Kept on the phone for the day: whoever has paid may still hear it after the application was closed. */
const lastPlayOf = (userId: string): LastTry<Play> => ({
  async read() {
    const kept = await readDailyMarker(lastPlay, userId)
    return kept === undefined ? undefined : JSON.parse(kept) as Play
  },
  write: (play) => (play ? writeDailyMarker(lastPlay, userId, JSON.stringify(play)) : clearDailyMarker(lastPlay)),
})

/** Pays for one play, and answers what it cost and which one it was. */
export async function payGiftSong(userId: string, { plays }: GiftSongStatus, fee: number): Promise<{ charged: number; playNumber: number }> {
  const payPlay = payingOnce(() => callProcedure('gift_song_play', { p_fee: fee }), findCountedPlay, lastPlayOf(userId))
  const answer = await payPlay({ plays, fee })
  const play = isObject(answer) ? answer : {}
  await rememberPlay(userId, play)
  return { charged: readJsonNumAsInt(play.fee), playNumber: readJsonNumAsInt(play.plays, plays + 1) }
}
