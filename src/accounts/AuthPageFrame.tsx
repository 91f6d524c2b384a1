/*
 * Lays out the account pages: a focusable page root, a scrolling column with title and content,
 * and either a back bar or the app logo at the top. The logo mark and the divider can also be used
 * on their own.
 */
import type { ReactNode } from 'react'
import { AppBar } from '../ui/controls/AppBar.tsx'
import { Scroller } from '../ui/controls/Scroller.tsx'
import { useTitleFocus } from '../ui/focus.ts'
import { useText } from '../ui/strings.ts'
import styles from './AuthPageFrame.module.css'

interface AuthPageFrameProps {
  title: string
  subtitle?: string
  /** With the back button in place of the logo. */
  compact?: boolean
  children: ReactNode
}

/**
 * compact decides both ends at once: the bar appears exactly when the logo goes.
 */
export const AuthPageFrame = ({ title, subtitle, compact = false, children }: AuthPageFrameProps) => (
  <div ref={useTitleFocus<HTMLDivElement>()} className={styles.page}>
    {compact && <AppBar back />}
    <Scroller className={styles.scroller}>
      <main className={styles.column}>
        {!compact && <div className={styles.logo}><AppLogoMark size={72} /></div>}
        <h1>{title}</h1>
        {subtitle !== undefined && <p>{subtitle}</p>}
        <div className={styles.content}>{children}</div>
      </main>
    </Scroller>
  </div>
)

/**
 * Corners and digits scale with size: 72 gives a radius of 18 and a font size of 32.4 pixels.
 */
export const AppLogoMark = ({ size }: { size: number }) => (
  <span className={styles.mark} style={{ width: size, height: size, borderRadius: size / 4, fontSize: size * 0.45 }} aria-hidden>
    12
  </span>
)

export const OrDivider = () => <div className={styles.or}>{useText()('hoặc', 'or')}</div>
