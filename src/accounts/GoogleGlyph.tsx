/*
 * Draws a letter G as decoration that screen readers skip.
 */
import styles from './GoogleGlyph.module.css'

export const GoogleGlyph = () => <span className={styles.glyph} aria-hidden>G</span>
