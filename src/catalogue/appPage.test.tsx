/*
 * Checks how the page of an app runs actions and reads its data again, how the edit form waits for
 * fresh data, and which links of members are opened. The views run against prepared answers, and
 * the tests count the calls for the app and its group check to see what was read. Answers held
 * back as unresolved promises let a test look at the moment in between.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { phone } from '#phone'
import { refreshSections } from '../backend/refresh.ts'
import { useSource } from '../backend/source.ts'
import { NetworkError } from '../core/backendErrors.ts'
import { appDetailProvider, appGroupCheckProvider } from '../records/appSources.ts'
import { shownToast } from '../ui/controls/toast.ts'
import { useOpenExternalLink } from '../ui/externalLink.ts'
import { type Answers, callsOf, settle, showView } from '../ui/testView.tsx'
import { AppPageProvider, useAppPage } from './appPage.ts'
import { AppFormScreen } from './form/AppFormScreen.tsx'

const calls = () => [callsOf('app_detail').length, callsOf('app_group_check').length]

/**
 * Read at the moment of the click, so a test can swap the action without drawing the view again.
 */
let action: () => Promise<unknown>
let succeeded: boolean | undefined

function OwnedApp() {
  useSource(appDetailProvider('a'))
  useSource(appGroupCheckProvider('a'))
  const { busy, runAppPageAction } = useAppPage()
  return <button type="button" onClick={() => void runAppPageAction(action).then((done) => { succeeded = done })}>{busy ? 'busy' : 'free'}</button>
}

it('runs one action at a time, then reads the app and its group check again, once', async () => {
  const { scope } = showView(
    <AppPageProvider appId="a"><OwnedApp /></AppPageProvider>, { answers: { app_detail: { id: 'a', is_owner: true } } },
  )
  // Both sources are read once on mounting; settling afterwards makes sure that later reads come
  // from the action.
  await waitFor(() => expect(calls()).toEqual([1, 1]))
  await settle()
  let finish = () => {}
  action = vi.fn(() => new Promise<void>((resolve) => { finish = resolve }))
  fireEvent.click(screen.getByRole('button'))
  // Lands while the first action still hangs, so it must be dropped rather than queued.
  fireEvent.click(screen.getByRole('button'))
  screen.getByText('busy')
  finish()
  // The dropped click gives false at once, so this waits for the result of the first one.
  await waitFor(() => expect(succeeded).toBe(true))
  screen.getByText('free')
  expect(action).toHaveBeenCalledOnce()
  await waitFor(() => expect(calls()).toEqual([2, 2]))
  await settle()
  // Checked again after settling, to catch a second round of reads that comes late.
  expect(calls()).toEqual([2, 2])

  // Neither a refresh for a different app nor the failed action below may cause reads here: the
  // counts stay at 2 and 2.
  refreshSections(scope, ['today'], 'another app')
  action = () => Promise.reject(new NetworkError())
  fireEvent.click(screen.getByRole('button'))
  await waitFor(() => expect(succeeded).toBe(false))
  expect(shownToast.get()).toMatchObject({ text: 'No network connection', error: true })
  expect(calls()).toEqual([2, 2])
})

it('begins an edit with the app as it was just saved, not as it was before', async () => {
  const detail = (description: string) => ({ id: 'a', is_owner: true, description })
  let answer = (_app: object) => {}
  const answers: Answers = { app_detail: detail('old') }
  const { scope } = showView(null, { answers })
  await scope.fetch(appDetailProvider('a'))
  // From here the server's answer hangs until the test gives it, while 'old' is still in the scope
  // that the form is going to use.
  answers.app_detail = () => new Promise((resolve) => { answer = resolve })
  refreshSections(scope, [], 'a')
  showView(<AppFormScreen appId="a" />, { answers, scope })
  await settle()
  // The form must not fill its fields from the outdated copy, or saving would bring the old
  // description back.
  expect(screen.queryByDisplayValue('old')).toBeNull()
  answer(detail('new'))
  await screen.findByDisplayValue('new')
})

// Each row has the link, what the phone answers, and the message expected. The space before
// 'market:' does no harm, and a refused scheme is stopped even though the phone would have said
// true.
it.each([
  ['https://play.google.com/store', true, undefined],
  [' market://details?id=a', true, undefined],
  ['http://example.com', false, 'Could not open the link'],
  ['javascript:alert(1)', true, 'Invalid link'],
  ['intent://x#Intent;end', true, 'Invalid link'],
  ['', true, 'Invalid link'],
])('opens the link %j of a member: works %s, says %s', async (link, opens, text) => {
  const open = vi.spyOn(phone, 'openExternally').mockResolvedValue(opens)
  const Link = () => {
    const openLink = useOpenExternalLink()
    return <button type="button" onClick={() => void openLink(link)}>open</button>
  }
  showView(<Link />)
  fireEvent.click(screen.getByRole('button'))
  await waitFor(() => expect(shownToast.get()?.text).toBe(text))
  // An invalid link never gets as far as the phone; one that the phone fails to open was still
  // tried once.
  expect(open).toHaveBeenCalledTimes(text === 'Invalid link' ? 0 : 1)
})
