/*
 * Drives the form for a new mission through two awkward moments: pictures that are still being
 * prepared while the user goes on, and a form whose answer never came. The helper showForm mounts
 * it with a profile, points and no earlier missions, and a test overrides the answers it cares
 * about. Recorded calls and the preference naming the unanswered form outlast an unmount, which
 * lets the second test compare two forms.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { phone } from '#phone'
import * as compression from '../backend/compression.ts'
import * as memberFiles from '../backend/memberFiles.ts'
import { NetworkError } from '../core/backendErrors.ts'
import { type Answers, callsOf, press, pressInDialog, sees, showView, type } from '../ui/testView.tsx'
import { NewMissionScreen } from './NewMissionScreen.tsx'

/**
 * Stands in for one query chain, link by link; it must end in a promise of empty data.
 */
const settings = { select: () => ({ eq: () => ({ maybeSingle: () => ({ throwOnError: async () => ({ data: {} }) }) }) }) }

const showForm = (answers: Answers = {}) => showView(<NewMissionScreen appId="a" earlier={undefined} otherKinds={null} />, {
  client: { from: () => settings },
  answers: { my_status: { has_profile: true, id: 'me', points: 90_000 }, my_missions: [], create_mission: { id: 'new' }, ...answers },
})

it('takes two pictures at a time, undoes nothing that changes meanwhile, and waits for both', async () => {
  // Holds one resolver for each compression, in the order they began: index 0 is option A, index 1
  // is option B.
  const finish: ((name: number) => Promise<void>)[] = []
  vi.spyOn(phone, 'pickPictures').mockImplementation(async ({ onChosen }) => {
    onChosen?.()
    return [{ name: 'a.jpg', bytes: new Uint8Array([0]) }]
  })
  vi.spyOn(compression, 'compressImageForUpload').mockImplementation(() => new Promise((resolve) => {
    // The number becomes the only byte of the picture, and the storage mock turns it into the
    // address: 1 ends as "picture 1". Wrapping it in act applies the state updates before the test
    // goes on.
    finish.push((name) => act(async () => resolve(new Uint8Array([name]))))
  }))
  vi.spyOn(memberFiles, 'storeProofScreenshot').mockImplementation(async (_, [name]) => ({ path: '', url: `picture ${name}` }))
  const { opened } = showForm()
  const create = () => screen.getByRole<HTMLButtonElement>('button', { name: 'New mission' })
  fireEvent.click(await screen.findByLabelText('A/B'))
  await press('Option A')
  await press('Option B')
  await waitFor(() => expect(finish).toHaveLength(2))
  // Typed between the two picks and their results, so a picture arriving with an outdated copy of
  // the form would wipe the title.
  await type('Mission title', 'Which start page?')
  await finish[0]?.(1)
  expect(create().disabled).toBe(true)
  await finish[1]?.(2)
  await press('New mission')
  await pressInDialog('Create')
  await waitFor(() => expect(opened).toEqual(['/missions/new']))
  expect(callsOf('create_mission')).toMatchObject([{ p_title: 'Which start page?', p_image_a: 'picture 1', p_image_b: 'picture 2' }])
})

it('says what became of a mission whose form was left without an answer, before another one is paid for', async () => {
  const formsSent = () => callsOf('create_mission').map(({ p_form }) => p_form)
  const create = async () => {
    await press('New mission')
    await pressInDialog('Create')
  }
  const offline = () => { throw new NetworkError('cut') }
  const { unmount } = showForm({ create_mission: offline })
  await create()
  await sees('No network connection')
  // The failed call was made twice with the same form name; the first is enough to know it.
  const [sent] = formsSent()
  unmount()

  // Carrying the name of the lost form is what lets the new form recognise this mission as its
  // result.
  const made = { id: 'm', title: 'Review my app', form_id: sent }
  const { opened } = showForm({ my_missions: [made] })
  await press('New mission')
  await sees('"Review my app", which you sent last time, was created after all.')
  await pressInDialog('Cancel')
  // Still the two calls of the first form: cancelling sends nothing. It also clears the kept name,
  // so the next attempt is not questioned again.
  expect(formsSent()).toEqual([sent, sent])
  await create()
  await waitFor(() => expect(opened).toEqual(['/missions/new']))
  expect(formsSent()).toEqual([sent, sent, expect.not.stringContaining(String(sent))])
})
