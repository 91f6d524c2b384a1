/*
 * Loads one mission and lets its owner follow and complete the escrow deposit. The details appear
 * only if the mission has vnd data that passes hasEscrowDetails; otherwise a note takes their
 * place. EscrowView then picks one of three states, cancelled, full or pending, and offers
 * spending the balance or uploading a transfer proof, each followed by a refresh of the sources it
 * affects. The outer screen compares successive values of escrowReceived, so that an increase
 * found by a reload is announced.
 */
import { useEffect, useRef } from 'react'
import { MdCancel, MdInfoOutline, MdLock, MdOutlineAddPhotoAlternate, MdOutlineShield } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { formatVnd } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { EscrowStatusChip, showWhatIsEscrowDialog } from '../missions/EscrowStatusChip.tsx'
import type { Mission } from '../missions/mission.ts'
import { missionDetailProvider, refreshAfterMissionChange } from '../missions/missionSources.ts'
import { missionStatusLabel } from '../missions/missionTexts.ts'
import { useEscrowRefresh } from '../missions/useEscrowRefresh.ts'
import { hasEscrowDetails, type VndMissionInfo } from '../missions/vndMission.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { NoteLine } from '../ui/controls/NoteLine.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { EscrowProgressSummary } from './EscrowProgressSummary.tsx'
import styles from './payments.module.css'
import { PendingEscrow } from './PendingEscrow.tsx'
import { usePickTransferProof } from './transferProof.tsx'
import { sendEscrowProof, spendVndBalance, storeTransferProof } from './vndCalls.ts'
import { myVndProvider } from './vndSources.ts'

interface EscrowScreenProps {
  missionId: string
  /** The form that made the mission has led here. */
  justCreated: boolean
}

/** Where the owner of a paid mission deposits the reward with the administrator. */
export function EscrowScreen({ missionId, justCreated }: EscrowScreenProps) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const mission = useSource(missionDetailProvider(missionId))
  // EscrowView receives the opposite of this as isWaiting, which it hands on to PendingEscrow.
  const hasGivenUp = useEscrowRefresh(missionId)
  // Called here and not in EscrowView, so the remembered amount does not depend on whether
  // AsyncView is currently showing the loaded content.
  useArrivalAnnouncement(mission.data?.vnd)
  return (
    <Page
      title={t('Chốt', 'Escrow')} onRefresh={() => scope.refresh(missionDetailProvider(missionId))}
      actions={(
        <IconButton icon={<MdInfoOutline />} label={t('Chốt là gì?', 'What is escrow?')} onClick={() => void showWhatIsEscrowDialog(dialogs)} />
      )}
    >
      <AsyncView value={mission}>
        {(loaded) => (
          <Content gap={12}>
            {loaded.vnd && hasEscrowDetails(loaded.vnd)
              ? <EscrowView mission={loaded} vnd={loaded.vnd} justCreated={justCreated} isWaiting={!hasGivenUp} />
              : (
                <NoteLine icon={<MdLock />}>
                  {t('Chỉ chủ app xem được thông tin tiền chốt', 'Only the app owner can see escrow details')}
                </NoteLine>
              )}
          </Content>
        )}
      </AsyncView>
    </Page>
  )
}

/** Tells of every amount that arrives while the screen is open, also when a reload in between has failed. */
function useArrivalAnnouncement(vnd: VndMissionInfo | undefined): void {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  // Holds the amount last seen. A ref is used because changing it must not cause a render, and
  // because it outlives renders in which vnd is undefined.
  const known = useRef<number>(undefined)
  useEffect(() => {
    // Leaves the remembered amount alone while there is no data, so money that arrives during a
    // gap is still counted afterwards.
    if (!vnd) return
    // The first value seen is compared with itself and gives 0, so a deposit made before the
    // screen opened is not announced. If 100,000 was known and 250,000 is loaded, 150,000 has
    // arrived.
    const arrived = vnd.escrowReceived - (known.current ?? vnd.escrowReceived)
    // Stored before the early return below, so a decrease also becomes the new starting point. It
    // also makes a rerun of the effect for another reason, such as a new t, find a difference of 0
    // and stay silent.
    known.current = vnd.escrowReceived
    if (arrived <= 0) return
    // Other views show this mission and the owner's summary too, so both are brought up to date
    // before the toast.
    refreshAfterMissionChange(scope)
    void scope.refresh(myVndProvider)
    showToast(vnd.escrowFull
      ? t('Đã nhận đủ tiền chốt 🎉', 'Escrow received in full 🎉')
      : t(`Đã nhận thêm ${formatVnd(arrived)}`, `Received ${formatVnd(arrived)}`))
  }, [vnd, t, scope, showToast])
}

interface EscrowViewProps {
  mission: Mission
  vnd: VndMissionInfo
  justCreated: boolean
  isWaiting: boolean
}

function EscrowView({ mission, vnd, justCreated, isWaiting }: EscrowViewProps) {
  const t = useText()
  const scope = useScope()
  const { replace, pop, canPop } = useNavigation()
  const { showToast } = useToast()
  const isMounted = useIsMounted()
  const pickTransferProof = usePickTransferProof()
  const { run, isBusy } = useBusyAction()
  const { id, status } = mission
  const isCancelled = status === 'cancelled'

  // No toast is shown here: if the reloaded mission has a higher escrowReceived,
  // useArrivalAnnouncement reports it. The mission reload is awaited so that the action lasts
  // until this screen has its new figures, while the owner's summary refreshes on its own.
  const applyBalance = () => run(async () => {
    await spendVndBalance(mission)
    void scope.refresh(myVndProvider)
    await scope.refresh(missionDetailProvider(id))
  })
  async function uploadProof(): Promise<void> {
    // Picking happens outside run, so the screen is not marked busy while the user chooses. Ending
    // without a picture sends nothing.
    const picture = await pickTransferProof()
    if (!picture) return
    await run(async () => {
      // The inner call finishes first, since its result is the argument for the outer one. If
      // storing the picture fails, no proof is sent and no success toast appears.
      await sendEscrowProof(id, await storeTransferProof('escrow', id, picture))
      void scope.refresh(myVndProvider)
      // The upload may outlast the screen, so the toast is skipped once the user has left; the
      // refresh above is started either way.
      if (isMounted()) showToast(t('Đã gửi ảnh — admin sẽ kiểm tra.', 'Image sent — the admin will check it.'))
    })
  }

  // Cancellation is tested before escrowFull, so a cancelled mission with a full deposit shows its
  // refund note and not the success note. The last button goes back only if there is a page to go
  // back to and the user did not come from the creation form. Otherwise it puts the mission page
  // in this screen's place.
  return (
    <>
      <div>
        <h2 className="title-medium">{mission.title}</h2>
        <p className="muted">{mission.appName} · {missionStatusLabel(t, status)}</p>
      </div>
      <div><EscrowStatusChip mission={mission} /></div>
      <EscrowProgressSummary vnd={vnd} />
      <FoldingRows>
        {isCancelled
          ? <CancelledEscrow key="cancelled" vnd={vnd} status={status} />
          : vnd.escrowFull
            ? (
              <NoteLine key="full" icon={<MdOutlineShield />} color="var(--success)">
                {t(
                  'Đã chốt đủ — tester thấy thẻ xanh "Chủ app đã chốt".',
                  'Escrow complete — testers see the green "Owner escrow paid" chip.',
                )}
              </NoteLine>
            )
            : (
              <PendingEscrow
                key="pending" mission={mission} vnd={vnd} busy={isBusy()} isWaiting={isWaiting} onUseBalance={() => void applyBalance()}
              />
            )}
        <div key="rest" className={styles.block}>
          {!isCancelled && (
            <>
              <p className="body-small muted">
                {t(
                  'Đã chuyển mà lâu chưa thấy cập nhật? Tải ảnh chụp chuyển khoản lên để admin kiểm tra.',
                  'Transferred but nothing updated for a while? Upload a screenshot of the transfer for the admin to check.',
                )}
              </p>
              <Button kind="outlined" icon={<MdOutlineAddPhotoAlternate />} busy={isBusy()} onClick={() => void uploadProof()}>
                {t('Tải ảnh chuyển khoản', 'Upload transfer screenshot')}
              </Button>
            </>
          )}
          <p className="body-small muted">
            {t(
              'Tiền chốt là tiền bạn gửi trước để bảo đảm trả tester (không phải phí dịch vụ). Bạn trả đủ cho tester thì admin hoàn lại; không trả thì admin dùng tiền chốt trả tester. Chốt không bắt buộc.',
              'Escrow is money you deposit in advance to guarantee testers get paid (not a service fee). Pay testers in full and the admin refunds it; otherwise the admin pays testers from it. Escrow is optional.',
            )}
          </p>
          <Button kind="tonal" wide onClick={() => (justCreated || !canPop() ? replace(pathTo('/missions/:id', { id })) : pop())}>
            {justCreated && !vnd.escrowFull ? t('Để sau', 'Later') : t('Xem nhiệm vụ', 'View mission')}
          </Button>
        </div>
      </FoldingRows>
    </>
  )
}

function CancelledEscrow({ vnd, status }: { vnd: VndMissionInfo; status: string }) {
  const t = useText()
  // The default applies only when escrowHeld is undefined, in which case the whole received amount
  // counts as held. A real 0 stays 0 and means nothing is left to refund.
  const { rejectReason, escrowReceived, escrowHeld = escrowReceived } = vnd
  const amount = formatVnd(escrowHeld)
  // Conditions that fail leave undefined, an empty string or false in the array, and the filter
  // removes them. With 300,000 received, 0 held and no reason, no line is left.
  const lines = [
    rejectReason && t(`Admin từ chối: ${rejectReason}`, `Rejected by admin: ${rejectReason}`),
    escrowReceived > 0 && escrowHeld > 0 && t(`Tiền chốt đã nộp (${amount}) sẽ được admin hoàn lại.`, `The escrow paid (${amount}) will be refunded by the admin.`),
  ].filter(Boolean)
  // An empty join is falsy, so the mission's status label stands in when there is nothing to tell.
  // The pre-line style is needed for the newline between two lines to show as a break.
  return (
    <NoteLine icon={<MdCancel />} color="var(--error)">
      <span style={{ whiteSpace: 'pre-line' }}>{lines.join('\n') || missionStatusLabel(t, status)}</span>
    </NoteLine>
  )
}
