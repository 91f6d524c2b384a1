/*
 * Lists the requests for a vouch and lets the user open one of their own. Requests chooses between
 * the user's open request and AskButton, then shows the requests of others. AskButton confirms
 * first, then opens the request, refreshes what depends on it and moves on to the new request's
 * page. After the refresh the list holds the user's own case, which takes the button's place.
 */
import { MdInfoOutline, MdVolunteerActivism } from 'react-icons/md'
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { pathTo } from '../core/paths.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { LazyRows } from '../ui/controls/LazyRows.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { defaultVouchRules, isNotMine, type VouchList } from './vouch.ts'
import { VouchCaseCard } from './VouchCaseCard.tsx'
import styles from './VouchListScreen.module.css'
import { showVouchRulesDialog } from './vouchRules.tsx'
import { openVouchRequest, vouchListProvider } from './vouchSources.ts'

/** Who asks others to clear a strike, and the way to ask oneself. */
export function VouchListScreen() {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  // This list brings no rules with it, so the rules dialog above it gets defaultVouchRules, while
  // the page of a single request passes the rules loaded with that request.
  const requests = useSource(vouchListProvider)
  return (
    <Page
      title={t('Bảo lãnh', 'Vouching')} onRefresh={() => scope.refresh(vouchListProvider)}
      actions={(
        <IconButton
          icon={<MdInfoOutline />} label={t('Luật bảo lãnh', 'Vouching rules')}
          onClick={() => void showVouchRulesDialog(t, dialogs, defaultVouchRules)}
        />
      )}
    >
      <AsyncView value={requests}>{(list) => <Content><Requests list={list} /></Content>}</AsyncView>
    </Page>
  )
}

/**
 * An open request of one's own comes first and hides the button, whatever canOpen says. If it is
 * missing or no longer open, the button appears when canOpen allows it, and otherwise that place
 * stays empty.
 */
function Requests({ list: { cases, mine, myStrikes, canOpen } }: { list: VouchList }) {
  const t = useText()
  // The user's own case has its place above, so it is left out here. The sentence for an empty
  // list goes by this filtered list, so it also appears when the one case there is belongs to the
  // user.
  const others = cases.filter(isNotMine)
  return (
    <>
      {mine?.status === 'open'
        ? (
          <>
            <h2 className={styles.title}>{t('Vụ của bạn', 'Your request')}</h2>
            <VouchCaseCard request={mine} />
          </>
        )
        : canOpen && <AskButton strikes={myStrikes} />}
      <h2 className={styles.title}>{t('Đang cần bảo lãnh', 'Waiting for a vouch')}</h2>
      <LazyRows items={others} rowHeight={92}>{(request) => <VouchCaseCard key={request.id} request={request} />}</LazyRows>
      {others.length === 0 && <p className={styles.empty}>{t('Chưa có ai cần bảo lãnh.', 'Nobody needs a vouch right now.')}</p>}
    </>
  )
}

/**
 * The strikes are just for the label; which strike the request is about is not chosen here.
 */
function AskButton({ strikes }: { strikes: number }) {
  const t = useText()
  const scope = useScope()
  const { confirm } = useDialogs()
  const { push } = useNavigation()
  const isMounted = useIsMounted()
  const { run, isBusy } = useBusyAction()

  async function askForVouch() {
    const isSure = await confirm({
      title: t('Nhờ bảo lãnh?', 'Ask for a vouch?'),
      body: t(
        'Vụ này chuộc cảnh báo hết hạn trễ nhất của bạn. Số điểm cần = 5% điểm hiện có (ít nhất 100). Người khác góp điểm / thỏi vàng giúp bạn — bạn không mất điểm.',
        'This request redeems your strike that expires last. Points needed = 5% of your current points (at least 100). Others chip in points / gold bars for you — you lose nothing.',
      ),
      confirmLabel: t('Nhờ bảo lãnh', 'Ask for a vouch'),
    })
    // The user can leave the page while the dialog is open. Without the second check, a late
    // answer would still open a request from a screen that is gone.
    if (!isSure || !isMounted()) return
    // The confirmation stays outside of run, so the button turns busy when the request is really
    // sent and not while the dialog waits.
    await run(async () => {
      const { id } = await openVouchRequest()
      // Read before the refresh on purpose. The refreshed list shows the user's own request in
      // place of this button, which unmounts it; a check made afterwards could take that for the
      // user having left, and skip the move to the new page.
      const isShown = isMounted()
      void scope.refresh(vouchListProvider)
      refreshSections(scope, ['today', 'profile', 'council'])
      // Someone who left while the request was being opened is not pulled to its page, but the
      // refreshes above still run for the other screens.
      if (isShown) void push(pathTo('/bail/:id', { id }))
    })
  }
  return (
    <Button icon={<MdVolunteerActivism />} busy={isBusy()} onClick={() => void askForVouch()}>
      {t(`Nhờ bảo lãnh 1 cảnh báo (${strikes} đang có)`, `Ask for a vouch to clear 1 strike (${strikes} now)`)}
    </Button>
  )
}
