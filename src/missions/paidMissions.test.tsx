/*
 * Checks what payments add to a mission: the owner's card, the requirements to join, the chip
 * about the deposit, the dialog of terms and the repeated look for a transfer. The cases spread
 * their fields over one paid mission, and over the details of a deposit where a transfer can be
 * made. Some render the whole page from a backend answer, others parse the mission and render a
 * single part.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { describe, expect, it, vi } from 'vitest'
import { useSource } from '../backend/source.ts'
import { type Answers, callsOf, showView } from '../ui/testView.tsx'
import { EscrowStatusChip } from './EscrowStatusChip.tsx'
import { parseMission } from './mission.ts'
import { missionDetailProvider } from './missionSources.ts'
import { JoinRequirementsCard } from './PaidMissionViews.tsx'
import { MissionPage } from './testMissionPage.tsx'
import { useEscrowRefresh } from './useEscrowRefresh.ts'

const deposit = { escrow_code: 'Q7', transfer_content: 'QUORVEL Q7', bank: { code: 'VCB', account: '0071', holder: 'AN' } }
/**
 * The total is taken as given: 165,000 is expected on screen, not 3 × 50,000 = 150,000.
 */
const paid = {
  id: 'm', title: 'Test the till', currency: 'vnd', status: 'open', max_participants: 3, reward_vnd_per_person: 50_000,
  escrow_total: 165_000, escrow_received: 0,
}
const vndOf = (json: object) => parseMission({ ...paid, ...json }).vnd

describe('the owner’s card of a paid mission', () => {
  // Searches are confined to the element around the heading, so the same words elsewhere on the
  // page neither satisfy nor spoil a case.
  const cardOf = async (json: object) => {
    const view = showView(<MissionPage />, { answers: { mission_detail: { ...paid, is_owner: true, ...json } } })
    const heading = await screen.findByRole('heading', { name: 'Your mission' })
    return { ...view, card: within(heading.parentElement as HTMLElement) }
  }

  // The last column lists what must stay away. An empty reject_reason counts as no rejection, and
  // one open payment and two are worded differently.
  it.each([
    [{}, ['Received 0 đ / 165.000 đ', 'Cancel mission'], ['Escrow', /Rejected/, /open payment/, 'Requirements to join']],
    [{ ...deposit, status: 'pending_approval', reject_reason: '' }, ['Escrow', /^Awaiting admin approval/, 'Cancel mission'], [/Rejected/]],
    [{ status: 'paused', members_count: 1, payouts_open: 2 }, ['2 open payments'], ['Cancel mission']],
    [{ status: 'cancelled', reject_reason: 'No app', payouts_open: 1 }, ['Rejected by admin: No app', '1 open payment'], ['Cancel mission']],
  ])('of %j', async (json, shown, missing) => {
    const { card } = await cardOf(json)
    // The message names the text in question; a bare null would not tell which one failed.
    for (const text of shown) expect(card.queryByText(text), String(text)).not.toBeNull()
    for (const text of missing) expect(card.queryByText(text), String(text)).toBeNull()
  })

  it('leads to the deposit and to the payments', async () => {
    const { card, opened } = await cardOf(deposit)
    fireEvent.click(card.getByRole('button', { name: 'Escrow' }))
    fireEvent.click(card.getByRole('button', { name: 'VND payments' }))
    expect(opened).toEqual(['/missions/m/escrow', '/vnd?tab=owe'])
  })
})

it('compares the viewer with what a paid mission asks for', () => {
  // Hearts are left out of "mine" and must read as 0, and a minimum of 0 asks for nothing, so
  // streak gets no line although the viewer has 9. Points equal to the minimum are the edge case.
  const req = vndOf({ req: { min_points: 1500, min_hearts: 3, min_gold: 1, min_streak: 0, mine: { points: 1500, gold: 0, streak: 9 } } })?.req
  const { container } = showView(req && <JoinRequirementsCard req={req} />)
  expect(Array.from(container.querySelectorAll('p'), (line) => line.textContent)).toEqual([
    'Ranking points ≥ 1.500 · you have 1.500', '❤️ ≥ 3 · you have 0', expect.stringContaining('Gold bars ≥ 1 · you have 0'),
  ])
})

// An undefined path means that the chip explains escrow in a dialog. It leads to the deposit page
// for an owner whose mission has the transfer details; an owner without them gets the explanation
// too.
it.each([
  [{ escrow_full: true, escrow_received: 165_000 }, 'Owner escrow paid', undefined],
  [{ escrow_received: 60_000 }, 'Escrow not full · 60.000 đ / 165.000 đ', undefined],
  [{ is_owner: true }, 'No owner escrow', undefined],
  [{ ...deposit, is_owner: true }, 'No owner escrow', '/missions/m/escrow'],
])('tells of the deposit: %j', async (json, label, path) => {
  const { opened } = showView(<EscrowStatusChip mission={parseMission({ ...paid, ...json })} />)
  fireEvent.click(screen.getByRole('button', { name: label }))
  if (path === undefined) expect((await screen.findByRole('dialog')).textContent).toContain('What is escrow?')
  expect(opened).toEqual(path === undefined ? [] : [path])
})

// With the escrow full, agreeing to the admin's decision is enough and p_accept_risk is false.
// Without it there is a second box for the risk, sent as true. The toast follows the stake: 2 gems
// are named, none leaves plain "Joined".
it.each([
  [{ escrow_full: true, gem_deposit: 2 }, 'Stake 2 gems', ["I agree: in any dispute, the admin's decision is final."], false, 'Joined — 2 gems staked'],
  [{ gold_deposit: 0 }, 'The app owner has not paid full escrow (0 đ / 165.000 đ).', ['I accept the payment risk', /^I agree/], true, 'Joined'],
])('lets nobody join a paid mission without agreeing to its terms: %j', async (json, text, boxes, risk, toast) => {
  const answers: Answers = { mission_detail: { ...paid, ...json } }
  showView(<MissionPage />, { answers })
  fireEvent.click(await screen.findByRole('button', { name: 'Join' }))
  const dialog = within(await screen.findByRole('dialog'))
  expect(dialog.getByRole('heading').parentElement?.textContent).toContain(text)
  const join = dialog.getByRole<HTMLButtonElement>('button', { name: 'Join' })
  for (const name of boxes) {
    // Checked before each tick, so the button has to stay disabled until the last box is ticked.
    expect(join.disabled).toBe(true)
    fireEvent.click(dialog.getByRole('checkbox', { name }))
  }
  fireEvent.click(join)
  await screen.findByText(toast)
  expect(callsOf('join_vnd_mission')).toEqual([{ p_mission: 'm', p_terms: true, p_accept_risk: risk }])
})

it('looks for an awaited deposit every five seconds, for a quarter of an hour', async () => {
  // Date has to move along with the intervals, because the hook measures its patience with
  // Date.now().
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  // The answer is a function reading this variable, so assigning it changes what the next request
  // gets.
  let mission: object = { ...paid, ...deposit }
  // The hook merely peeks at the source, so this component is what subscribes to it.
  const Waiting = () => {
    useSource(missionDetailProvider('m'))
    return <p>{useEscrowRefresh('m') ? 'gave up' : 'waiting'}</p>
  }
  const { scope } = showView(<Waiting />, { answers: { mission_detail: () => mission } })
  // Ticks that find no loaded mission are skipped, which would upset the count of calls below.
  await scope.fetch(missionDetailProvider('m'))
  const pass = async (seconds: number) => {
    // Goes one interval at a time, so that an answer can arrive before the next tick looks at it.
    for (let second = 0; second < seconds; second += 5) await act(() => vi.advanceTimersByTimeAsync(5_000))
    return callsOf('mission_detail').length
  }
  // The first load plus the ticks at 5 and 10 seconds.
  expect(await pass(10)).toBe(3)
  mission = { ...mission, escrow_full: true }
  // This tick still sees the old mission and asks once more; that answer says the escrow is full,
  // and the following minute must add no call.
  const calls = await pass(5)
  expect(await pass(60)).toBe(calls)
  mission = { ...paid, ...deposit }
  await scope.refresh(missionDetailProvider('m'))
  // The quarter of an hour counts from the first tick that found the deposit awaited and does not
  // restart here; sixteen more minutes pass it in either case.
  await pass(16 * 60)
  await waitFor(() => expect(screen.queryByText('gave up')).not.toBeNull())
  vi.useRealTimers()
})
