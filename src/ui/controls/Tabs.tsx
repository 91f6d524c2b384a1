import { Tabs as BaseTabs } from '@base-ui/react/tabs'
import { clsx } from 'clsx'
import { type ReactNode, useEffect, useRef } from 'react'
import { Badge, type BadgeValue } from './Badge.tsx'
import styles from './Tabs.module.css'

interface TabsProps<Value extends string | number> {
  label?: string
  value: Value
  options: readonly { value: Value; label: ReactNode; icon?: ReactNode; badge?: BadgeValue }[]
  /** Tabs as wide as their texts, in a row that scrolls sideways. */
  scrollable?: boolean
  onChange: (value: Value) => void
}

/** The row of tabs alone; the caller shows what belongs to the chosen one. */
export function Tabs<Value extends string | number>({ label, value, options, scrollable = false, onChange }: TabsProps<Value>) {
  const list = useRef<HTMLDivElement>(null)
  // Pages and swipes choose tabs that no finger has brought into view, and counts that come later push them out again.
  useEffect(() => {
    const row = scrollable ? list.current : null
    const chosen = row?.querySelector<HTMLElement>('[aria-selected=true]')
    if (!row || !chosen) return
    const widths = new ResizeObserver(() => {
      const { offsetLeft, offsetWidth } = chosen
      row.scrollLeft = Math.min(offsetLeft, Math.max(row.scrollLeft, offsetLeft + offsetWidth - row.clientWidth))
    })
    for (const part of [row, ...row.children]) widths.observe(part)
    return () => widths.disconnect()
  }, [value, scrollable])
  return (
    <BaseTabs.Root value={value} onValueChange={(chosen) => onChange(chosen as Value)}>
      <BaseTabs.List ref={list} aria-label={label} className={clsx(styles.list, scrollable && styles.scrollable)}>
        {options.map((option) => (
          <BaseTabs.Tab key={option.value} value={option.value} className={clsx('pressable', styles.tab)}>
            {option.icon}
            <span className="ellipsis">{option.label}</span>
            <Badge value={option.badge} />
          </BaseTabs.Tab>
        ))}
        <BaseTabs.Indicator className={styles.indicator} />
      </BaseTabs.List>
    </BaseTabs.Root>
  )
}
