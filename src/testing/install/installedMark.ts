import { useEnsureGuestSession } from '../../accounts/guestSession.ts'
import { callProcedure } from '../../backend/client.ts'
import { refreshSections } from '../../backend/refresh.ts'
import { useScope } from '../../backend/scope.ts'
import { useAppPage } from '../../catalogue/appPage.ts'
import { asObject, flagOf } from '../../core/json.ts'
import { isPackageInstalled, openPlayStore } from '../../platform/device.ts'
import type { AppListing } from '../../records/appListing.ts'
import { installStateProvider } from '../../records/appSources.ts'
import { useToast } from '../../ui/controls/toast.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { useIsMounted } from '../../ui/useIsMounted.ts'

interface MarkInstalledResult {
  /** This tester proved that the owner's Google Group works, which earns the owner points. */
  proofAutoApproved: boolean
}

async function markInstalled(appId: string): Promise<MarkInstalledResult> {
  const answer = asObject(await callProcedure('mark_installed', { p_app: appId }), 'mark_installed')
  return { proofAutoApproved: flagOf(answer, 'proof_auto_approved') }
}

export const unmarkInstalled = (appId: string): Promise<unknown> => callProcedure('unmark_installed', { p_app: appId })

/** Leads to the store's page of a package, where given with a hint what to do there. False: no store could be opened, which was said. */
export function useStoreVisit() {
  const t = useText()
  const { showToast } = useToast()
  return async function visitStore(packageName: string, hint?: string): Promise<boolean> {
    const isOpen = await openPlayStore(packageName)
    if (!isOpen) {
      showToast(t(
        'Không mở được Google Play. Mở app Google Play rồi tìm app này để cập nhật.',
        'Could not open Google Play. Open the Google Play app and search for this app to update it.',
      ), { error: true })
    } else if (hint !== undefined) {
      showToast(hint)
    }
    return isOpen
  }
}

/**
 * On an app's page: tells the server that the user has the app. Only a phone that says it isn't there leads to the
 * store instead; one that can't tell is no obstacle. True once the server knows.
 */
export function useConfirmInstalled(app: Pick<AppListing, 'id' | 'packageName'>): () => Promise<boolean> {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  const { runWithBusyFlag, runAppPageAction } = useAppPage()
  const ensureGuestSession = useEnsureGuestSession()
  const visitStore = useStoreVisit()
  const isMounted = useIsMounted()
  return async function confirmInstalled() {
    let installed: boolean | undefined
    await runWithBusyFlag(async () => { installed = await isPackageInstalled(app.packageName) })
    if (!isMounted()) return false
    if (installed === false) {
      void scope.refresh(installStateProvider(app.packageName))
      await visitStore(app.packageName, t(
        'Máy này chưa có app. Bấm Cài đặt trong Google Play, xong quay lại bấm nút này.',
        'This app isn’t on this device yet. Tap Install in Google Play, then come back and tap this button.',
      ))
      return false
    }
    let isMarked = false
    await runAppPageAction(async () => {
      if (!(await ensureGuestSession())) return
      const { proofAutoApproved } = await markInstalled(app.id)
      isMarked = true
      showToast(proofAutoApproved
        ? t(
          'Đã ghi nhận. Bạn vừa xác nhận chéo giúp chủ app nhận +15 điểm onboarding!',
          'Recorded. Your confirmation just earned the app owner +15 onboarding points!',
        )
        : t('Đã ghi nhận bạn cài app này.', 'Recorded that you installed this app.'))
    })
    return isMarked
  }
}

/** For the report form: takes the mark back and closes the form, which has nothing to report on any more. */
export function useMarkUninstalledAndLeave(appId: string): () => Promise<void> {
  const scope = useScope()
  const { pop } = useNavigation()
  return async function markUninstalledAndLeave() {
    await unmarkInstalled(appId)
    refreshSections(scope, ['today', 'profile', 'device'], appId)
    pop()
  }
}
