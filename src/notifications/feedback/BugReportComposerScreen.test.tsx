/*
 * Checks that a report which arrives after the composer has given way to the list still shows up
 * there, by holding back the server's answer until the list has been seen empty.
 */
import { waitFor } from '@testing-library/react'
import { expect, it } from 'vitest'
import { callsOf, press, sees, showView } from '../../ui/testView.tsx'
import { BugReportComposerScreen } from './BugReportComposerScreen.tsx'
import { MyBugReportsScreen } from './MyBugReportsScreen.tsx'

it('shows a new report in the list that was opened while it was being sent', async () => {
  const reports: object[] = []
  let arrive: () => void = () => undefined
  const answers = {
    my_bug_reports: () => [...reports],
    submit_bug_report: () => new Promise((resolve) => {
      // The report is stored only when the test calls this, so the list's first load finds
      // nothing.
      arrive = () => {
        reports.push({ id: 'r', created_at: '2026-01-01T00:00:00Z', body: 'It hangs' })
        resolve({ points: 0 })
      }
    }),
  }
  const { rerender } = showView(<BugReportComposerScreen text="It hangs" />, { answers })
  await press('Send report')
  // Takes the composer off the screen while its call is pending.
  rerender(<MyBugReportsScreen />)
  await sees("You haven't sent any bug reports")
  await waitFor(() => expect(callsOf('submit_bug_report')).toHaveLength(1))
  arrive()
  await sees('It hangs')
})
