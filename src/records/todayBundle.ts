/*
 * Fetches the home's bundle through one source, from which the atoms at the end each take a part,
 * so they share a single answer. A fetch tries the compact bundle, then the full one, then the
 * separate procedures, and moves on only when the backend lacks the procedure. The last raw bundle
 * is kept in a memo, or read from the disk cache, to tell the backend which entries needn't be
 * sent again.
 */
import { atom } from 'jotai'
import { callProcedure } from '../backend/client.ts'
import { readDiskCache } from '../backend/diskCache.ts'
import type { Scope } from '../backend/scope.ts'
import { signatureOf, type SignedInUser } from '../backend/session.ts'
import { mapAsync, source } from '../backend/source.ts'
import { TodayLiteMiss } from '../core/appErrors.ts'
import { BackendError } from '../core/backendErrors.ts'
import { asObject, type JsonObject } from '../core/json.ts'
import { cachedEntryHashes, expandCompactTodayBundle, indexFullTodayEntries } from './compactBundle.ts'
import { parseTodayBundle, type TodayBundle } from './todayBundleRecord.ts'

/** The last bundle in full, so that the next one need only bring what has changed. */
interface TodayBundleMemo {
  signature?: string
  bundle?: JsonObject
  /** The backend can't send compact bundles. */
  liteUnavailable?: boolean
}
/**
 * The object is changed in place, which notifies no atom: the memo serves the next fetch, not the
 * display.
 */
const todayBundleMemoProvider = atom((): TodayBundleMemo => ({}))

const isMissingProcedure = (error: unknown) => error instanceof BackendError && error.code === 'PGRST202'

async function fetchTodayBundleMap(memo: TodayBundleMemo, known: JsonObject | undefined): Promise<JsonObject> {
  if (!memo.liteUnavailable) {
    try {
      return await fetchCompactBundle(known)
    } catch (error) {
      if (!isMissingProcedure(error)) throw error
      // Kept in the memo, so later fetches in this scope skip the attempt that is bound to fail.
      memo.liteUnavailable = true
    }
  }
  return asObject(await callProcedure('today_bundle'), 'today_bundle')
}

async function fetchCompactBundle(known: JsonObject | undefined): Promise<JsonObject> {
  const entries = indexFullTodayEntries(known)
  const fetchLite = async (have: unknown[]) => asObject(await callProcedure('today_bundle_lite', { p_have: have }), 'today_bundle_lite')
  const answer = await fetchLite(cachedEntryHashes(entries))
  try {
    return expandCompactTodayBundle(answer, entries)
  } catch (error) {
    if (!(error instanceof TodayLiteMiss)) throw error
    console.debug(`today_bundle_lite: ${error.message} → tải đủ`)
    // With nothing declared as held, the items should come in full. If one is still compact, the
    // empty map makes this throw `TodayLiteMiss` to the caller, so there is no third request.
    return expandCompactTodayBundle(await fetchLite([]), new Map())
  }
}

/** A backend that knows neither bundle is asked for the parts. */
async function fetchParts(user: SignedInUser | undefined): Promise<JsonObject> {
  // Only `production_apps` may be missing, which gives an empty list; a failure of another part
  // fails the whole. Visitors get neither progress nor cleanup, guests only progress.
  const [today, production, progress, cleanup] = await Promise.all([
    callProcedure('today_apps'),
    callProcedure('production_apps').catch((error: unknown) => {
      if (isMissingProcedure(error)) return []
      throw error
    }),
    user && callProcedure('my_today_progress'),
    user && !user.isAnonymous ? callProcedure('cleanup_apps') : undefined,
  ])
  return { today_apps: today, production_apps: production, progress, cleanup }
}

async function fetchBundle({ scope, user }: { scope: Scope; user: SignedInUser | undefined }): Promise<JsonObject> {
  const memo = scope.get(todayBundleMemoProvider)
  const signature = signatureOf(user)
  const known = memo.signature === signature ? memo.bundle : readDiskCache('today_bundle', signature)?.answer
  try {
    const bundle = await fetchTodayBundleMap(memo, known)
    // Runs only after success, so a failed fetch leaves the earlier bundle as the base. The
    // expanded form is stored, because the index accepts only entries with both name and tag.
    Object.assign(memo, { signature, bundle })
    return bundle
  } catch (error) {
    if (isMissingProcedure(error)) return fetchParts(user)
    throw error
  }
}

export const todayBundleProvider = source<TodayBundle>({
  name: 'today_bundle',
  sections: ['today'],
  lifetime: 'scope',
  fetchAnswer: fetchBundle,
  diskCache: { name: 'today_bundle', read: parseTodayBundle },
})

export const todayAppsProvider = atom((get) => mapAsync(get(todayBundleProvider), (bundle) => bundle.todayApps))
export const todayProductionAppsProvider = atom((get) => mapAsync(get(todayBundleProvider), (bundle) => bundle.productionApps))
/**
 * Without progress in the bundle, as for a visitor, the data is undefined, so readers need a
 * fallback.
 */
export const dailyQuotaStatusProvider = atom((get) => mapAsync(get(todayBundleProvider), (bundle) => bundle.progress))
export const cleanupListProvider = atom((get) => mapAsync(get(todayBundleProvider), (bundle) => bundle.cleanup))
