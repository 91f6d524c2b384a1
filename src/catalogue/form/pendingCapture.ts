import { logFailure } from '../../core/backendErrors.ts'
import { asObject, type JsonObject, optionalText, optionalTime, textOf } from '../../core/json.ts'
import { openPreferences } from '../../platform/preferences.ts'

/** What an app form held when its owner left it. */
export type PendingCapture = ReturnType<typeof fromJson>

const usefulFor = 15 * 60_000
const isFresh = (json: JsonObject): boolean => {
  const savedAt = optionalTime(json, 'saved_at')
  return savedAt !== undefined && Date.now() - savedAt.getTime() <= usefulFor
}

const toJson = (form: PendingCapture): JsonObject => ({
  app_id: form.appId ?? null,
  play_url: form.playUrl,
  package: form.packageName,
  name: form.name,
  description: form.description,
  optin_url: form.optinUrl,
  icon_url: form.iconUrl,
  screenshot_icon_url: form.screenshotIconUrl ?? null,
  test_username: form.testUsername,
  test_password: form.testPassword,
  saved_at: new Date().toISOString(),
})

const fromJson = (json: JsonObject) => ({
  /** None for an app that isn't posted yet. */
  appId: optionalText(json, 'app_id'),
  playUrl: textOf(json, 'play_url'),
  packageName: textOf(json, 'package'),
  name: textOf(json, 'name'),
  description: textOf(json, 'description'),
  optinUrl: textOf(json, 'optin_url'),
  iconUrl: textOf(json, 'icon_url'),
  screenshotIconUrl: optionalText(json, 'screenshot_icon_url'),
  testUsername: textOf(json, 'test_username'),
  testPassword: textOf(json, 'test_password'),
})

/** Memory of the form is a help: when it fails, the form goes on without. */
async function attempt<T>(operation: string, run: () => Promise<T>): Promise<T | undefined> {
  try {
    return await run()
  } catch (error) {
    logFailure(operation, error)
    return undefined
  }
}

const captureKey = 'pending_play_capture'

/** Before the owner goes to the store for a screenshot: the system may end the application meanwhile. */
export const savePendingCapture = (form: PendingCapture): Promise<void> =>
  attempt('PendingCapture.save', async () => (await openPreferences()).set(captureKey, toJson(form)))

export const clearPendingCapture = (): Promise<void> =>
  attempt('PendingCapture.clear', async () => (await openPreferences()).remove(captureKey))

/** The form that the owner left for the store less than 15 minutes ago; an older one is forgotten. */
export const loadPendingCapture = (): Promise<PendingCapture | undefined> =>
  attempt('PendingCapture.load', async () => {
    const preferences = await openPreferences()
    const stored = preferences.get(captureKey)
    if (stored === undefined) return undefined
    const json = asObject(stored, captureKey)
    if (isFresh(json) && textOf(json, 'package') !== '') return fromJson(json)
    await preferences.remove(captureKey)
    return undefined
  })

const draftsKey = 'app_form_drafts'
const draftName = (userId: string, appId: string | undefined) => `${userId} ${appId ?? 'new'}`

async function changeDrafts(userId: string, appId: string | undefined, draft: PendingCapture | undefined): Promise<void> {
  const preferences = await openPreferences()
  const stored = Object.entries(asObject(preferences.get(draftsKey) ?? {}))
  const others = stored.filter(([name, json]) => name !== draftName(userId, appId) && isFresh(asObject(json)))
  const kept = draft ? [...others, [draftName(userId, appId), toJson(draft)]] : others
  if (kept.length > 0) await preferences.set(draftsKey, Object.fromEntries(kept))
  else if (stored.length > 0) await preferences.remove(draftsKey)
}

/** A form that was left without saving: whoever opens it again within 15 minutes finds what was typed. */
export const keepFormDraft = (userId: string, draft: PendingCapture): Promise<void> =>
  attempt('AppFormDraft.save', () => changeDrafts(userId, draft.appId, draft))

export const dropFormDraft = (userId: string, appId: string | undefined): Promise<void> =>
  attempt('AppFormDraft.clear', () => changeDrafts(userId, appId, undefined))

export const loadFormDraft = (userId: string, appId: string | undefined): Promise<PendingCapture | undefined> =>
  attempt('AppFormDraft.load', async () => {
    const drafts = asObject((await openPreferences()).get(draftsKey) ?? {})
    const stored = drafts[draftName(userId, appId)]
    return stored !== undefined && isFresh(asObject(stored)) ? fromJson(asObject(stored)) : undefined
  })
