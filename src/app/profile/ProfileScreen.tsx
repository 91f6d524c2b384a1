/*
 * Shows the signed-in member's profile page and runs the actions that belong to it. The screen
 * loads the profile and hands it to the body once there is data; a profile that is missing after
 * loading gives an empty state. The body holds the state its cards share: one busy flag for
 * profile actions, another for signing out, and whether the point ledger is unfolded. Refreshing
 * asks again for the ledger, the credits and the community post along with the profile.
 */
import { useAtomValue } from 'jotai'
import { useState } from 'react'
import { MdOutlineNotifications, MdOutlinePersonOff } from 'react-icons/md'
import { communityCreditsProvider } from '../../accounts/profile/communityCredits.ts'
import { CommunityLinksRow } from '../../accounts/profile/CommunityLinksRow.tsx'
import { communityPostProvider } from '../../accounts/profile/communityPost.ts'
import { CreditsCard } from '../../accounts/profile/CreditsCard.tsx'
import { runAccountDeletion } from '../../accounts/profile/deleteAccount.ts'
import { DeleteAccountDialog } from '../../accounts/profile/DeleteAccountDialog.tsx'
import styles from '../../accounts/profile/profile.module.css'
import { ProfileHeader } from '../../accounts/profile/ProfileHeader.tsx'
import { ProfileTiles } from '../../accounts/profile/ProfileTiles.tsx'
import { signOutOfThisPhone } from '../../accounts/profile/signOut.ts'
import { packageInfoProvider } from '../../backend/packageInfo.ts'
import { type Scope, useScope } from '../../backend/scope.ts'
import { appSettingsProvider } from '../../backend/settings.ts'
import { useSource } from '../../backend/source.ts'
import { type UserProfile, userProfileProvider } from '../../backend/userProfile.ts'
import { isUiToggleOn } from '../../core/kinds.ts'
import { BugReportButton } from '../../notifications/BugReportButton.tsx'
import { unreadNotificationCountProvider } from '../../notifications/inbox/unreadCounts.ts'
import { PayoutHoldNotice } from '../../payments/PayoutHoldNotice.tsx'
import { pointLedgerProvider } from '../../points/pointLedger.ts'
import { PointLedgerCard } from '../../points/PointLedgerCard.tsx'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { EmptyStateView } from '../../ui/controls/EmptyStateView.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { Content, Page } from '../../ui/controls/Page.tsx'
import { RefreshButton } from '../../ui/controls/RefreshButton.tsx'
import { SkeletonDetailPage } from '../../ui/controls/Skeleton.tsx'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { ProfileAccountMenu } from './ProfileAccountMenu.tsx'
import { ProfileStatusCards } from './ProfileStatusCards.tsx'

/**
 * The returned promise follows the profile alone, so whoever shows progress stops when the profile
 * has settled, even if the other three are still loading.
 */
async function refreshProfile(scope: Scope): Promise<void> {
  // Started before the awaited refresh, so all four run side by side.
  void scope.refresh(pointLedgerProvider)
  void scope.refresh(communityCreditsProvider)
  void scope.refresh(communityPostProvider)
  await scope.refresh(userProfileProvider)
}

/** The member's own page. On the home it is a tab and has nothing to go back to. */
export function ProfileScreen({ isTab = false }: { isTab?: boolean }) {
  const t = useText()
  // Both the pull to refresh and the refresh button use this scope. When the bug button is
  // switched on it takes that button's place, and the page's own `onRefresh` remains.
  const scope = useScope()
  const { push } = useNavigation()
  const settings = useAtomValue(appSettingsProvider)
  const profile = useSource(userProfileProvider)
  // The same provider feeds the notification entry in the menu below, so both badges show one
  // number.
  const unread = useAtomValue(unreadNotificationCountProvider)
  return (
    <Page
      title={t('Hồ sơ', 'Profile')}
      back={isTab ? false : undefined}
      actions={
        <>
          <IconButton
            icon={<MdOutlineNotifications />} label={t('Thông báo', 'Notifications')} badge={unread}
            onClick={() => void push('/notifications')}
          />
          {isUiToggleOn(settings, 'bugButton')
            ? <BugReportButton from="profile" />
            : <RefreshButton onRefresh={() => refreshProfile(scope)} />}
        </>
      }
      onRefresh={() => refreshProfile(scope)}
    >
      <AsyncView value={profile} loading={<SkeletonDetailPage />}>
        {(data) => data
          ? <ProfileBody profile={data} />
          : <EmptyStateView icon={<MdOutlinePersonOff />} title={t('Không có hồ sơ', 'No profile')} />}
      </AsyncView>
    </Page>
  )
}

/**
 * Rendered only with a loaded profile, so the cards beneath needn't handle its absence.
 */
function ProfileBody({ profile }: { profile: UserProfile }) {
  const scope = useScope()
  const dialogs = useDialogs()
  // Shared by the header and account deletion: an action started in one makes the other busy too.
  const { run: runProfileBusyAction, isBusy } = useBusyAction()
  // A second instance, so that signing out shows its own progress without marking the profile
  // actions as busy.
  const signingOut = useBusyAction()
  const busy = isBusy()
  // Held here because the ledger card only reports the tap; it starts folded each time the body is
  // mounted.
  const [ledgerExpanded, setLedgerExpanded] = useState(false)

  // The dialog's `close` settles the awaited promise. Anything but a truthy answer ends here with
  // nothing deleted, and the busy state begins only after the confirmation, not while the dialog
  // is open.
  async function deleteAccountFromProfile() {
    const confirmed = await dialogs.open<boolean>((close) => <DeleteAccountDialog onClose={close} />)
    if (confirmed) await runProfileBusyAction(() => runAccountDeletion(scope))
  }

  return (
    <Content>
      <ProfileHeader profile={profile} busy={busy} renameNotice={<PayoutHoldNotice />} runProfileBusyAction={runProfileBusyAction} />
      <ProfileTiles profile={profile} />
      <ProfileStatusCards profile={profile} />
      <CommunityLinksRow />
      <ProfileAccountMenu
        profile={profile} busy={busy} onDelete={() => void deleteAccountFromProfile()}
        isSigningOut={signingOut.isBusy()} onSignOut={() => void signingOut.run(signOutOfThisPhone)}
      />
      <PointLedgerCard expanded={ledgerExpanded} onToggle={() => setLedgerExpanded(!ledgerExpanded)} />
      <CreditsCard />
      <DeviceLines profile={profile} />
    </Content>
  )
}

/** What an administrator asks for when something is wrong. */
function DeviceLines({ profile: { deviceId, isEmulator } }: { profile: UserProfile }) {
  const t = useText()
  // Undefined until the package information is there; the version line is left out for that time.
  const info = useSource(packageInfoProvider).data
  // Only the first 8 characters of the device id are shown: "abcdefgh1234" becomes "abcdefgh…".
  // The emulator note is part of that line, so without a device id it doesn't appear either.
  return (
    <footer className={`body-small muted ${styles.device}`}>
      {deviceId !== undefined && (
        <p>{t('Thiết bị: ', 'Device: ')}{deviceId.slice(0, 8)}…{isEmulator && t(' (máy ảo)', ' (emulator)')}</p>
      )}
      {info && <p>{t('Phiên bản ', 'Version ')}{info.version} ({info.buildNumber})</p>}
    </footer>
  )
}
