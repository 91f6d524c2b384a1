/*
 * Starts the application. The preferences are opened first because both key steps take them, and
 * the start link and the settings are awaited before React draws, so AppRoot gets its settings
 * already loaded.
 */
import { createRoot } from 'react-dom/client'
import { keepStartLink } from '../accounts/authLinks.ts'
import { refreshAnonKeyFromRemote, resolveAnonKey } from '../backend/anonKey.ts'
import { restoreSession } from '../backend/session.ts'
import { loadAppSettings } from '../backend/settings.ts'
import { openPreferences } from '../platform/preferences.ts'
import { keepFieldsInPlace } from '../ui/focus.ts'
import '../ui/theme/theme.css'
import { AppRoot } from './AppRoot.tsx'

const preferences = await openPreferences()
resolveAnonKey(preferences)
restoreSession()
// Not awaited, so the first drawing doesn't wait for the remote.
void refreshAnonKeyFromRemote(preferences)
await keepStartLink()
keepFieldsInPlace()
const settings = await loadAppSettings()
createRoot(document.getElementById('root')!).render(<AppRoot settings={settings} />)
