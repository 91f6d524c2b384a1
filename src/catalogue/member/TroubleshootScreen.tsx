/*
 * Guides an owner whose app can't be downloaded: current state, reports, a checklist, the links
 * and, for a hidden app, a button to bring it back. The screen loads the app's detail and lets
 * only its owner past; the sections below then share that one record and make no request of their
 * own for it. Reopening closes the loop: after the call succeeds, the affected sections are
 * refreshed, and a changed status turns the page back into its calm form.
 */
import type { ReactNode } from 'react'
import {
  MdBlock, MdChevronRight, MdEdit, MdInfoOutline, MdOpenInNew, MdRestartAlt, MdStorefront, MdVisibilityOff,
} from 'react-icons/md'
import { communityGroupEmail } from '../../backend/config.ts'
import { refreshSections } from '../../backend/refresh.ts'
import { useScope } from '../../backend/scope.ts'
import { useSource } from '../../backend/source.ts'
import type { AppListing } from '../../records/appListing.ts'
import { appEditPath } from '../../records/appRules.ts'
import { appDetailProvider } from '../../records/appSources.ts'
import { AsyncView } from '../../ui/controls/AsyncView.tsx'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { Divider } from '../../ui/controls/Divider.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { Content, Page } from '../../ui/controls/Page.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useOpenExternalLink } from '../../ui/externalLink.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { CopyGroupEmailButton } from '../CopyGroupEmailButton.tsx'
import { NumberedStep } from '../NumberedStep.tsx'
import { StatusNoticeBox } from '../owner/StatusNoticeBox.tsx'
import { OwnerOnlyView } from '../OwnerOnlyView.tsx'
import { checklist } from './checklist.ts'
import { reopenApp } from './memberCalls.ts'
import styles from './TroubleshootScreen.module.css'

/** For an owner whose app testers can't download: who says so, what usually causes it, and the way back. */
export function TroubleshootScreen({ appId }: { appId: string }) {
  const t = useText()
  // `isOwner` can be judged only once the record is there, so the check sits inside `AsyncView`;
  // others get the owner-only view instead of the reports.
  const detail = useSource(appDetailProvider(appId))
  return (
    <Page title={t('Khắc phục sự cố', 'Troubleshoot')}>
      <AsyncView value={detail}>
        {(app) => (app.isOwner ? <Content><Troubleshooting app={app} /></Content> : <OwnerOnlyView />)}
      </AsyncView>
    </Page>
  )
}

function Troubleshooting({ app }: { app: AppListing }) {
  const t = useText()
  // The one switch of the page: it sets the alarm look of the notice, the wording under the edit
  // link and whether the reopen button exists. The checklist doesn't depend on it, so it can be
  // read ahead of trouble.
  const isHidden = app.status === 'hidden'
  return (
    <>
      <StatusNoticeBox alarm={isHidden} icon={isHidden ? <MdVisibilityOff /> : <MdInfoOutline />}>{stateText(app, t)}</StatusNoticeBox>
      {app.blocks.length > 0 && <Section title={t('Người báo & lý do', 'Reporters & reasons')}><Reporters app={app} /></Section>}
      <Section title="Checklist Play Console"><Checklist /></Section>
      <Section title={t('Link hiện tại', 'Current links')}><Links app={app} isHidden={isHidden} /></Section>
      {isHidden && <ReopenButton app={app} />}
    </>
  )
}

/**
 * Picks one of three sentences. The hidden status is tested first, so a hidden app is called
 * hidden whatever its count. With a threshold of 5, a visible app with no reports gets the
 * reassuring text, and one with 2 reports reads "2/5 people reported they can't download it — at 5
 * the app gets hidden".
 */
function stateText({ name, status, blockCount: count, blockThreshold: threshold }: AppListing, t: Translate): string {
  const share = `${count}/${threshold}`
  if (status === 'hidden') {
    return t(
      `App "${name}" đang bị ẩn: ${share} người báo không tải được. Làm theo checklist bên dưới rồi mở lại.`,
      `App "${name}" is hidden: ${share} people reported they can’t download it. Follow the checklist below, then reopen.`,
    )
  }
  if (count < 1) {
    return t('Chưa ai báo lỗi tải. Trang này để tham khảo khi cần.', 'No download problems reported yet. This page is here for reference.')
  }
  return t(
    `${share} người báo không tải được — đủ ${threshold} app sẽ bị ẩn. Kiểm tra sớm.`,
    `${share} people reported they can’t download it — at ${threshold} the app gets hidden. Check soon.`,
  )
}

/**
 * The card is flush, without padding of its own, so that list tiles reach its edges; content other
 * than tiles has to bring its own spacing, as the checklist does through its wrapper.
 */
const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section>
    <h2 className={styles.heading}>{title}</h2>
    <Card flush>{children}</Card>
  </section>
)

function Reporters({ app }: { app: AppListing }) {
  const t = useText()
  // A reason that is absent and one that is an empty string look the same to the owner, so both
  // get the placeholder. The divider goes before each entry but the first, which leaves no line at
  // the end.
  return app.blocks.map(({ reporter, reason }, place) => (
    // Two reporters may bear one name, and the list never changes in place.
    // oxlint-disable-next-line react/no-array-index-key
    <div key={place}>
      {place > 0 && <Divider />}
      <ListTile
        icon={<MdBlock className="danger" />} title={reporter}
        subtitle={reason === undefined || reason === '' ? t('(không ghi lý do)', '(no reason given)') : reason}
      />
    </div>
  ))
}

/**
 * Each title and body is a pair, Vietnamese then English, in the order `t` takes its arguments,
 * hence the spread. The English title serves as the key, so two steps must not share one. The
 * group's address and copy button hang on the first position: whoever reorders the checklist has
 * to keep the step about the group at the top or change this test.
 */
function Checklist() {
  const t = useText()
  return (
    <div className={styles.checklist}>
      {checklist.map(({ title, body }, place) => (
        <div key={title[1]}>
          <NumberedStep number={place + 1} title={t(...title)} body={t(...body)} />
          {place === 0 && (
            <div className={styles.group}>
              <span>{communityGroupEmail}</span>
              <CopyGroupEmailButton />
            </div>
          )}
        </div>
      ))}
    </div>
  )
}

/**
 * The Play link opens outside the app by the icon button only, while the whole edit row leads to
 * the form. For a hidden app the subtitle tells the owner that a new Play link is a way back too,
 * besides the reopen button that keeps the links.
 */
function Links({ app, isHidden }: { app: AppListing; isHidden: boolean }) {
  const t = useText()
  const { push } = useNavigation()
  const openLink = useOpenExternalLink()
  return (
    <>
      <ListTile
        icon={<MdStorefront />} title="Play Store" subtitle={<span className={styles.link}>{app.playUrl}</span>}
        trailing={<IconButton icon={<MdOpenInNew />} label={t('Mở', 'Open')} onClick={() => void openLink(app.playUrl)} />}
      />
      <Divider />
      <ListTile
        icon={<MdEdit />} title={t('Sửa link / thông tin app', 'Edit links / app info')}
        subtitle={isHidden
          ? t(
            'Đổi link Play → app tự mở lại ngay (không cần chờ 24h).',
            'Change the Play link → the app reopens immediately (no 24h wait).',
          )
          : t('Package, tên, mô tả, link.', 'Package, name, description, links.')}
        trailing={<MdChevronRight />} onClick={() => void push(appEditPath(app.id))}
      />
    </>
  )
}

/**
 * Rendered for a hidden app only. It disappears by itself once the refreshed record no longer says
 * 'hidden', so nothing here has to close or reset it.
 */
function ReopenButton({ app }: { app: AppListing }) {
  const t = useText()
  const { busy, reopenHiddenApp } = useReopenHiddenApp(app)
  return (
    <div className={styles.reopen}>
      <Button icon={<MdRestartAlt />} busy={busy} onClick={() => void reopenHiddenApp()}>
        {t('Đã sửa xong — mở lại app (link giữ nguyên)', 'Fixed — reopen the app (links unchanged)')}
      </Button>
      <p className="body-small muted">
        {t(
          'Mỗi 24h mở lại được 1 lần. Người đã báo sẽ nhận thông báo thử lại.',
          'You can reopen once every 24h. Reporters get a notification to retry.',
        )}
      </p>
    </div>
  )
}

/**
 * Gives the button its busy flag and the handler that asks, reopens, refreshes and reports, in
 * that order.
 */
function useReopenHiddenApp({ id, blockCount }: AppListing) {
  const t = useText()
  const scope = useScope()
  const { confirm } = useDialogs()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  async function reopenHiddenApp() {
    // The question comes before `run`, so the button isn't busy while the owner is still reading.
    // `blockCount` is the number of reports known to the page at this moment.
    const isFixed = await confirm({
      title: t('Mở lại app?', 'Reopen the app?'),
      body: t(
        `Chỉ bấm sau khi đã sửa bên Play Console (đã thêm group, bản test đã được duyệt). App sẽ hiện lại trong Hôm nay; ${blockCount} người đã báo sẽ được nhắc thử lại. Nếu vẫn không tải được, họ báo lại và app bị ẩn tiếp — mỗi 24h chỉ mở lại được 1 lần.`,
        `Only tap this after fixing things in Play Console (group added, test build approved). The app reappears in Today; the ${blockCount} people who reported it will be asked to retry. If it still fails, they report again and the app is hidden again — you can reopen once every 24h.`,
      ),
      confirmLabel: t('Đã sửa xong, mở lại', 'Fixed, reopen'),
    })
    // Declining and leaving the dialog both end here, before any call is made, so the limited
    // reopening isn't used up.
    if (!isFixed) return
    await run(async () => {
      // This has to finish before the refresh, or the reload could fetch the app while it is still
      // hidden. If the call throws, the two steps after it are skipped, so no success is
      // announced.
      const notified = await reopenApp(id)
      // Passes the app's id along with the three sections, as the reopened app shows in more
      // places than this page: in today's list, the profile and the owner's own apps.
      refreshSections(scope, ['today', 'profile', 'myApps'], id)
      // The number comes from the reply to the call, not from `blockCount`, and so may differ from
      // the one in the question.
      showToast(t(`Đã mở lại app — đã nhắc ${notified} tester thử lại`, `App reopened — asked ${notified} testers to retry`))
    })
  }
  // `isBusy` is called during render, so the component receives a plain boolean for this render.
  return { busy: isBusy(), reopenHiddenApp }
}
