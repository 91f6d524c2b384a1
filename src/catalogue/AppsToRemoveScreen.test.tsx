/*
 * Tests the screen of paused apps in the three roles it serves: member, owner and administrator.
 * The tests render the screen with canned server answers, press what a user would press, then
 * check the text, the toast or the recorded server calls. The role comes from the data alone:
 * is_owner on an item, is_admin on the list.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, it } from 'vitest'
import type { JsonObject } from '../core/json.ts'
import { shownToast } from '../ui/controls/toast.ts'
import { callsOf, press, pressInDialog, showView } from '../ui/testView.tsx'
import { AppsToRemoveScreen } from './AppsToRemoveScreen.tsx'

const toast = (text: string) => waitFor(() => expect(shownToast.get()?.text).toBe(text))
/**
 * The extra answers are spread last, so a test can add calls or replace the bundle itself.
 */
const show = (cleanup: JsonObject, answers = {}) =>
  showView(<AppsToRemoveScreen />, { answers: { today_bundle_lite: { today_apps: [], production_apps: [], cleanup }, ...answers } })
const apps = [
  { id: 'a', name: 'Installed one', owner_name: 'An', days_paused: 14, installed_by_me: true, install_count: 3 },
  { id: 'b', name: 'Other one', owner_name: 'Bo', days_paused: 13 },
]

it('shows members what they have installed, and all else when asked', async () => {
  show({ items: apps })
  await screen.findByText('Installed one')
  // Nothing is installed from the second app, nothing is owned and the user is no administrator,
  // so the row, the heading and the purge card must all be absent.
  expect([screen.queryByText('Other one'), screen.queryByText('Your apps'), screen.queryByText(/chỉ admin bấm/)]).toEqual([null, null, null])
  fireEvent.click(screen.getByRole('radio', { name: 'All' }))
  await screen.findByText('Other one')
  // There is a single Uninstall button even with both apps listed, since only the first one is
  // installed by the user.
  await press('Uninstall')
  await toast('Couldn’t open the uninstall screen — remove it in Settings → Apps.')
})

it('lets owners delete what is theirs', async () => {
  show({ items: [{ id: 'c', name: 'Mine', is_owner: true, days_paused: 3 }] }, { delete_app: { notified: 0 } })
  await screen.findByText('App paused: you’ve been inactive')
  // The user's own app doesn't count among the paused ones, so that part stays empty although the
  // list has an item.
  await screen.findByText('Nothing for you to uninstall')
  await press('Delete my app')
  await screen.findByText(/No one is currently installed\.$/)
  await pressInDialog('Delete app')
  await waitFor(() => expect(callsOf('delete_app')).toEqual([{ p_app: 'c' }]))
})

it('lets administrators purge what has been paused long enough, and says what stays and why', async () => {
  show({ items: apps, is_admin: true }, { admin_purge_inactive_apps: { deleted: 3, blocked: [{ name: 'Other one', reason: 'busy' }] } })
  await screen.findByText('Other one')
  // With a limit of 14 days, the app paused for 14 days counts and the one paused for 13 doesn't,
  // which makes 1 app.
  await press(/1 app · chỉ admin bấm/)
  await screen.findByText('Xóa 1 app dừng ≥ 14 ngày?')
  await pressInDialog('Xóa 1 app')
  await toast('Đã xóa 3 app · bỏ qua 1: Other one (busy)')
  expect(callsOf('admin_purge_inactive_apps')).toEqual([{ p_min_days: 14 }])
})
