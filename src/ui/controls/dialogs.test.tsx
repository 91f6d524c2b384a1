/*
 * Tests dialogs together with the page that opens them, and the number field that uses one. `show`
 * renders a component inside the providers it needs and hands out the `Dialogs` object, so a test
 * can open a dialog from outside React and await its answer. A fake navigation collects the "back"
 * handlers in a shared array, which lets tests trigger "back" and check that handlers are removed
 * again.
 */
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { type ReactNode, useEffect, useState } from 'react'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { VisibleContext } from '../activity.ts'
import { NavigationContext, type Navigation } from '../navigation.ts'
import { StringsProvider } from '../strings.ts'
import { DialogHost, type Dialogs, useDialogs } from './dialogs.tsx'
import { showTextPromptDialog } from './Prompts.tsx'
import { SteppedNumberField } from './SteppedNumberField.tsx'

// Loads this module before the first test, so that a later import finds it ready.
beforeAll(() => import('./DialogFrames.tsx'))
afterEach(cleanup)

const backHandlers: (() => void)[] = []
const navigation: Navigation = {
  push: () => Promise.resolve(undefined),
  go: vi.fn(),
  replace: vi.fn(),
  pop: vi.fn(),
  canPop: () => false,
  // The returned function removes the handler again, as the real contract expects; an empty array
  // therefore proves that closed or hidden dialogs have let go of "back".
  interceptBack(handler) {
    backHandlers.push(handler)
    return () => void backHandlers.splice(backHandlers.indexOf(handler), 1)
  },
}

/**
 * `putOnTop` renders the same tree with another visibility, so state inside the page survives, as
 * it would when another page covers it.
 */
function show(children: ReactNode, { onTop = true } = {}) {
  let dialogs: Dialogs | undefined
  const Caller = () => {
    const found = useDialogs()
    // `render` runs effects before it returns, so `dialogs` is set by the time it is checked
    // below.
    useEffect(() => { dialogs = found }, [found])
    return children
  }
  const page = (isOnTop: boolean) => (
    <StringsProvider locale="en">
      <NavigationContext value={navigation}>
        <VisibleContext value={isOnTop}><DialogHost><Caller /></DialogHost></VisibleContext>
      </NavigationContext>
    </StringsProvider>
  )
  const { rerender, unmount } = render(page(onTop))
  if (!dialogs) throw new Error('no dialogs')
  return { dialogs, unmount, putOnTop: (isOnTop: boolean) => rerender(page(isOnTop)) }
}

const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

it('settles a question by its buttons and by "back"', async () => {
  const { dialogs } = show(null)
  // The promise is kept and awaited only after the answer, since it stays open until the dialog is
  // settled.
  const ask = async (answer: () => void) => {
    const asked = dialogs.confirm({ title: 'Delete?', confirmLabel: 'Delete' })
    await screen.findByRole('dialog', { name: 'Delete?' })
    act(answer)
    return asked
  }
  expect(await ask(() => press('Delete'))).toBe(true)
  expect(await ask(() => press('Cancel'))).toBe(false)
  expect(await ask(() => backHandlers.at(-1)?.())).toBe(false)
  expect(backHandlers).toEqual([])
})

it('belongs to its page: hidden beneath another one, gone with it', async () => {
  const { dialogs, putOnTop, unmount } = show(null)
  const asked = dialogs.open<string>(() => <input aria-label="Name" defaultValue="Mai" />)
  // Typing replaces the default value, so finding "Linh" later shows that the input was kept, not
  // built anew.
  fireEvent.change(await screen.findByRole('textbox'), { target: { value: 'Linh' } })
  putOnTop(false)
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  // A hidden dialog must not catch "back", which then belongs to the page above.
  expect(backHandlers).toEqual([])
  putOnTop(true)
  expect((await screen.findByRole<HTMLInputElement>('textbox')).value).toBe('Linh')
  unmount()
  // Leaving the page settles an open question with undefined, so its caller does not wait forever.
  // A question asked afterwards is answered with false at once.
  expect(await asked).toBeUndefined()
  expect(await dialogs.confirm({ title: 'Too late' })).toBe(false)
})

it('gives a prompted text back exactly as typed', async () => {
  const { dialogs } = show(null)
  // The spaces around the text are the point: trimming would make the last expectation fail.
  const asked = showTextPromptDialog(dialogs, { title: 'Lời nhắn', hint: 'Gõ', confirmLabel: 'Xong', maxLength: 9, initialText: ' abc ' })
  await screen.findByRole('dialog')
  press('Xong')
  expect(await asked).toBe(' abc ')
})

/**
 * Keeps the value like a real caller, so that each report comes back to the field as its new
 * number.
 */
function Amount({ start, report }: { start: number; report: (value: number) => void }) {
  const [value, setValue] = useState(start)
  return (
    <SteppedNumberField
      label="Testers" value={value} minimum={0} maximum={100} step={5} editable
      onChange={(next) => { report(next); setValue(next) }}
    />
  )
}

it('steps a number within its bounds, and takes a typed one off the grid', async () => {
  const report = vi.fn()
  show(<Amount start={98} report={report} />)
  press('More')
  // 98 plus 5 would be 103, which the maximum cuts to 100.
  expect(report).toHaveBeenLastCalledWith(100)
  press('More')
  // At the maximum the button is disabled, so the second press reports nothing.
  expect(report).toHaveBeenCalledTimes(1)
  // 7 stays 7 although the step is 5, because `snaps` is not set; both large numbers end at 100.
  for (const [typed, reported] of [['9999', 100], ['7', 7], ['1234567890', 100]] as const) {
    fireEvent.click(screen.getByRole('button', { name: /^\d+$/ }))
    fireEvent.change(await screen.findByRole('textbox', { name: 'From 0 to 100' }), { target: { value: typed } })
    await act(async () => press('OK'))
    expect(report).toHaveBeenLastCalledWith(reported)
  }
  const opener = screen.getByRole('button', { name: '100' })
  opener.focus()
  fireEvent.click(opener)
  fireEvent.change(await screen.findByRole('textbox'), { target: { value: '' } })
  await act(async () => press('OK'))
  // One report from the first press and three from the typed numbers; the emptied field adds none.
  expect(report).toHaveBeenCalledTimes(4)
  // Focus has to return to the button that opened the dialog, or keyboard users would lose their
  // place.
  await waitFor(() => expect(document.activeElement).toBe(opener))
})
