/*
 * Draws a row of tabs and marks the one whose value equals `value`. It keeps no state of its own:
 * a press goes to `onChange`, and the mark moves when the caller passes the new value back.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { Badge, type BadgeValue } from './Badge.tsx'
import styles from './NavigationBar.module.css'

interface NavigationBarProps<Value extends string | number> {
  label: string
  value: Value
  items: readonly {
    /**
     * Also the React key, so no two items may share it.
     */
    value: Value
    label: string
    icon: ReactNode
    /**
     * Without one, `icon` stays while the tab is selected.
     */
    selectedIcon?: ReactNode
    badge?: BadgeValue
    badgeColor?: string
  }[]
  /** Also called for the tab that is already shown, for example to scroll it to its top. */
  onChange: (value: Value) => void
}

export function NavigationBar<Value extends string | number>({ label, value, items, onChange }: NavigationBarProps<Value>) {
  return (
    <nav aria-label={label} className={styles.bar} data-toast-floor>
      {items.map((item) => {
        // Compared strictly: a number never matches its string, and a `value` that no item has
        // leaves every tab unmarked.
        const selected = item.value === value
        return (
          <button
            key={item.value} type="button" aria-current={selected ? 'page' : undefined}
            className={clsx(styles.item, selected && styles.selected)} onClick={() => onChange(item.value)}
          >
            <span className={clsx('pressable', styles.icon)}>
              <Badge value={item.badge} color={item.badgeColor}>{selected ? item.selectedIcon ?? item.icon : item.icon}</Badge>
            </span>
            <span className={clsx('ellipsis', styles.label)}>{item.label}</span>
          </button>
        )
      })}
    </nav>
  )
}
