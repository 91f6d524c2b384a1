import { useLayoutEffect } from 'react'
import type { ThemeMode } from '../backend/settings.ts'

const darkDevice = matchMedia('(prefers-color-scheme: dark)')

/** Colours follow the setting, or the device while it says "system". */
export function useTheme(mode: ThemeMode): void {
  useLayoutEffect(() => {
    const apply = () => {
      document.documentElement.dataset.theme = mode === 'system' ? (darkDevice.matches ? 'dark' : 'light') : mode
    }
    apply()
    darkDevice.addEventListener('change', apply)
    return () => darkDevice.removeEventListener('change', apply)
  }, [mode])
}
