/*
 * Shows a bank transfer as a QR code with captions and lets the user save it as a picture. The
 * code on screen is an SVG built from the transfer's payload, while the saved file is a PNG
 * rendered separately from the same transfer. Whether saving fails or is refused, the user is told
 * to take a screenshot instead.
 */
import { MdDownload } from 'react-icons/md'
import { logFailure } from '../core/backendErrors.ts'
import { saveImageToGallery } from '../platform/device.ts'
import { Button } from '../ui/controls/Button.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import styles from './TransferQr.module.css'
import { type BankTransfer, qrModulesOf, renderQrCardPng, transferQrCaptionLines, transferQrPayload } from './transferQr.ts'

/** The tester's account as a code for the owner's banking application. */
export function TransferQrCard(transfer: BankTransfer) {
  const t = useText()
  const { saveTransferQrImage, isSaving } = useSaveTransferQrImage(transfer)
  return (
    <div className={styles.card}>
      <div className={styles.panel}><QrCode text={transferQrPayload(transfer)} label={t('QR chuyển khoản', 'Transfer QR')} /></div>
      {transferQrCaptionLines(transfer).map((line) => <p key={line} className={styles.caption}>{line}</p>)}
      <p className="body-small muted">
        {t(
          'Quét bằng app ngân hàng (máy khác hoặc Lưu ảnh rồi quét từ ảnh). Kiểm lại tên chủ tài khoản trước khi chuyển nha.',
          'Scan with your banking app (on another phone, or Save image and scan it from the photo). Check the holder name before sending.',
        )}
      </p>
      <Button kind="text" icon={<MdDownload />} busy={isSaving} onClick={() => void saveTransferQrImage()}>
        {t('Lưu ảnh', 'Save image')}
      </Button>
    </div>
  )
}

function QrCode({ text, label }: { text: string; label: string }) {
  // The view box is counted in modules, so each dark one is a 1 by 1 square at its own column and
  // row: column 3, row 5 gives "M3 5h1v1h-1z". All squares go into a single path, and the style
  // sheet can scale it freely.
  const { size, dark } = qrModulesOf(text)
  return (
    <svg role="img" aria-label={label} viewBox={`0 0 ${size} ${size}`} shapeRendering="crispEdges" className={styles.code}>
      <path d={dark.map(({ column, row }) => `M${column} ${row}h1v1h-1z`).join('')} />
    </svg>
  )
}

function useSaveTransferQrImage(transfer: BankTransfer) {
  const t = useText()
  const { showToast } = useToast()
  const isMounted = useIsMounted()
  const { run, isBusy } = useBusyAction()
  const saveTransferQrImage = () => run(async () => {
    // Stays false both when the device reports failure and when rendering or saving throws, so one
    // message below serves both.
    let isSaved = false
    try {
      // The PNG is rendered first, inside the same try; the time in milliseconds keeps file names
      // of repeated saves apart.
      isSaved = await saveImageToGallery(await renderQrCardPng(transfer), `quorvel-qr-${Date.now()}.png`)
    } catch (error) {
      logFailure('saveImage', error)
    }
    // Leaving the screen does not stop the saving, it only drops the message.
    if (!isMounted()) return
    if (isSaved) showToast(t('Đã lưu ảnh QR vô thư viện ảnh (Pictures/Quorvel)', 'QR image saved to your gallery (Pictures/Quorvel)'))
    else {
      showToast(t('Máy chưa lưu được ảnh, chụp màn hình QR nha', 'Could not save the image on this phone, take a screenshot of the QR instead'),
        { error: true })
    }
  })
  return { saveTransferQrImage, isSaving: isBusy() }
}
