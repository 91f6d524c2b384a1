/*
 * Gives the page about one member its handlers for changing that member, together with a busy
 * flag. A handler first asks in a dialog, and giving up there ends it with nothing sent. A
 * confirmed change goes through runAdminUserAction, which awaits the backend call, refreshes the
 * member and then shows a toast. The amounts in the dialogs and the direction of the toggles come
 * from the detail passed in, so they are as current as the last load.
 */
import { useScope } from '../backend/scope.ts'
import { isOutcomeUnknown } from '../core/backendErrors.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { adjustPoints, adjustStars, assignDevice, releaseDevice, setGoldBonus, setUserBan, setUserRole } from './adminCalls.ts'
import { showAdminConfirmDialog } from './adminParts.tsx'
import { type AdminUserDetail, refreshAdminUser } from './adminUsers.ts'
import { AdjustAmountDialog, type Adjustment, LockDurationDialog } from './UserActionDialogs.tsx'

/**
 * Derived from the hook, so a handler added to its return value appears here by itself.
 */
export type UserActions = ReturnType<typeof useUserActions>

/** What an administrator may do to a member: one action at a time, each asked for in a dialog. */
export function useUserActions({ id, displayName: name, points, playStars, goldBonus, isAdmin, deviceId = '' }: AdminUserDetail) {
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast, showErrorToast } = useToast()
  // When a call throws, the refresh and the success toast in runAdminUserAction are skipped, so a
  // failure becomes visible through this callback.
  const { run, isBusy } = useBusyAction((error) => {
    showErrorToast(error)
    // The call may have arrived: nobody should correct the same thing twice.
    if (isOutcomeUnknown(error)) refreshAdminUser(scope, id)
  })

  // The refresh has to follow the awaited call, or it could read the member as they were before
  // the change. Leave out success when the action shows its own toast, as adjust does.
  const runAdminUserAction = (action: () => Promise<unknown>, success?: string) => run(async () => {
    await action()
    refreshAdminUser(scope, id)
    if (success !== undefined) showToast(success)
  })

  async function confirmUnlockUser() {
    if (!await showAdminConfirmDialog(dialogs, 'Mở khóa', `Mở khóa ${name}?`)) return
    await runAdminUserAction(() => setUserBan(id, false), 'Đã mở khóa')
  }

  async function lockUser() {
    const days = await dialogs.open<number>((close) => <LockDurationDialog name={name} onChoose={close} />)
    // Compared with undefined because 0 is a choice too: 7 is sent as 7, while 0 is sent as null.
    // A plain truth test would drop the 0.
    if (days !== undefined) await runAdminUserAction(() => setUserBan(id, true, days > 0 ? days : null), `Đã khóa ${name}`)
  }

  // Serves both points and stars. The send function must resolve to the amount left after the
  // change, because the toast prints it.
  async function adjust(what: 'điểm' | 'sao', current: number, send: typeof adjustPoints, note: string, example: string) {
    const typed = await dialogs.open<Adjustment>((close) => (
      <AdjustAmountDialog
        title={`Chỉnh ${what} ${name} (hiện ${current})`} amountLabel={`Số ${what} (+ cộng, − trừ)`} amountHint={example}
        noteLabel={`Lý do (user sẽ thấy trong ${note})`} onClose={close}
      />
    ))
    if (!typed) return
    const delta = readSignedInt(typed.amount)
    // Zero parses well but would change nothing, so it is refused with the same message as
    // unreadable text.
    if (delta === undefined || delta === 0) return showToast(`Số ${what} không hợp lệ`, { error: true })
    await runAdminUserAction(async () => {
      // The toast needs the returned balance, so it is shown in here and not through success. A
      // delta of 20 is written "+20"; -10 already carries its sign.
      const left = await send(id, delta, typed.note)
      showToast(`${delta > 0 ? '+' : ''}${delta} → ${name} còn ${left} ${what}`)
    })
  }

  async function toggleGoldBonus() {
    // Just the exact value 0 leads to giving; with any other amount the same button takes the
    // bonus back.
    const gives = goldBonus === 0
    const message = 'Thỏi vàng hiện dưới avatar ở bảng xếp hạng. User sẽ nhận thông báo.'
    const isSure = gives
      ? await showAdminConfirmDialog(dialogs, 'Tặng', `Tặng ${name} 1 thỏi vàng?`, { message })
      : await showAdminConfirmDialog(dialogs, 'Thu lại', `Thu lại thỏi vàng đã tặng ${name}?`, { message })
    if (isSure) await runAdminUserAction(() => setGoldBonus(id, gives), gives ? `Đã tặng ${name} 1 thỏi vàng` : 'Đã thu lại thỏi vàng')
  }

  async function toggleAdminRole() {
    // The role passed in decides both the question and the new role, so the two conditions on
    // isAdmin must stay in step.
    const isSure = isAdmin
      ? await showAdminConfirmDialog(dialogs, 'Bỏ admin', `Bỏ quyền admin của ${name}?`)
      : await showAdminConfirmDialog(dialogs, 'Cấp admin', `Cấp quyền admin cho ${name}?`, {
        destructive: true, message: 'Admin duyệt ảnh, khóa user, chỉnh điểm, sửa cấu hình và không bị chặn thiết bị.',
      })
    if (isSure) await runAdminUserAction(() => setUserRole(id, isAdmin ? 'member' : 'admin'), 'Đã đổi vai trò')
  }

  async function confirmAssignDevice() {
    const message = `Các tài khoản khác trên máy ${deviceId} sẽ bị chặn nộp/cài/bỏ phiếu.`
    if (!await showAdminConfirmDialog(dialogs, 'Gán', `Gán thiết bị cho ${name}?`, { message })) return
    await runAdminUserAction(() => assignDevice(deviceId, id), 'Đã gán thiết bị')
  }

  // Takes the device from the caller, not deviceId from the member's detail, so it also works for
  // another device.
  async function confirmReleaseDevice(device: string) {
    const message = `Thiết bị ${device} sẽ không thuộc ai. Tài khoản mở app tiếp theo trên máy này sẽ thành chủ.`
    if (!await showAdminConfirmDialog(dialogs, 'Thả', 'Thả thiết bị?', { message })) return
    await runAdminUserAction(() => releaseDevice(device), 'Đã thả thiết bị')
  }

  // The void wrappers let these serve as click handlers: they return nothing, and no event object
  // reaches the functions behind them.
  return {
    isBusy: isBusy(),
    confirmUnlockUser: () => void confirmUnlockUser(),
    lockUser: () => void lockUser(),
    adjustUserPoints: () => void adjust('điểm', points, adjustPoints, 'sổ điểm + thông báo', 'vd 20 hoặc -10'),
    adjustUserStars: () => void adjust('sao', playStars, adjustStars, 'thông báo', 'vd 1 hoặc -1'),
    toggleGoldBonus: () => void toggleGoldBonus(),
    toggleAdminRole: () => void toggleAdminRole(),
    confirmAssignDevice: () => void confirmAssignDevice(),
    confirmReleaseDevice: (device: string) => void confirmReleaseDevice(device),
  }
}

/** "−15" and "-15" alike; nothing for a fraction, a word or more digits than a number holds. */
function readSignedInt(text: string): number | undefined {
  // Number can't read the typographic minus, so "−15" first becomes "-15". The pattern then
  // demands digits, because Number("") would be 0; "1.5" fails there as well. 9007199254740993
  // passes the pattern but not the safe integer check.
  const plain = text.trim().replaceAll('−', '-')
  return /^[-+]?\d+$/.test(plain) && Number.isSafeInteger(Number(plain)) ? Number(plain) : undefined
}
