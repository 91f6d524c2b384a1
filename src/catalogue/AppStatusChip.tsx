/*
 * Turns an app's status into words and into a coloured chip. The chip takes its icon and colour
 * from a table and its words from appStatusLabel, which can also be called alone with a translate
 * function.
 */
import type { CSSProperties, ReactNode } from 'react'
import { MdPause, MdPlayArrow, MdVerified, MdVisibilityOff } from 'react-icons/md'
import type { AppListing } from '../records/appListing.ts'
import { type Translate, useText } from '../ui/strings.ts'
import styles from './AppStatusChip.module.css'

type WithStatus = Pick<AppListing, 'status'>

/** A state that this version doesn't know is shown as the server names it. */
export function appStatusLabel({ status }: WithStatus, t: Translate): string {
  switch (status) {
    case 'active': return t('Đang test', 'Testing')
    case 'draft': return t('Đang dừng', 'Paused')
    case 'pending': return t('Chờ duyệt', 'Pending review')
    case 'hidden': return t('Bị ẩn (nhiều người không tải được)', 'Hidden (many can’t download)')
    case 'completed': return t('Đã hoàn thành', 'Completed')
    default: return status
  }
}

/**
 * Keyed by plain string, so a status without an entry gives undefined and the chip can fall back
 * to the paused look.
 */
const looks = new Map<string, readonly [icon: ReactNode, color: string]>([
  ['active', [<MdPlayArrow key="icon" />, '#43a047']],
  ['hidden', [<MdVisibilityOff key="icon" />, 'var(--error)']],
  ['completed', [<MdVerified key="icon" />, 'var(--tertiary)']],
])
/**
 * Used for draft and pending, and also for a status that appStatusLabel has no words for.
 */
const pausedLook = [<MdPause key="icon" />, '#e53935'] as const

/**
 * The colour travels as the custom property --status for the stylesheet to use; React's style type
 * doesn't list such properties, hence the cast.
 */
export function AppStatusChip({ app }: { app: WithStatus }) {
  const [icon, color] = looks.get(app.status) ?? pausedLook
  return (
    <span className={styles.chip} style={{ '--status': color } as CSSProperties}>
      {icon}
      {appStatusLabel(app, useText())}
    </span>
  )
}
