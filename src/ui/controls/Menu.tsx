/*
 * Opens a list of actions from a button, on top of Base UI's menu. Whether it is open is kept here
 * and handed to the library, because two sides change it: the library through `onOpenChange`, and
 * the back handler.
 */
import { Menu as BaseMenu } from '@base-ui/react/menu'
import { clsx } from 'clsx'
import { useState, type ReactElement, type ReactNode } from 'react'
import { MdCheck, MdMoreVert } from 'react-icons/md'
import { useBackHandler } from '../navigation.ts'
import styles from './Menu.module.css'

export interface MenuItem {
  label: ReactNode
  icon?: ReactNode
  /** For choices: shows a tick. */
  checked?: boolean
  danger?: boolean
  disabled?: boolean
  /**
   * The library closes the menu after a click on an item, so the handler need not.
   */
  onClick: () => void
}

interface MenuProps {
  /** Accessible name of the button. */
  label: string
  /** `false` leaves an item out. */
  items: readonly (MenuItem | false)[]
  /** Without one: three dots. */
  icon?: ReactNode
  /** Another element that opens the menu. */
  trigger?: ReactElement
}

/**
 * A given `trigger` is rendered as the button itself: it gets the label, but neither `icon` nor
 * the built-in class. Items left out as `false` still use up their index, so the others keep their
 * keys: in `[a, false, c]`, `c` has key 2 whether or not the second is there.
 */
export function Menu({ label, items, icon = <MdMoreVert />, trigger }: MenuProps) {
  const [isOpen, setOpen] = useState(false)
  // Needs the state held here: going back has to close the menu without any event from the
  // library.
  useBackHandler(isOpen, () => setOpen(false))
  return (
    <BaseMenu.Root open={isOpen} onOpenChange={setOpen} modal={false}>
      <BaseMenu.Trigger
        aria-label={label} className={trigger ? undefined : clsx('pressable', styles.trigger)} render={trigger}
      >
        {trigger ? undefined : icon}
      </BaseMenu.Trigger>
      <BaseMenu.Portal>
        <BaseMenu.Positioner align="end" sideOffset={4} collisionPadding={8} className={styles.positioner}>
          <BaseMenu.Popup className={styles.popup}>
            {items.map((item, index) => item && (
              <BaseMenu.Item
                // The items of a menu keep their places.
                // oxlint-disable-next-line react/no-array-index-key
                key={index} disabled={item.disabled} onClick={item.onClick}
                className={clsx(styles.item, item.danger === true && styles.danger)}
              >
                {item.icon !== undefined && <span className={styles.icon}>{item.icon}</span>}
                <span className={styles.label}>{item.label}</span>
                {item.checked === true && <MdCheck className={styles.icon} />}
              </BaseMenu.Item>
            ))}
          </BaseMenu.Popup>
        </BaseMenu.Positioner>
      </BaseMenu.Portal>
    </BaseMenu.Root>
  )
}
