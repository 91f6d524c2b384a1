/*
 * Loads one app and builds its page from blocks chosen by who is looking. AppPageScreen holds the
 * loading and the reload, while AppBlocks derives a mode (guest, owner or member) and orders the
 * blocks by it. Blocks that start actions take the busy flag from useAppPage, so they have to stay
 * inside AppPageProvider. The app bar stands outside that provider and gets the app and the reload
 * as props.
 */
import { useAtomValue } from 'jotai'
import { MdHistory, MdLink, MdOutlineEdit } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { isGuestProvider } from '../backend/session.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { AdminProductionTile } from '../catalogue/AdminProductionTile.tsx'
import { AppHeaderCard } from '../catalogue/AppHeaderCard.tsx'
import { AppPageProvider, useAppPage } from '../catalogue/appPage.ts'
import { CantDownloadReportsCard } from '../catalogue/CantDownloadReportsCard.tsx'
import { useDeviceIconSync } from '../catalogue/deviceIconSync.ts'
import { AppReviewsSection } from '../catalogue/member/AppReviewsSection.tsx'
import { RateAppTile } from '../catalogue/member/RateAppTile.tsx'
import { useDownloadReports } from '../catalogue/member/useDownloadReports.tsx'
import { CompletionCertificateCard } from '../catalogue/owner/CompletionCertificateCard.tsx'
import { NewReleaseCard } from '../catalogue/owner/NewReleaseCard.tsx'
import { OwnerAppPanel } from '../catalogue/owner/OwnerAppPanel.tsx'
import { TestAccountCard } from '../catalogue/owner/TestAccountCard.tsx'
import { useMarkProduction } from '../catalogue/owner/useMarkProduction.tsx'
import { OwnerNoteCard } from '../catalogue/OwnerNoteCard.tsx'
import type { AppListing } from '../records/appListing.ts'
import { appEditPath, appReportsPath } from '../records/appRules.ts'
import { appDetailProvider, appReviewsProvider } from '../records/appSources.ts'
import { useInstallForTesting } from '../testing/install/installChecks.ts'
import { unmarkInstalled } from '../testing/install/installedMark.ts'
import { GuestTestingCard, InstallBackupCard, MissingInstallNotice } from '../testing/install/InstallNotices.tsx'
import { ReleaseUpdatePanel } from '../testing/install/ReleaseUpdatePanel.tsx'
import { TesterStatusBlock } from '../testing/install/TesterStatusBlock.tsx'
import type { TesterMode } from '../testing/install/testerTexts.ts'
import { useConfirmReleaseUpdate } from '../testing/install/useConfirmReleaseUpdate.tsx'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { RefreshButton } from '../ui/controls/RefreshButton.tsx'
import { SkeletonDetailPage } from '../ui/controls/Skeleton.tsx'
import { useCopyText } from '../ui/controls/useCopyText.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'

/** One app, for whoever looks at it: a guest, a tester, its owner or an administrator. */
export function AppPageScreen({ appId }: { appId: string }) {
  const t = useText()
  const scope = useScope()
  const detail = useSource(appDetailProvider(appId))
  // Runs on every render, also before the app has loaded, so it has to accept undefined.
  useDeviceIconSync(detail.data)
  // Details and reviews are separate sources and are refreshed side by side. The promise resolves
  // when both are done and rejects as soon as one fails. The refresh button and the page's own
  // refresh share this function.
  const reload = () => Promise.all([scope.refresh(appDetailProvider(appId)), scope.refresh(appReviewsProvider(appId))])
  return (
    <Page
      title={detail.data?.name ?? t('Chi tiết app', 'App details')}
      actions={<AppBarActions app={detail.data} onReload={reload} />}
      onRefresh={reload}
    >
      <AsyncView value={detail} loading={<SkeletonDetailPage />}>
        {(app) => (
          <AppPageProvider appId={appId}>
            <Content><AppBlocks app={app} /></Content>
          </AppPageProvider>
        )}
      </AsyncView>
    </Page>
  )
}

/**
 * Until the app is loaded only the refresh button shows. After that an owner gets editing and the
 * link, a guest the link, and a signed-in user who doesn't own the app gets their own reports.
 */
function AppBarActions({ app, onReload }: { app: AppListing | undefined; onReload: () => Promise<unknown> }) {
  const t = useText()
  const { push } = useNavigation()
  const copyText = useCopyText()
  const isGuest = useAtomValue(isGuestProvider)
  return (
    <>
      {app?.isOwner === true && (
        <IconButton icon={<MdOutlineEdit />} label={t('Sửa', 'Edit')} onClick={() => void push(appEditPath(app.id))} />
      )}
      {app && (app.isOwner || isGuest) && (
        <IconButton
          icon={<MdLink />} label={t('Chép link mở app này', 'Copy link to this app')}
          onClick={() => copyText(`quorvel://app/${app.id}`, t(
            'Đã chép link quorvel://app/… (chỉ mở được trên máy đã cài Quorvel 12)',
            'Copied quorvel://app/… link (opens only on devices with this app installed)',
          ))}
        />
      )}
      {app && !app.isOwner && !isGuest && (
        <IconButton
          icon={<MdHistory />} label={t('Xem báo cáo của tôi với app này', 'View my reports for this app')}
          onClick={() => void push(appReportsPath(app.id))}
        />
      )}
      <RefreshButton onRefresh={onReload} />
    </>
  )
}

/** Testers find what the owner tells them before the reviews; owners and guests after them. */
function AppBlocks({ app }: { app: AppListing }) {
  const isGuest = useAtomValue(isGuestProvider)
  // The guest check comes first, so a guest stays in guest mode whatever isOwner says.
  const mode = isGuest ? 'guest' : app.isOwner ? 'owner' : 'member'
  // Called in all three modes: as a hook it can't stand behind a condition on the mode.
  useInstallForTesting(app)
  // Members get the testing blocks whatever the app's status, owners and guests only while it is
  // 'active'. The test account and owner note cards appear twice below under opposite conditions,
  // so exactly one pair is rendered; a change to one pair usually belongs in the other too. The
  // card about failed downloads asks app.isOwner directly and needs at least one entry in
  // app.blocks.
  return (
    <>
      <AppHeaderCard app={app} />
      {mode === 'guest' && <GuestTestingCard />}
      {mode === 'owner' && <OwnerAppPanel app={app} />}
      {mode === 'member' && <AdminBlock app={app} />}
      {(mode === 'member' || app.status === 'active') && <TestingBlocks app={app} mode={mode} />}
      {mode === 'owner' && <><NewReleaseCard app={app} /><CompletionCertificateCard app={app} /></>}
      {mode === 'member' && <><TestAccountCard app={app} /><OwnerNoteCard app={app} /><RateAppTile app={app} /></>}
      <AppReviewsSection app={app} />
      <InstallBackupCard app={app} />
      {mode !== 'member' && <><TestAccountCard app={app} /><OwnerNoteCard app={app} /></>}
      {app.isOwner && app.blocks.length > 0 && <CantDownloadReportsCard app={app} />}
    </>
  )
}

/**
 * Rendered in member mode only, so an administrator who owns the app gets the owner's panel and
 * not this tile.
 */
function AdminBlock({ app }: { app: AppListing }) {
  const { busy } = useAppPage()
  const markProduction = useMarkProduction(app.id, { asAdmin: true })
  // The comparison with true also covers a profile that hasn't loaded: data is undefined then, and
  // the tile stays away until the profile says otherwise.
  const isAdmin = useSource(userProfileProvider).data?.isAdmin === true
  return isAdmin && <AdminProductionTile app={app} busy={busy} onChanged={(isOn) => void markProduction(isOn)} />
}

/**
 * Shared by the three modes. Only the release panel is limited to members here; the status block
 * receives the mode and can adapt to it.
 */
function TestingBlocks({ app, mode }: { app: AppListing; mode: TesterMode }) {
  const { busy, runAppPageAction } = useAppPage()
  // Prepared in each mode although only members see the panel that uses it, because hooks must run
  // in the same order on every render.
  const confirmReleaseUpdate = useConfirmReleaseUpdate(app)
  // The two handlers are passed on differently below: reportCantDownload is wrapped, so it gets no
  // arguments and its result is dropped, while withdrawReport receives whatever TesterStatusBlock
  // calls it with.
  const { reportCantDownload, withdrawReport } = useDownloadReports(app)
  return (
    <>
      {mode === 'member' && <ReleaseUpdatePanel app={app} busy={busy} onConfirm={() => void confirmReleaseUpdate()} />}
      <MissingInstallNotice
        app={app} busy={busy} onUninstalled={() => void runAppPageAction(() => unmarkInstalled(app.id))}
      />
      <TesterStatusBlock
        app={app} mode={mode} onCantDownload={() => void reportCantDownload()} onWithdrawCantDownload={withdrawReport}
      />
    </>
  )
}
