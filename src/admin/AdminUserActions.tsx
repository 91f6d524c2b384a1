/*
 * Draws the buttons an administrator has for one user and hands each tap to the matching function
 * in actions. What a button says follows the user's present state, so the same place locks or
 * unlocks, gives or takes. The component keeps no state of its own.
 */
import type { ReactNode } from 'react'
import {
  MdAdminPanelSettings, MdLock, MdLockOpen, MdOutlineSavings, MdPhonelinkSetup, MdStarOutline, MdStars,
} from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { Button } from '../ui/controls/Button.tsx'
import type { AdminUserDetail } from './adminUsers.ts'
import styles from './AdminUserScreen.module.css'
import type { UserActions } from './useUserActions.tsx'

interface UserActionButtonsProps {
  user: AdminUserDetail
  actions: UserActions
}

/** Nobody locks or unlocks himself or changes his own role. */
export function UserActionButtons({ user, actions }: UserActionButtonsProps) {
  const isSelf = useSource(userProfileProvider).data?.id === user.id
  const { isBusy } = actions
  // One busy flag disables all the buttons together, so no second action starts from here during
  // the first. The disabled argument adds a reason for a single button, here that the user is the
  // administrator himself.
  const button = (label: string, icon: ReactNode, onClick: () => void, quiet = false, disabled = false, className?: string) => (
    <Button kind={quiet ? 'text' : 'tonal'} icon={icon} disabled={isBusy || disabled} className={className} onClick={onClick}>{label}</Button>
  )
  // The device button needs an ownsDevice of exactly false; undefined means the owner is not
  // known, and then it stays away.
  return (
    <div className={styles.actions}>
      {user.banned
        ? button('Mở khóa', <MdLockOpen />, actions.confirmUnlockUser, false, isSelf)
        : button('Khóa', <MdLock />, actions.lockUser, false, isSelf, styles.lock)}
      {button('Chỉnh điểm', <MdStars />, actions.adjustUserPoints)}
      {button('Chỉnh sao', <MdStarOutline />, actions.adjustUserStars)}
      {button(user.goldBonus === 0 ? 'Tặng thỏi vàng' : 'Thu thỏi vàng', <MdOutlineSavings />, actions.toggleGoldBonus)}
      {button(user.isAdmin ? 'Bỏ admin' : 'Cấp admin', <MdAdminPanelSettings />, actions.toggleAdminRole, true, isSelf)}
      {user.deviceId !== undefined && user.ownsDevice === false
        && button('Gán thiết bị cho người này', <MdPhonelinkSetup />, actions.confirmAssignDevice, true)}
    </div>
  )
}
