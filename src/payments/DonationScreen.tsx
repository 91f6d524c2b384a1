/*
 * Lets a member donate by bank transfer or PayPal and shows the chips earned so far. The summary
 * from myDonateProvider decides whether the form or a closed notice appears. In the form,
 * useDonationOrder holds the amount and its transfer order, and its runAction is shared by the
 * leaderboard choice, the saving of the QR code and the proof upload, so that one busy flag covers
 * them. PayPal goes its own way: it copies the member's email if there is one and opens a link,
 * without an order.
 */
import { useState } from 'react'
import { FaPaypal } from 'react-icons/fa'
import {
  MdAdd, MdCameraAlt, MdCheck, MdIcecream, MdInfoOutline, MdOutlineCheckCircle, MdQrCode2, MdRemove, MdUpload,
} from 'react-icons/md'
import { phone } from '#phone'
import { donationPayPalUrl } from '../backend/config.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { formatDayMonthYear, formatVnd } from '../core/formats.ts'
import { openExternalLink, saveImageToGallery } from '../platform/device.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { DonorPreviewChip, useChipAnimation } from '../ui/controls/DonorBadge.tsx'
import { EmptyStateView } from '../ui/controls/EmptyStateView.tsx'
import { FoldingRows } from '../ui/controls/FoldingRows.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { ProgressRing } from '../ui/controls/Progress.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { IceCreamChipIcon } from '../ui/effects/IceCreamChipIcon.tsx'
import { useText } from '../ui/strings.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import {
  type DonationOrder, type DonationSummary, myDonateProvider, nextDonationStep, previousDonationStep, sendDonationProof,
} from './donations.ts'
import styles from './DonationScreen.module.css'
import { DonateShowSelector, DonationBackground, DonationInfoLine, DonationInfoSheet, DonationTransferCard, PayPalLogoButton } from './DonationViews.tsx'
import { usePickTransferProof } from './transferProof.tsx'
import { useBankWait, useDonateShow, useDonationOrder } from './useDonation.ts'
import { VndAmountField } from './VndAmountField.tsx'
import { storeTransferProof } from './vndCalls.ts'

/** Where members buy the administrator an ice cream. */
export function DonationScreen() {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const summary = useSource(myDonateProvider)
  // Before the first answer the defaults hide the info button, as enabled is false.
  // DonationInfoSheet can handle a vndPerChip of 0, since it doesn't divide by it.
  const { enabled = false, vndPerChip = 0 } = summary.data ?? {}
  return (
    <Page
      palette="donation" title={t('Ủng hộ admin 1 cây kem', 'Buy the admin an ice cream')} className={styles.page}
      onRefresh={() => scope.refresh(myDonateProvider)}
      actions={enabled && (
        <IconButton
          icon={<MdInfoOutline />} label={t('Vài điều cần biết', 'A few things to know')}
          onClick={() => void dialogs.openSheet(() => <DonationInfoSheet vndPerChip={vndPerChip} />, { palette: 'donation' })}
        />
      )}
    >
      <DonationBackground>
        <AsyncView value={summary} loading={<SkeletonList count={6} />}>
          {(loaded) => (loaded.enabled
            ? <DonationForm summary={loaded} />
            : <EmptyStateView icon={<MdIcecream />} title={t('Chưa mở ủng hộ nha', 'Donations are not open yet')} />)}
        </AsyncView>
      </DonationBackground>
    </Page>
  )
}

/**
 * Rendered only once the summary is loaded and enabled, so its hooks get a real summary from their
 * first call.
 */
function DonationForm({ summary }: { summary: DonationSummary }) {
  const t = useText()
  const animate = useChipAnimation()
  // May be undefined while loading: then the preview chip is left out and PayPal opens without
  // copying an email.
  const profile = useSource(userProfileProvider).data
  const donation = useDonationOrder(summary)
  const { order, isBusy, runAction } = donation
  const display = useDonateShow(summary, runAction)
  // Kept here and handed down, so the wait for the bank isn't tied to OrderView, which goes away
  // when there is no order.
  const bankWait = useBankWait(summary)
  const donateByPayPal = useDonateByPayPal(profile?.email)
  const { chips, recent } = summary
  return (
    <Content gap={12}>
      <header className={styles.header}>
        <span className={styles.glow}><IceCreamChipIcon size={104} animate={animate} /></span>
        <span className={styles.corner}><PayPalLogoButton onClick={() => void donateByPayPal()} /></span>
      </header>
      <p className={styles.chips}>{chips}{t(' chip', ' chips')}</p>
      <AmountRow donation={donation} />
      <FoldingRows unfolds>
        {order
          ? <OrderView key="order" summary={summary} order={order} busy={isBusy} runAction={runAction} bankWait={bankWait} />
          : (
            <Button key="code" icon={<MdQrCode2 />} busy={isBusy} disabled={!donation.isInRange} onClick={() => void donation.loadDonationOrder()}>
              {t('Lấy mã chuyển khoản', 'Get the transfer code')}
            </Button>
          )}
      </FoldingRows>
      <Button kind="outlined" icon={<FaPaypal />} onClick={() => void donateByPayPal()}>{t('Ủng hộ qua PayPal', 'Donate via PayPal')}</Button>
      <div className={styles.display}>
        <h2 className="title-small">{t('Hiện ở bảng xếp hạng', 'Show on the leaderboard')}</h2>
        {profile && <DonorPreviewChip profile={profile} count={chips} mode={display.show === 'count' ? 'badge' : display.show} />}
      </div>
      <DonateShowSelector
        value={display.show} disabled={isBusy} onChange={display.previewDonateShow} onCommit={(mode) => void display.commitDonateShow(mode)}
      />
      {recent.length > 0 && (
        <section>
          <h2 className="title-small">{t('Mấy lần gần đây', 'Recent donations')}</h2>
          {recent.map(({ id, paidAt, amount, chips: earned }) => (
            <p key={id} className="body-small muted">
              {paidAt ? formatDayMonthYear(paidAt) : '—'} · {formatVnd(amount)} · +{earned}{t(' chip', ' chips')}
            </p>
          ))}
        </section>
      )}
    </Content>
  )
}

/**
 * Both buttons and the field change the same amount. The field passes on what is typed, even out
 * of range, and clamps when it is left; the buttons set clamped steps right away.
 */
function AmountRow({ donation }: { donation: ReturnType<typeof useDonationOrder> }) {
  const t = useText()
  const { amount, clamp, setDonationAmount } = donation
  // Each neighbouring step is clamped before it is compared, so a button at the limit leads
  // nowhere and is disabled. With a range of 2.000 to 500.000 and an amount of 500.000, more is
  // 500.000 too, and amount >= more holds. With 5.000.000 typed, less is at most 500.000, so the
  // minus button leads back into the range.
  const [less, more] = [clamp(previousDonationStep(amount)), clamp(nextDonationStep(amount))]
  // Taken after clamping, so near a limit the label names the shorter step that the tap will
  // really make.
  const [off, added] = [formatVnd(amount - less), formatVnd(more - amount)]
  return (
    <div className={styles.amounts}>
      <IconButton
        kind="outlined" icon={<MdRemove />} label={t(`Bớt ${off}`, `Take off ${off}`)} disabled={less >= amount}
        onClick={() => setDonationAmount(less)}
      />
      <VndAmountField
        label={t('Số tiền', 'Amount')} amount={amount} onChange={setDonationAmount}
        onBlur={() => { if (clamp(amount) !== amount) setDonationAmount(clamp(amount)) }}
      />
      <IconButton
        kind="outlined" icon={<MdAdd />} label={t(`Thêm ${added}`, `Add ${added}`)} disabled={amount >= more}
        onClick={() => setDonationAmount(more)}
      />
    </div>
  )
}

interface OrderViewProps {
  summary: DonationSummary
  order: DonationOrder
  busy: boolean
  runAction: (action: () => Promise<unknown>) => Promise<boolean>
  bankWait: ReturnType<typeof useBankWait>
}

/** The transfer, and what to do until it has arrived. */
function OrderView({ summary, order, busy, runAction, bankWait }: OrderViewProps) {
  const t = useText()
  const { showToast } = useToast()
  const pickTransferProof = usePickTransferProof()
  // Keeps the id of the order and not a plain flag. If another order takes its place, the ids
  // differ and the upload button returns, unless that order already has a proofKey.
  const [provenOrder, setProvenOrder] = useState<string>()

  // Reading and saving the picture are one action, so the save button stays disabled until both
  // are done.
  const saveQrCode = (link: string) => runAction(async () => {
    const isSaved = await saveImageToGallery(await phone.readPicture(link), `quorvel-qr-${order.code}-${Date.now()}`)
    // A refusal comes back as false and not as an error, so it needs its own message, with a
    // screenshot as the way out.
    if (isSaved) showToast(t('Đã lưu mã QR vô thư viện ảnh', 'QR code saved to your photos'))
    else {
      showToast(t('Máy chưa lưu được ảnh, chụp màn hình QR nha', 'Could not save the image on this phone, take a screenshot of the QR instead'),
        { error: true })
    }
  })
  // Choosing a picture happens outside runAction, so the form isn't held busy while the member
  // looks for one. Leaving without a picture ends here with nothing sent.
  async function uploadProof(): Promise<void> {
    const picture = await pickTransferProof({ palette: 'donation' })
    if (!picture) return
    await runAction(async () => {
      // The inner call runs first: the picture is stored, and what that returns is sent with the
      // order's id. If either fails, the two lines below don't run, so the panel doesn't claim an
      // image was sent.
      await sendDonationProof(order.id, await storeTransferProof('donate', order.id, picture))
      // Switches the panel at once, without waiting for an order that carries a proofKey.
      setProvenOrder(order.id)
      showToast(t('Đã gửi ảnh — admin sẽ kiểm tra.', 'Image sent — the admin will check it.'))
    })
  }

  return (
    <div className={styles.order}>
      <DonationTransferCard bank={summary.bank} order={order} amount={order.amount} onSave={busy ? undefined : (link) => void saveQrCode(link)} />
      {provenOrder === order.id || order.proofKey !== undefined
        ? (
          <DonationInfoLine icon={<MdOutlineCheckCircle />}>
            {t('Đã gửi ảnh chuyển khoản, admin sẽ kiểm giùm', 'Screenshot sent, the admin will check it')}
          </DonationInfoLine>
        )
        : (
          <>
            <DonationInfoLine icon={<MdCameraAlt />}>
              {t(
                'Đã chuyển mà lâu chưa thấy cập nhật? Tải ảnh chụp chuyển khoản lên để admin kiểm tra.',
                'Transferred but nothing updated for a while? Upload a screenshot of the transfer for the admin to check.',
              )}
            </DonationInfoLine>
            <Button kind="outlined" icon={<MdUpload />} disabled={busy} onClick={() => void uploadProof()}>
              {t('Tải ảnh chuyển khoản', 'Upload transfer screenshot')}
            </Button>
          </>
        )}
      {bankWait.isWaiting
        ? <p className={styles.waiting}><ProgressRing isPatient size={18} stroke={2} />{t('Đang chờ ngân hàng báo…', 'Waiting for the bank…')}</p>
        : <Button kind="outlined" icon={<MdCheck />} onClick={bankWait.startBankWait}>{t('Tôi chuyển xong rồi', 'I have transferred')}</Button>}
    </div>
  )
}

/** The e-mail address lets the administrator know whose money it is. */
function useDonateByPayPal(email: string | undefined): () => Promise<void> {
  const t = useText()
  const { showToast } = useToast()
  const isMounted = useIsMounted()
  return async () => {
    // Without an email, not loaded yet or empty, there is nothing to copy, and the link opens
    // directly.
    if (email) {
      await phone.copyText(email)
      // The screen may have been left while the copying ran; then neither the toast nor PayPal
      // should appear over another screen.
      if (!isMounted()) return
      showToast(t(
        'Đã chép email của bạn, dán vào lời nhắn bên PayPal để admin cộng chip nha',
        'Your email is copied. Paste it into the PayPal note so the admin can add your chips',
      ))
    }
    await openExternalLink(donationPayPalUrl)
  }
}
