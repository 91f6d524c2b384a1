/*
 * Runs the thread screen against a small fake server that stores a message and then loses the
 * answer, and checks that trying again doesn't store it twice. In both tests isOffline makes the
 * answers throw a NetworkError. The thread is the only other thing that can be read, so it is
 * there that an earlier try has to be found.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, it } from 'vitest'
import { NetworkError } from '../../core/backendErrors.ts'
import { callsOf, press, sees, showView, type } from '../../ui/testView.tsx'
import { BugReportThreadScreen } from './BugReportThreadScreen.tsx'

it('gives a reward once, although its answer gets lost and the network stays away for a while', async () => {
  const created_at = '2026-01-01T00:00:00Z'
  const messages: object[] = []
  let isOffline = false
  const answerOnline = <Answer,>(answer: Answer) => {
    if (isOffline) throw new NetworkError('gone')
    return answer
  }
  showView(<BugReportThreadScreen reportId="r" />, { answers: {
    bug_report_thread: () => answerOnline({ report: { id: 'r', created_at, n_messages: 0, display_name: 'Linh' }, messages, is_admin: true }),
    admin_reward_bug_report: ({ p_points, p_reason }) => {
      // Stored before the network goes away, so the reward exists although the screen is told of a
      // failure.
      messages.push({ kind: 'reward', points: p_points, body: p_reason, created_at, mine: true, from_admin: true })
      isOffline = true
      return answerOnline(null)
    },
  } })
  const reward = async () => {
    await press('Thưởng / trừ điểm')
    await press('+20')
    // The dialog trims the blanks around the reason before sending it.
    await type('Lý do (người báo sẽ đọc)', ' Found a fault ')
    await press('Thưởng 20 điểm')
    await sees('No network connection')
  }
  await reward()
  fireEvent.keyDown(screen.getByRole('dialog'), { key: 'Escape' })
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  // This round runs in a newly opened sheet and is still offline, so it fails as well. The count
  // at the end shows that it booked nothing.
  await reward()
  isOffline = false
  await press('Thưởng 20 điểm')
  await sees('Đã thưởng +20 điểm — đã báo người báo')
  expect(callsOf('admin_reward_bug_report')).toHaveLength(1)
})

it('stores a reply once, although its answer got lost and the administrator wrote before the next try', async () => {
  const created_at = '2026-01-01T00:00:00Z'
  // The older "Yes" has the same words as the reply sent below, so equal text alone doesn't prove
  // that the reply arrived.
  const messages: object[] = [{ body: 'Yes', created_at, mine: true }, { body: 'Still?', created_at, from_admin: true }]
  let isOffline = false
  const answerOnline = <Answer,>(answer: Answer) => {
    if (isOffline) throw new NetworkError('gone')
    return answer
  }
  showView(<BugReportThreadScreen reportId="r" />, { answers: {
    bug_report_thread: () => answerOnline({ report: { id: 'r', created_at, n_messages: messages.length }, messages, is_owner: true }),
    reply_bug_report: ({ p_body }) => {
      messages.push({ body: p_body, created_at, mine: true })
      // Only the first reply loses its answer; at the second call the count is 2 and the network
      // stays.
      isOffline = callsOf('reply_bug_report').length === 1
      return answerOnline(null)
    },
  } })
  const send = async () => {
    fireEvent.change(await screen.findByPlaceholderText('Write a reply…'), { target: { value: 'Yes ' } })
    await press('Send reply')
  }
  await send()
  await sees('No network connection')
  // The lost reply is no longer the last message, so looking at the end of the thread alone
  // wouldn't find it.
  messages.push({ body: 'And now?', created_at, from_admin: true })
  isOffline = false
  await press('Send reply')
  await sees('And now?')
  expect(callsOf('reply_bug_report'), 'what was lost').toHaveLength(1)
  // The earlier reply is settled by now, so the same words are a new one and the count goes from 1
  // to 2.
  await send()
  await waitFor(() => expect(callsOf('reply_bug_report'), 'the same words as a new answer').toHaveLength(2))
})
