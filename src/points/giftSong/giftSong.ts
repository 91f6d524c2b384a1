import { callProcedure } from '../../backend/client.ts'
import { clearDailyMarker, readDailyMarker, writeDailyMarker } from '../../backend/dailyMarker.ts'
import { type LastTry, payingOnce } from '../../backend/lostAnswer.ts'
import { source } from '../../backend/source.ts'
import { flagOf, intOf, isObject, type JsonObject, optionalInt, readJsonNumAsInt } from '../../core/json.ts'
import { randomHex } from '../../core/randomHex.ts'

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

/** A try to play the song, for the price that the member sees. */
interface Play { id: string; fee: number }

const play = ({ id, fee }: Play): Promise<unknown> => callProcedure('gift_song_play', { p_fee: fee, p_try: id })

/** Sent again, the same try is answered alike and costs nothing more. Another phone may have changed the price since. */
async function playAgain({ id }: Play, { fee }: Play): Promise<unknown> {
  const answer = await play({ id, fee })
  await forgetGiftSongStatus()
  return answer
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
  const answer = await payingOnce(play, playAgain, lastPlayOf(userId))({ id: randomHex(16), fee })
  const paid = isObject(answer) ? answer : {}
  await rememberPlay(userId, paid)
  return { charged: readJsonNumAsInt(paid.fee), playNumber: readJsonNumAsInt(paid.plays, plays + 1) }
}
