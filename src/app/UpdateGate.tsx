/*
 * Compares the installed build with the lowest one the server accepts and shows an update screen
 * in place of the page when it is too old. Both numbers come from sources, so a refresh is enough
 * to close or open the gate. Refreshes happen on return to the foreground, held back by a pause
 * when nothing is pressing, and on request from the update screen.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { MdShop, MdSystemUpdate } from 'react-icons/md'
import { phone } from '#phone'
import { packageInfoProvider } from '../backend/packageInfo.ts'
import { type Scope, useScope } from '../backend/scope.ts'
import { minBuildProvider } from '../backend/serverSettings.ts'
import { signedInUserProvider } from '../backend/session.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { openPlayStore } from '../platform/device.ts'
import { Button } from '../ui/controls/Button.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import { GateScreen } from './GateScreen.tsx'

/**
 * In milliseconds: 30 times 60,000 is 1,800,000, half an hour.
 */
const recheckAfter = 30 * 60_000

export interface UpdateGateInfo {
  currentBuild: number
  minBuild: number
  packageName: string
}

/** A build number that can't be read locks nobody out. */
const isUpdateRequired = ({ currentBuild, minBuild }: UpdateGateInfo): boolean =>
  minBuild >= 1 && currentBuild >= 1 && currentBuild < minBuild

/**
 * Accepts whole numbers only: " 42 " gives 42, while "1.2" or an empty text gives 0.
 * `isUpdateRequired` ignores builds below 1, so such a text never closes the gate.
 */
const buildNumberOf = (text: string): number => (/^-?\d+$/.test(text.trim()) ? Number(text.trim()) : 0)

/**
 * Without both answers there is no `info`, and the gate stays open while they load or when they
 * fail.
 */
function useUpdateGate() {
  const packageInfo = useSource(packageInfoProvider)
  const minBuild = useSource(minBuildProvider)
  const error = packageInfo.error ?? minBuild.error
  if (packageInfo.data === undefined || minBuild.data === undefined) return { error }
  const info: UpdateGateInfo = {
    currentBuild: buildNumberOf(packageInfo.data.buildNumber),
    minBuild: minBuild.data,
    packageName: packageInfo.data.packageName || 'com.pelnora.quorvel12',
  }
  return { error, info }
}

/**
 * The profile is refreshed only for a signed-in user, the lowest build for everyone.
 */
function refreshUpdateGateSources(scope: Scope): void {
  if (scope.get(signedInUserProvider)) void scope.refresh(userProfileProvider)
  void scope.refresh(minBuildProvider)
}

/** Shows the update screen in place of the page while the server demands a newer build. */
export function UpdateGate({ children }: { children: ReactNode }) {
  const scope = useScope()
  const { error, info } = useUpdateGate()
  // Build 41 with a minimum of 42 is locked out; build 42 is not. A minimum of 0 locks out nobody.
  const isRequired = info !== undefined && isUpdateRequired(info)
  // A ref lets the foreground listener read the latest state without being registered again at
  // every change.
  const isPressing = useRef(false)
  // The object is changed in place, since a new time needs no redraw. It starts with the time of
  // mounting, so the first pause counts from there.
  const [lastRefresh] = useState(() => ({ at: Date.now() }))
  useEffect(() => { isPressing.current = error !== undefined || isRequired })
  useEffect(() => phone.onForegroundChange((foreground) => {
    // Ten minutes after the last refresh a return does nothing; after 31 minutes it refreshes.
    // With an error or a required update, every return does.
    if (!foreground || (!isPressing.current && Date.now() - lastRefresh.at < recheckAfter)) return
    lastRefresh.at = Date.now()
    refreshUpdateGateSources(scope)
  }), [scope, lastRefresh])
  return isRequired ? <UpdateRequiredScreen info={info} /> : children
}

/**
 * Offers the way to Google Play and a check for users who have already updated. It has no close
 * button: it goes away when the gate's sources no longer demand an update.
 */
function UpdateRequiredScreen({ info }: { info: UpdateGateInfo }) {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()

  async function openPlayStoreForUpdate() {
    // The toast appears only if the store could not be opened, and tells the user what to search
    // for.
    if (await openPlayStore(info.packageName)) return
    showToast(
      t(
        'Không mở được Google Play. Mở app Google Play rồi tìm "Quorvel 12 tester" để cập nhật.',
        'Could not open Google Play. Open the Google Play app and search for "Quorvel 12 tester" to update.',
      ),
      { error: true },
    )
  }

  function checkAgain() {
    // Here the installed build is read again too, which the refresh on return leaves out.
    void scope.refresh(packageInfoProvider)
    refreshUpdateGateSources(scope)
  }

  return (
    <GateScreen icon={<MdSystemUpdate />} title={t('Cần cập nhật ứng dụng', 'Update required')}>
      <p>
        {t(
          'Bản bạn đang dùng đã cũ. Hãy cài bản mới trên Google Play rồi mở lại để tiếp tục dùng app.',
          'The version you have is out of date. Install the latest version from Google Play, then reopen the app to continue.',
        )}
      </p>
      <Button icon={<MdShop />} onClick={openPlayStoreForUpdate}>
        {t('Cập nhật trên Google Play', 'Update on Google Play')}
      </Button>
      <Button kind="text" onClick={checkAgain}>{t('Tôi đã cập nhật xong', 'I already updated')}</Button>
      <small>
        {t(
          `Bản đang dùng: ${info.currentBuild} · bản tối thiểu: ${info.minBuild}`,
          `Your build: ${info.currentBuild} · minimum build: ${info.minBuild}`,
        )}
      </small>
    </GateScreen>
  )
}
