/*
 * Opens dialogs, sheets and toasts from buttons. The async helpers share one pattern: a click
 * opens something through useDialogs, the helper waits for the promise to settle, and the result
 * decides which toast appears. Content passed to open or openSheet receives a close function, and
 * what that function is called with becomes the awaited result. Click handlers put void before the
 * promises, since nothing waits for them there.
 */
import { useState } from 'react'
import { MdLock } from 'react-icons/md'
import { Button } from '../controls/Button.tsx'
import { DialogBody } from '../controls/DialogBody.tsx'
import { useDialogs } from '../controls/dialogs.tsx'
import { ListTile } from '../controls/ListTile.tsx'
import { TextField } from '../controls/TextField.tsx'
import { useToast } from '../controls/toast.ts'
import { Group } from './Group.tsx'

export function DialogsSection() {
  const dialogs = useDialogs()
  const { showToast, showErrorToast } = useToast()

  // Both answers lead to a toast, and both toasts carry the same Undo label; the answer changes
  // just the message.
  const remove = async () => {
    const confirmed = await dialogs.confirm({
      title: 'Delete this report?', body: 'Its screenshots go too. This can’t be undone.', confirmLabel: 'Delete', danger: true,
    })
    showToast(confirmed ? 'Deleted' : 'Kept', { action: 'Undo' })
  }
  // The dialog's close function is handed on as onDone. Cancel calls it without a value, so
  // undefined means "no new name" and no greeting is shown; saving "Linh" shows "Hello, Linh".
  const rename = async () => {
    const name = await dialogs.open<string>((close) => <RenameDialog onDone={close} />)
    if (name !== undefined) showToast(`Hello, ${name}`)
  }
  // Each row closes the sheet with its own label, so the label is at once the React key, the
  // visible text and the result. A tap on Camera ends in the toast "Camera".
  const choose = async () => {
    const choice = await dialogs.openSheet<string>((close) => (
      <DialogBody title="Add a screenshot" flush>
        {['Camera', 'Gallery', 'Remove'].map((label) => <ListTile key={label} title={label} onClick={() => close(label)} />)}
      </DialogBody>
    ))
    if (choice !== undefined) showToast(choice)
  }
  // Forty numbered paragraphs make the content tall. The button closes without a value, as no
  // caller reads a result.
  const read = () => dialogs.openSheet((close) => (
    <DialogBody title="The rules" actions={<Button onClick={() => close()}>I agree</Button>}>
      {Array.from({ length: 40 }, (_, index) => <p key={index}>{index + 1}. Keep each app installed for fourteen days.</p>)}
    </DialogBody>
  ))

  return (
    <>
      <Group title="Dialogs">
        <Button onClick={() => void remove()}>Confirm</Button>
        <Button onClick={() => void dialogs.alert({ icon: <MdLock />, title: 'Account locked', body: 'Until 20:00 today.' })}>Alert</Button>
        <Button onClick={() => void rename()}>With a field</Button>
        <Button kind="tonal" onClick={() => void choose()}>Sheet with choices</Button>
        <Button kind="tonal" onClick={() => void read()}>Tall sheet</Button>
        {(['vouching', 'escrow', 'donation'] as const).map((palette) => (
          <Button key={palette} kind="outlined" onClick={() => void dialogs.confirm({ title: `The ${palette} colours`, body: 'A palette of its own.', palette })}>
            {palette}
          </Button>
        ))}
      </Group>
      <Group title="Toasts">
        <Button kind="outlined" onClick={() => showToast('You got 2 \uE000 for this report')}>Note with a gem</Button>
        <Button kind="outlined" onClick={() => showErrorToast(new Error('unknown'))}>Error</Button>
      </Group>
    </>
  )
}

/**
 * Keeps the draft name to itself and reports through onDone alone, so the opener learns nothing
 * until the dialog ends.
 */
function RenameDialog({ onDone }: { onDone: (name?: string) => void }) {
  const [name, setName] = useState('Linh')
  return (
    <DialogBody
      title="Your name"
      actions={(
        <>
          <Button kind="text" onClick={() => onDone()}>Cancel</Button>
          <Button disabled={name.trim() === ''} onClick={() => onDone(name)}>Save</Button>
        </>
      )}
    >
      <TextField label="Name" autoFocus value={name} onChange={setName} maxLength={30} onSubmit={() => onDone(name)} />
    </DialogBody>
  )
}
