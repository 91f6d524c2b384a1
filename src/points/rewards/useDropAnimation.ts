import { useAtomValue } from 'jotai'
import { appSettingsProvider } from '../../backend/settings.ts'
import { isUiToggleOn } from '../../core/kinds.ts'
import { useReducedMotion } from '../../ui/activity.ts'

/** Whether the user wants to see what has been earned fall from the sky. */
export function useDropAnimation(): boolean {
  const isReduced = useReducedMotion()
  return isUiToggleOn(useAtomValue(appSettingsProvider), 'dropAnimation') && !isReduced
}
