import { fireEvent, screen } from '@testing-library/react'
import { describe, expect, it } from 'vitest'
import { BackendError } from '../../core/backendErrors.ts'
import { callsOf, showView } from '../../ui/testView.tsx'
import type { LeaderboardPeriod } from './leaderboard.ts'
import { LeaderboardPeriodView } from './LeaderboardPeriodView.tsx'
import { LeaderboardScreen } from './LeaderboardScreen.tsx'

const an = { rank: 1, user_id: 'an', display_name: 'An', points: 12_345, longest_streak: 30, stars: 2, hearts: 1 }
const me = { rank: 4, user_id: 'me', display_name: 'Linh', points: 40, longest_streak: 8, is_me: true }

describe('a ranking', () => {
  const show = async (period: LeaderboardPeriod, answer: object) => {
    const shown = showView(<LeaderboardPeriodView period={period} />, { answers: { leaderboard: { period, ...answer }, glow_names: [] } })
    await screen.findByText(/Your rank|not on the board/)
    return shown.container.textContent
  }

  it('has everybody with what they have done, and tells how it is made', async () => {
    const text = await show('week', {
      entries: [an, me], total: 2, my_rank: 4, my_points: 40, my_stars: 3, period_start: '2025-06-30T00:00:00+09:00',
      refreshed_at: new Date(2025, 6, 3, 8, 5).toISOString(),
    })
    expect(text).toContain('Your rank: #4\u00A0/\u00A02')
    expect(text).toContain('40 points · 3 ⭐')
    expect(text).toContain('🥇AAn30 🔥 · 2 ⭐ · 1 ❤️12.3K')
    expect(text).toContain('#4LLinh (you)8 🔥40')
    expect(text).toContain('Week starts Monday (30/06) (Vietnam time); points = total earned this week. Read at 08:05.')
    expect(text).not.toMatch(/outside top|Showing top/)
  })

  it.each([
    ['a member below the top', 'all', { entries: [an], total: 120, my_rank: 60, my_points: 1500 },
      ['1.5K points · outside top 1', 'Showing top 1/120. Ranked by current total points']],
    ['somebody without points', 'month', { entries: [an], total: 1 },
      ['You’re not on the board yet', 'Earn points this period to get on the board.']],
    ['nobody at all', 'week', { total: 0 }, ['Nobody earned points in this period yet', 'Week starts Monday (Vietnam time);']],
    ['nobody ever', 'all', {}, ['Nobody has points yet', 'Earn points by testing apps every day.']],
  ] as const)('for %s', async (_case, period, answer, texts) => {
    const shown = await show(period, answer)
    for (const text of texts) expect(shown).toContain(text)
  })

  it('shows a donor’s chip alone, and none where the donor wants none', async () => {
    const donors = [['count', 'an'], ['off', 'binh']].map(([donate_show, user_id]) => ({ ...an, user_id, chips: 20, donate_show }))
    await show('all', { entries: donors, total: 2 })
    expect(document.querySelectorAll('img[src*="coin"]')).toHaveLength(1)
    expect(screen.queryByText('20')).toBeNull()
  })

  it('asks for a retry when an entry can’t be read', async () => {
    const answers = { leaderboard: { entries: [{ ...an, points: '12' }] } as object }
    showView(<LeaderboardPeriodView period="all" />, { answers })
    const retry = await screen.findByRole('button', { name: 'Retry' })
    answers.leaderboard = { entries: [an], total: 1 }
    fireEvent.click(retry)
    expect(await screen.findByText('An')).toBeDefined()
  })
})

it('begins with all time, asks for a period when it is opened, and lets administrators work it out anew', async () => {
  const answers: Record<string, object> = { leaderboard: { entries: [an], total: 1 }, my_status: { has_profile: true, id: 'me', is_admin: true } }
  showView(<LeaderboardScreen />, { answers })
  await screen.findByText('An')
  expect(callsOf('leaderboard')).toEqual([{ p_period: 'all' }])
  fireEvent.click(screen.getByRole('tab', { name: 'Week' }))
  await expect.poll(() => callsOf('leaderboard')).toEqual([{ p_period: 'all' }, { p_period: 'week' }])

  fireEvent.click(await screen.findByRole('button', { name: 'Admin: recompute now' }))
  expect(await screen.findByText('Leaderboard recomputed')).toBeDefined()
  expect(callsOf('leaderboard').length).toBeGreaterThan(2)
  answers.admin_refresh_leaderboards = () => { throw new BackendError({ message: 'forbidden', hint: 'forbidden' }) }
  fireEvent.click(screen.getByRole('button', { name: 'Admin: recompute now' }))
  await expect.poll(() => screen.queryByText('Leaderboard recomputed')).toBeNull()
})
