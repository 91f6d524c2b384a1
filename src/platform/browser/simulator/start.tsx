import { createRoot } from 'react-dom/client'
import { loadGallery } from './gallery.ts'
import { followPushMessages } from './pushConnection.ts'
import { SimulatedPhoneView } from './views/SimulatedPhoneView.tsx'
import panelStyle from './views/panel.css?inline'
import screensStyle from './views/screens.css?inline'
import phoneStyle from './views/simulatedPhone.css?inline'

/**
 * The phone's own views live in a frame beside the page: no style, focus trap, dialog or key
 * handler of the application reaches them, and none of theirs reaches the application.
 */
export async function showSimulatedPhone(): Promise<void> {
  const frame = document.createElement('iframe')
  frame.title = 'Simulated phone'
  frame.srcdoc = '<!doctype html><html lang="en"><head><meta charset="utf-8"></head><body></body></html>'
  frame.style.cssText = 'position: fixed; inset: 0; width: 100%; height: 100%; border: 0; z-index: 2147483000;'
    + 'color-scheme: light; clip-path: inset(100%)'
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }))
  document.documentElement.append(frame)
  await loaded
  const page = frame.contentDocument
  if (!page) return
  page.head.append(Object.assign(page.createElement('style'), { textContent: phoneStyle + panelStyle + screensStyle }))
  void loadGallery().then(() => import('./bankCode.ts')).then(({ addBankCode }) => addBankCode())
  void followPushMessages()

  let focusedBefore: HTMLElement | undefined
  document.addEventListener('focusout', ({ target }) => {
    if (target instanceof HTMLElement && target !== frame) focusedBefore = target
  })

  function showArea(clipPath: string) {
    frame.style.clipPath = clipPath
    if (clipPath === 'none' || document.activeElement !== frame) return
    // The application is back in front, and keys belong to what had them.
    window.focus()
    focusedBefore?.focus({ preventScroll: true })
  }
  createRoot(page.body).render(<SimulatedPhoneView showArea={showArea} />)
}
