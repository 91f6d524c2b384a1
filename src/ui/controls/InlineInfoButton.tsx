import { MdInfoOutline } from 'react-icons/md'
import styles from './InlineInfoButton.module.css'
import { tooltipProps } from './tooltip.ts'

/** A small ⓘ at the end of a text, which explains it. */
export const InlineInfoButton = ({ label, onClick }: { label: string; onClick: () => void }) => (
  <button type="button" aria-label={label} className={`pressable ${styles.button}`} onClick={onClick} {...tooltipProps(label)}>
    <MdInfoOutline />
  </button>
)
