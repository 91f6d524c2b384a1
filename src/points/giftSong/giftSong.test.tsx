import { cleanup, fireEvent, screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { BackendError, NetworkError } from '../../core/backendErrors.ts'
import { type Answers, callsOf, showView } from '../../ui/testView.tsx'
import { giftSongFee, parseGiftSongStatus } from './giftSong.ts'
import { GiftSongButton } from './GiftSongButton.tsx'

const play = vi.fn(async () => undefined)
beforeEach(() => {
  play.mockReset().mockResolvedValue(undefined)
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(play)
})

it.each([
  ['the step for each play so far', { fee_step: 10, plays: 3, max_pct: 50 }, 100, 30],
  ['at most a share of the balance, rounded up', { fee_step: 10, plays: 3, max_pct: 5 }, 101, 6],
  ['nothing without points', { fee_step: 10, plays: 3, max_pct: 5 }, 0, 0],
  ['what the backend says, without the rule', { plays: 3, next_fee: 7 }, 100, 7],
  ['what the backend says, without a balance', { fee_step: 10, plays: 3, max_pct: 5, next_fee: 7 }, undefined, 7],
])('costs %s', (_case, status, balance, fee) => {
  expect(giftSongFee(parseGiftSongStatus(status), balance)).toBe(fee)
})

/** A member with 100 points who has heard the song so often. A try that is sent again is answered as before. */
function show(plays: number, more: Answers = {}) {
  const song = { on: true, plays, fee_step: 5, max_pct: 10 }
  const tries = new Map<unknown, object>()
  const answers: Answers = {
    my_status: () => ({ has_profile: true, id: 'me', points: 100 }),
    gift_song_status: () => ({ ...song }),
    gift_song_play: ({ p_fee, p_try }) => {
      if (!tries.has(p_try)) {
        song.plays += 1
        tries.set(p_try, { fee: p_fee, plays: song.plays, next_fee: 5 * song.plays })
      }
      return tries.get(p_try)
    },
    ...more,
  }
  showView(<GiftSongButton />, { answers })
  return { song, answers, playNow: answers.gift_song_play as (parameters: object) => unknown }
}
const button = (name: string) => screen.findByRole('button', { name })

it('is thanked for and paid once, also when the phone doesn’t let it sound at first', async () => {
  play.mockRejectedValueOnce(new Error('not allowed'))
  show(1)
  fireEvent.click(await button('Replay: 5 points'))
  expect(await screen.findByText('−5 points · play #2')).toBeDefined()
  expect(screen.getByText(/A gift from one of the girls/)).toBeDefined()
  fireEvent.click(await button('Listen'))
  expect(play).toHaveBeenCalledTimes(2)
  expect(callsOf('gift_song_play')).toEqual([{ p_fee: 5, p_try: expect.stringMatching(/^\w{32}$/) }])
  expect(await button('Replay: 10 points')).toBeDefined()
  expect(callsOf('gift_song_status'), 'remembered for the day').toHaveLength(1)
})

it('tells a price that has changed and plays nothing', async () => {
  const { song, answers, playNow } = show(1)
  answers.gift_song_play = () => {
    song.plays = 2
    throw new BackendError({ message: 'gift_song_fee_changed', details: '10' })
  }
  fireEvent.click(await button('Replay: 5 points'))
  expect(await screen.findByText('The replay fee is now 10 points — tap again to listen.')).toBeDefined()
  expect(play).not.toHaveBeenCalled()
  answers.gift_song_play = playNow
  fireEvent.click(await button('Replay: 10 points'))
  expect(await screen.findByText('−10 points · play #3')).toBeDefined()
})

it('disappears without a word once it is switched off', async () => {
  const { song } = show(0, {
    gift_song_play: () => {
      song.on = false
      throw new BackendError({ message: 'gift_song_off' })
    },
  })
  fireEvent.click(await button('Play the gift song'))
  await waitFor(() => expect(screen.queryByRole('button')).toBeNull())
  expect(document.body.textContent).toBe('')
})

it('plays when only the answer got lost, and says so when nothing arrived, although another phone has played it', async () => {
  const { song, answers, playNow } = show(1)
  answers.gift_song_play = () => {
    song.plays = 2
    throw new NetworkError()
  }
  fireEvent.click(await button('Replay: 5 points'))
  expect(await screen.findByText('No network connection')).toBeDefined()
  expect(play).not.toHaveBeenCalled()

  answers.gift_song_play = (parameters) => {
    answers.gift_song_play = playNow
    playNow(parameters)
    throw new BackendError({ message: 'HTTP 504', code: '504' })
  }
  fireEvent.click(await button('Replay: 5 points'))
  expect(await screen.findByText('−5 points · play #3')).toBeDefined()
  expect(play).toHaveBeenCalledTimes(1)
})

it('lets a member hear what they paid for, also when that comes out after the application was closed', async () => {
  const { song, answers, playNow } = show(1)
  await button('Replay: 5 points')
  answers.gift_song_play = (parameters) => {
    playNow(parameters)
    throw new NetworkError()
  }
  fireEvent.click(await button('Replay: 5 points'))
  expect(await screen.findByText('No network connection')).toBeDefined()

  cleanup()
  showView(<GiftSongButton />, { answers: { ...answers, gift_song_play: playNow } })
  fireEvent.click(await button('Replay: 5 points'))
  expect(await screen.findByText('−5 points · play #2')).toBeDefined()
  expect(play).toHaveBeenCalledTimes(1)
  expect(song.plays).toBe(2)
  expect(await button('Replay: 10 points')).toBeDefined()
})
