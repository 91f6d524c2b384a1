/*
 * Runs the rules screen against scripted backend answers and checks rewards, guests, acceptance
 * and search. Each test opens a tab through one helper, acts on the screen and then counts the
 * calls that were made. Answers are looked up in a shared table that a test may change halfway,
 * which is how a failure is followed by a success.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, it } from 'vitest'
import { NetworkError } from '../core/backendErrors.ts'
import { callsOf, showView } from '../ui/testView.tsx'
import { RulesScreen, type RulesTab } from './RulesScreen.tsx'

const answers: Record<string, () => unknown> = {}
/**
 * What my_status reports as earned points. It is read when the answer is given, so an award made
 * during a test shows up in the next profile load.
 */
let onboarding: Record<string, number>

// Sets each answer again, because tests replace them. Accepting the rules fails by default; the
// test that needs a success puts in its own answer.
beforeEach(() => {
  onboarding = {}
  answers.my_status = () => ({ has_profile: true, id: 'u1', onboarding })
  answers.accept_rules = () => { throw new NetworkError() }
  answers.ack_faq_app_tested = () => {
    onboarding = { faq: 30 }
    return { award: 'awarded' }
  }
})

/**
 * Leaving out user means no session at all, which is a different case from an anonymous one.
 */
const open = (tab: RulesTab, user?: { isAnonymous: boolean }) =>
  showView(<RulesScreen initialTab={tab} />, { answers, user: user ? { userId: 'u1', ...user } : null })

const awards = () => callsOf('ack_faq_app_tested')

/**
 * The buttons are collected before the first click, so their disappearing one by one does not
 * disturb the loop.
 */
function confirmAll() {
  for (const button of screen.getAllByRole('button', { name: 'Got it' })) fireEvent.click(button)
}

it('asks for the reward once, when the fourth point is confirmed', async () => {
  open('faq', { isAnonymous: false })
  // Confirms one point out of order first: the count becomes 1/4 and no call may follow.
  // confirmAll then presses the three that are left.
  fireEvent.click(screen.getAllByRole('button', { name: 'Got it' })[1] as HTMLElement)
  screen.getByText('1/4 points understood · +30')
  expect(awards()).toEqual([])
  confirmAll()
  await screen.findByText('+30 received')
  expect(awards()).toEqual([{ p_items: ['rank', 'help', 'heart', 'feedback'] }])
  expect(screen.queryByRole('button', { name: 'Got it' })).toBeNull()
})

it('keeps the points after a failure, to claim the reward again', async () => {
  answers.ack_faq_app_tested = () => { throw new NetworkError() }
  open('faq', { isAnonymous: false })
  confirmAll()
  await screen.findByText('No network connection')
  answers.ack_faq_app_tested = () => ({ award: 'device_used' })
  // The error text can appear while the button is still busy, and a click made then could be lost.
  await waitFor(() => expect(screen.getByRole('button', { name: 'Claim +30 points' }).ariaBusy).not.toBe('true'))
  fireEvent.click(screen.getByRole('button', { name: 'Claim +30 points' }))
  await screen.findByText(/already received onboarding points on another account/)
  // One failed call and one answered with 'device_used'.
  expect(awards()).toHaveLength(2)
})

it.each([undefined, { isAnonymous: true }])('never sends the points of a guest (%j)', async (user) => {
  const { opened } = open('faq', user)
  confirmAll()
  screen.getByText('4/4 points understood · +30')
  // Another one stands at the foot, for accepting the rules.
  fireEvent.click(screen.getAllByRole('button', { name: 'Sign in' })[0] as HTMLElement)
  expect(opened).toEqual(['/login'])
  // Gives a call started in a promise callback a turn to show up before the list is expected to be
  // empty.
  await Promise.resolve()
  expect(awards()).toEqual([])
})

it('accepts the rules once they are ticked; then the question is gone', async () => {
  open('rules', { isAnonymous: false })
  const confirm = await screen.findByRole('button', { name: 'Confirm (+25 points)' })
  fireEvent.click(confirm)
  await screen.findByText('Please tick "I have read and agree to the rules"')
  expect(callsOf('accept_rules')).toEqual([])

  const tick = screen.getByRole('checkbox', { name: 'I have read and agree to the rules' })
  fireEvent.click(tick)
  fireEvent.click(confirm)
  await screen.findByText('No network connection')
  // The failure must leave the tick in place, as the retry below presses only the confirm button.
  expect(tick).toHaveProperty('checked', true)

  answers.accept_rules = () => {
    // The profile changes only once the acceptance has been answered, so the checkbox can vanish
    // only after a reload of the profile.
    answers.my_status = () => ({ has_profile: true, id: 'u1', onboarding: { rules: 25 }, rules_accepted_at: '2026-01-01T00:00:00Z' })
    return { award: 'awarded' }
  }
  await waitFor(() => expect(confirm.ariaBusy).not.toBe('true'))
  fireEvent.click(confirm)
  await screen.findByText('You got +25 points. Welcome!')
  await waitFor(() => expect(screen.queryByRole('checkbox')).toBeNull())
})

it('opens what a search finds, in both tabs', () => {
  open('rules')
  screen.getByText(/after 12 testers kept it installed/)
  expect(screen.queryByText(/On an emulator/)).toBeNull()
  const search = screen.getByRole('searchbox')
  // The spaces around the word check that the query is trimmed. Before the search, the emulator
  // item is not rendered because its card is closed.
  fireEvent.change(search, { target: { value: ' emulator ' } })
  screen.getByText(/On an emulator/)
  expect(screen.queryByText('1. Purpose')).toBeNull()
  fireEvent.change(search, { target: { value: 'nothing like this' } })
  // One message comes from each list, since the hidden tab stays mounted and is searched too.
  expect(screen.getAllByText('No matching items.')).toHaveLength(2)
})
