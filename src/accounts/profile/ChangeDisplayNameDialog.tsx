/*
 * Lets a member change the display name, in a dialog that shows the fee beforehand and a toast
 * that tells it afterwards. `useRename` opens the dialog and waits for its result; the dialog
 * works out whether the member can pay; `useSubmit` checks the name, sends it and refreshes what
 * depends on it. The result travels back through `onClose`, and closing without one means that
 * nothing was changed.
 */
import { clsx } from 'clsx'
import { type ReactNode, useState } from 'react'
import { MdOutlineCardGiftcard, MdOutlinePayments } from 'react-icons/md'
import { refreshSections } from '../../backend/refresh.ts'
import { useScope } from '../../backend/scope.ts'
import type { UserProfile } from '../../backend/userProfile.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { errorMessageFor } from '../../ui/errorMessages.ts'
import { useAppStrings, useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { communityCreditsProvider } from './communityCredits.ts'
import { changeDisplayName, type DisplayNameChangeResult, longestName, shortestName } from './displayName.ts'
import styles from './profile.module.css'

/** Opens the dialog and tells what the new name cost. `notice`: what else a new name brings with it. */
export function useRename(notice: ReactNode): (profile: UserProfile) => Promise<void> {
  const t = useText()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  return async function renameFromProfile(profile) {
    const result = await dialogs.open<DisplayNameChangeResult>((close) =>
      <ChangeDisplayNameDialog profile={profile} notice={notice} onClose={close} />)
    // Cancelling and submitting the unchanged name both end here, without a toast.
    if (!result) return
    // Fee and balance come from the result of the change, not from the profile the dialog was
    // opened with. A fee of 0 reads as free; a fee of 10 that leaves 40 reads "Name changed (−10
    // points, 40 left)".
    const { fee, points } = result
    showToast(fee < 1
      ? t('Đã đổi tên miễn phí', 'Name changed for free')
      : t(`Đã đổi tên (−${fee} điểm, còn ${points})`, `Name changed (−${fee} points, ${points} left)`))
  }
}

interface ChangeDisplayNameDialogProps {
  profile: UserProfile
  notice?: ReactNode
  /**
   * Called without a result when the name stays as it was.
   */
  onClose: (result?: DisplayNameChangeResult) => void
}

/** The server knows which characters and names are allowed; a refusal shows below the field. */
export function ChangeDisplayNameDialog({ profile, notice, onClose }: ChangeDisplayNameDialogProps) {
  const t = useText()
  const { displayName, nameChanges, nameChangeFee: fee, points } = profile
  const isFirst = nameChanges === 0
  // The first change is free, so it goes through even with 0 points. After that, with a fee of 10,
  // a balance of 10 is enough and 9 is not.
  const canAfford = isFirst || points >= fee
  const [name, setName] = useState(displayName)
  const { busy, error, submitDisplayName } = useSubmit(displayName, onClose)
  // The Enter key in the field gets here without the button, so disabling the button alone
  // wouldn't stop a member who can't pay. Trimming comes first, so that outer spaces count neither
  // in the comparison nor in the length.
  const submit = () => { if (canAfford) void submitDisplayName(name.trim()) }
  return (
    <DialogBody
      title={t('Đổi tên hiển thị', 'Change display name')}
      actions={
        <>
          <Button kind="text" disabled={busy} onClick={() => onClose()}>{t('Hủy', 'Cancel')}</Button>
          <Button busy={busy} disabled={!canAfford} onClick={submit}>
            {isFirst ? t('Đổi tên', 'Rename') : t(`Đổi (−${fee})`, `Rename (−${fee})`)}
          </Button>
        </>
      }
    >
      <div className={styles.dialog}>
        <TextField
          autoFocus label={t('Tên mới', 'New name')} value={name} onChange={setName} maxLength={longestName}
          helper={t('3–24 ký tự: chữ, số, khoảng trắng, _ . -', '3–24 characters: letters, digits, spaces, _ . -')}
          error={error} disabled={busy} enterKeyHint="done" onSubmit={submit}
        />
        {isFirst
          ? (
            <p className={clsx('accent', styles.fee)}>
              <MdOutlineCardGiftcard />{t('Lần đổi đầu tiên: miễn phí', 'First rename: free')}
            </p>
          )
          : (
            <p className={clsx(!canAfford && 'danger', styles.fee)}>
              <MdOutlinePayments className="danger" />
              {t(`Phí: −${fee} điểm (bạn có ${points})`, `Fee: −${fee} points (you have ${points})`)}
            </p>
          )}
        {!canAfford && (
          <p className="body-small danger">{t('Không đủ điểm để đổi tên.', 'Not enough points to rename.')}</p>
        )}
        {notice}
      </div>
    </DialogBody>
  )
}

function useSubmit(currentName: string, onClose: ChangeDisplayNameDialogProps['onClose']) {
  const t = useText()
  const strings = useAppStrings()
  const scope = useScope()
  const [error, setError] = useState<string>()
  // A failure becomes the message below the field. The dialog stays open then, because `onClose`
  // comes only after a successful change.
  const { run, isBusy } = useBusyAction((failure) => setError(errorMessageFor(strings, failure)))

  async function submitDisplayName(name: string) {
    // Compared before the length is checked: an unchanged name closes the dialog without a request
    // or a fee, even if it wouldn't meet the limits.
    if (name === currentName) return onClose()
    // Spares a request that is bound to fail. With a minimum of 3, "  ab  " arrives here as "ab"
    // and is turned down.
    if (name.length < shortestName || name.length > longestName) {
      return setError(t('Tên phải từ 3 đến 24 ký tự', 'Name must be 3–24 characters'))
    }
    await run(async () => {
      // Clears the message of an earlier attempt, so it doesn't stand there while the new one
      // runs.
      setError(undefined)
      const result = await changeDisplayName(name)
      // Also when the dialog is gone by now: the points are.
      refreshSections(scope, ['profile'])
      // The credits are a list of names and may contain the old one. Not awaited, so the dialog
      // needn't stay open for it.
      void scope.refresh(communityCreditsProvider)
      onClose(result)
    })
  }

  return { busy: isBusy(), error, submitDisplayName }
}
