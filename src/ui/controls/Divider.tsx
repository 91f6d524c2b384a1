import styles from './Divider.module.css'

/** `inset` is the space left free at the start, for lists with icons. */
export const Divider = ({ inset = 0 }: { inset?: number }) => (
  <hr className={styles.divider} style={{ marginLeft: inset }} />
)
