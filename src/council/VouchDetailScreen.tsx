/*
 * Shows a single vouching request and lets the user share it, pitch in or strike it with a hammer.
 * The loaded detail feeds the header, the two panels and the history, while the panels exist just
 * as long as the request is open. Both panels send their work through the one runVouchAction of
 * useVouchRunner, so they share a busy flag. After an action succeeds, the runner refreshes the
 * providers, and the new numbers reach the screen through the same source it was first loaded
 * from.
 */
import { MdInfoOutline, MdShare } from 'react-icons/md'
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { formatCompactCount } from '../core/formats.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { PullToRefresh } from '../ui/controls/PullToRefresh.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useCopyText } from '../ui/controls/useCopyText.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { HammerPanel } from './HammerPanel.tsx'
import { OtherVouchRequestsButton } from './OtherVouchRequestsButton.tsx'
import type { VouchCase, VouchDetail } from './vouch.ts'
import styles from './VouchDetailScreen.module.css'
import { VouchHistorySection } from './VouchHistorySection.tsx'
import { AmbientBob, useScreenShake, VouchAmbientBackdrop } from './VouchMotion.tsx'
import { VouchPitchInPanel } from './VouchPitchInPanel.tsx'
import { VouchRedemptionHeader } from './VouchRedemptionHeader.tsx'
import { showVouchRulesDialog } from './vouchRules.tsx'
import { strikeWithHammer, vouchDetailProvider, vouchListProvider } from './vouchSources.ts'

/** One request: how much is missing, and what the user can do about it. */
export function VouchDetailScreen({ requestId }: { requestId: string }) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const copyText = useCopyText()
  // The source depends on requestId and is used twice: useSource reads it and pulling to refresh
  // reloads it, so both must get the same one.
  const source = vouchDetailProvider(requestId)
  const detail = useSource(source)
  // The ref goes on the wrapper around the whole scrolling content, so a hammer's impact shakes
  // the header and history too, but not the page's title bar.
  const { element, shake } = useScreenShake()
  const { runVouchAction, isBusy } = useVouchRunner(requestId)
  // Shared by the icon in the title bar and the panel's own button, so both copy the same text and
  // show the same message.
  const shareVouchRequest = (request: VouchCase) => copyText(
    shareText(t, request), t('Đã chép lời nhờ — dán vào nhóm Facebook / Zalo nha', 'Copied — paste it into the Facebook / Zalo group'),
  )
  return (
    <Page
      palette="vouching" scrollsItself className={styles.page} title={t('Bảo lãnh', 'Vouching')}
      actions={(
        <>
          {detail.data?.case.status === 'open' && (
            <IconButton icon={<MdShare />} label={t('Chia sẻ', 'Share')} onClick={() => { if (detail.data) shareVouchRequest(detail.data.case) }} />
          )}
          <OtherVouchRequestsButton requestId={requestId} />
          {detail.data && (
            <IconButton
              icon={<MdInfoOutline />} label={t('Luật bảo lãnh', 'Vouching rules')}
              onClick={() => { if (detail.data) void showVouchRulesDialog(t, dialogs, detail.data.rules) }}
            />
          )}
        </>
      )}
    >
      <VouchAmbientBackdrop>
        <div ref={element} className={styles.shaken}>
          <PullToRefresh onRefresh={() => scope.refresh(source)}>
            <AsyncView value={detail}>
              {(loaded) => (
                <Content className={styles.content}>
                  <AmbientBob phase={0} amplitude={3}><VouchRedemptionHeader request={loaded.case} /></AmbientBob>
                  {loaded.case.status === 'open' && (
                    <>
                      <AmbientBob phase={1.3} amplitude={3} className={styles.pitchIn}>
                        <VouchPitchInPanel detail={loaded} busy={isBusy} runVouchAction={runVouchAction} onShare={() => shareVouchRequest(loaded.case)} />
                      </AmbientBob>
                      <Hammers
                        detail={loaded} busy={isBusy} onImpact={shake}
                        onStrike={(up) => void runVouchAction(() => strikeWithHammer(loaded.case, up))}
                      />
                    </>
                  )}
                  <VouchHistorySection moves={loaded.moves} />
                </Content>
              )}
            </AsyncView>
          </PullToRefresh>
        </div>
      </VouchAmbientBackdrop>
    </Page>
  )
}

/** Runs one action at a time, then shows what it changed and thanks for it. */
function useVouchRunner(requestId: string) {
  // The order inside the action matters: the server call comes first, and if it rejects, neither
  // the refreshes nor the thanks are reached.
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  const runVouchAction = (action: () => Promise<VouchCase>) => run(async () => {
    // The status comes from the case the action returns, since the detail on the screen still
    // dates from before the action. That is how the last contribution can be told from an ordinary
    // one.
    const { status } = await action()
    // The refreshes are started but not awaited, so the thanks appear at once and the action does
    // not stay busy until the lists are loaded. The list is refreshed as well because its cards
    // show the same need and status.
    void scope.refresh(vouchDetailProvider(requestId))
    void scope.refresh(vouchListProvider)
    refreshSections(scope, ['today', 'profile', 'council'])
    // A contribution that leaves the request 'open' gets the plain thanks, while the one that
    // brings it to 'done' announces the cleared strike.
    showToast(status === 'done'
      ? t('Đủ rồi — cảnh báo đã được gỡ!', 'That did it — the strike is cleared!')
      : t('Đã góp — cảm ơn bạn nha!', 'Done — thank you!'))
  })
  // isBusy is called here, so callers get the value for this render and not a function.
  return { runVouchAction, isBusy: isBusy() }
}

/**
 * Written in the first person with the name from the request. The link carries the request's id in
 * the app's own scheme, so it needs the app to open, as the text itself says.
 */
function shareText(t: Translate, { id, displayName, need }: VouchCase): string {
  const points = formatCompactCount(need)
  const link = `quorvel://bail/${id}`
  return t(
    `Mình (${displayName}) đang nhờ bảo lãnh 1 cảnh báo trên Quorvel 12 — còn thiếu ${points} điểm. Ai giúp được bấm link này (mở trong app): ${link}`,
    `I (${displayName}) am asking for a vouch to clear 1 strike on Quorvel 12 — ${points} points to go. If you can help, tap this link (opens in the app): ${link}`,
  )
}

/**
 * onStrike gets true for a blow that raises the need and false for one that lowers it. onImpact is
 * separate because it drives the shaking, not the request.
 */
interface HammersProps {
  detail: VouchDetail
  busy: boolean
  onStrike: (up: boolean) => void
  onImpact: () => void
}

/**
 * Translates the viewer's judge state into what HammerPanel needs. An undefined judgeBlock means
 * that the viewer may strike; a value names the reason why not and disables the hammers.
 */
function Hammers({ detail, busy, onStrike, onImpact }: HammersProps) {
  const t = useText()
  const { showToast } = useToast()
  const { judgeBlock, judgeBlockText } = detail.me
  // For 'not_top' and 'guest' the general sentence about Judges is enough. Another block, such as
  // 'judged', shows its own judgeBlockText when a hammer is refused, and falls back to the general
  // sentence if it has none.
  const isOwnReason = judgeBlock !== undefined && judgeBlock !== 'not_top' && judgeBlock !== 'guest'
  return (
    <HammerPanel
      need={detail.case.need} rules={detail.rules} enabled={judgeBlock === undefined} busy={busy} statusText={statusText(t, detail)}
      onStrike={onStrike} onImpact={onImpact}
      onRefused={() => showToast((isOwnReason ? judgeBlockText : undefined)
        ?? t('Chỉ có Người phán xử mới có thể sử dụng búa', 'Only Judges can wield the hammer'))}
      onEarlyRelease={() => showToast(t(
        'Nhấn giữ búa tới khi đầy thanh vận lực mới đập được nha', 'Press and hold the hammer until the channel bar is full to strike',
      ))}
    />
  )
}

/**
 * The line beside the hammers has three outcomes: how to strike, why this viewer has already had
 * their turn, or who may strike at all. With judgeTop 10 the last one reads "Only the top 10
 * Judges can use the hammers".
 */
function statusText(t: Translate, { me: { judgeBlock, judgeBlockText, councilRank = 0 }, rules: { judgeTop } }: VouchDetail): string {
  if (judgeBlock === undefined) {
    return t(
      `Bạn đang top ${councilRank} Người phán xử — nhấn giữ 1 búa cho đầy thanh vận lực để đập (1 lần cho vụ này)`,
      `You are Judge #${councilRank} — press and hold a hammer until the channel bar fills to strike (once per request)`,
    )
  }
  // A 'judged' block without a text falls through to the general line, as do the other blocks.
  // Their own reason appears in the toast of onRefused instead.
  if (judgeBlock === 'judged' && judgeBlockText !== undefined) return judgeBlockText
  return t(`Chỉ top ${judgeTop} Người phán xử mới dùng được búa`, `Only the top ${judgeTop} Judges can use the hammers`)
}
