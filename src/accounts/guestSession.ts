import { signedInUser, signedInUserIs } from '../backend/session.ts'
import { fetchMyStatus } from '../backend/userProfile.ts'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { signInAnonymously } from './auth.ts'

/** For what guests may do too: starts a guest session where there is none. False: the user was sent to sign in. */
export function useEnsureGuestSession(): () => Promise<boolean> {
  const t = useText()
  const { showToast } = useToast()
  const { push } = useNavigation()
  return async function ensureGuestSession() {
    if (signedInUser.get()) return true
    try {
      await signInAnonymously()
      await signedInUserIs((user) => user !== undefined)
      // Reading the status gives the guest the profile that the backend asks for.
      await fetchMyStatus()
      return true
    } catch {
      showToast(
        t('Không tạo được phiên khách — hãy đăng nhập để tiếp tục.', 'Could not start a guest session — please sign in to continue.'),
        { error: true },
      )
      void push('/login')
      return false
    }
  }
}
