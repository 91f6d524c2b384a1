import { fireEvent, screen } from '@testing-library/react'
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
      messages.push({ kind: 'reward', points: p_points, body: p_reason, created_at, mine: true, from_admin: true })
      isOffline = true
      return answerOnline(null)
    },
  } })
  await press('Thưởng / trừ điểm')
  await press('+20')
  await type('Lý do (người báo sẽ đọc)', ' Found a fault ')
  await press('Thưởng 20 điểm')
  await sees('No network connection')
  fireEvent.click(screen.getByRole('button', { name: 'Thưởng 20 điểm' }))
  await sees('No network connection')
  isOffline = false
  await press('Thưởng 20 điểm')
  await sees('Đã thưởng +20 điểm — đã báo người báo')
  expect(callsOf('admin_reward_bug_report')).toHaveLength(1)
})
