import { host, hostEvent } from './host.ts'

const page = document.documentElement

/** The page reaches under the system's bars: the host tells how far, and draws their icons to suit the page's colours. */
export function fitIntoWindow(): void {
  hostEvent('insets')((insets) => {
    for (const [side, width] of Object.entries(insets)) page.style.setProperty(`--safe-area-inset-${side}`, `${width}px`)
  })
  new MutationObserver(() => void host.showDarkBars({ value: page.dataset.theme === 'dark' }))
    .observe(page, { attributeFilter: ['data-theme'] })
}
