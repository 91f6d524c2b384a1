export const panelWidth = 320
/** Of the application in any window that is wider than a phone. */
const phoneWidth = 430
export const handleWidth = 24
export const widerThanPhone = matchMedia(`(min-width: ${phoneWidth + handleWidth}px)`)
export const roomForPanel = matchMedia(`(min-width: ${phoneWidth + panelWidth}px)`)

export interface Place {
  left: string
  width: string
}

/** In a wide window the application is a phone, in the middle together with what stands beside it; else it fills the window. */
export function applicationPlace(isWide: boolean, isDocked: boolean): Place {
  const whole = phoneWidth + (isDocked ? panelWidth : handleWidth)
  return isWide ? { left: `max(0px, (100vw - ${whole}px) / 2)`, width: `${phoneWidth}px` } : { left: '0px', width: '100vw' }
}

export function placeApplication(isWide: boolean, isDocked: boolean): void {
  const { left, width } = applicationPlace(isWide, isDocked)
  // The transform makes the application's fixed elements keep to the phone.
  Object.assign(document.body.style, isWide ? { width, marginLeft: left, transform: 'translate(0)' } : { width: '', marginLeft: '', transform: '' })
  document.documentElement.style.background = isWide ? 'var(--surface-dim)' : ''
}
