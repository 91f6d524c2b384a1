import { useSyncExternalStore } from 'react'

function onThemeChange(listener: () => void): () => void {
  const observer = new MutationObserver(listener)
  observer.observe(document.documentElement, { attributeFilter: ['data-theme'] })
  return () => observer.disconnect()
}

/** For what is painted by scripts; style sheets use the tokens. */
export const useIsDark = (): boolean =>
  useSyncExternalStore(onThemeChange, () => document.documentElement.dataset.theme === 'dark')
