/*
 * An icon button that runs the given refresh by way of useRefresh, as pulling down does.
 */
import { MdRefresh } from 'react-icons/md'
import { useText } from '../strings.ts'
import { useRefresh } from '../useRefresh.ts'
import { IconButton } from './IconButton.tsx'

interface RefreshButtonProps {
  onRefresh: () => Promise<unknown> | void
  /**
   * Set by the parent alone: a running refresh doesn't disable the button here.
   */
  disabled?: boolean
  /** Where a page has one language. */
  label?: string
}

/** Reads the page again. */
export function RefreshButton({ onRefresh, disabled, label }: RefreshButtonProps) {
  const t = useText()
  const refresh = useRefresh(onRefresh)
  return <IconButton icon={<MdRefresh />} label={label ?? t('Tải lại', 'Reload')} disabled={disabled} onClick={() => void refresh()} />
}
