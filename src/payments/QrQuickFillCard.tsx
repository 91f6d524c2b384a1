/*
 * Fills a payout account form from a VietQR code in a photo. The card is only the view: its
 * buttons name a picture source, and the hook's scan takes it from there, picking a picture,
 * looking for a payment code in it and handing the fields found to the caller's fill. The owner of
 * the form connects the two, passing the hook's scan and busy state to the card. Nothing is saved
 * here; the member checks the fields and saves them himself.
 */
import { MdCameraAlt, MdOutlineImage, MdQrCodeScanner } from 'react-icons/md'
import { scanQrCodes } from '../backend/compression.ts'
import { logFailure } from '../core/backendErrors.ts'
import { parseVietQrPayload, type VietQrTarget } from '../core/vietQr.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { ProgressRing } from '../ui/controls/Progress.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { usePickPictures } from '../ui/usePickPictures.ts'
import { findBankByBin } from './banks.ts'
import styles from './payments.module.css'
import type { PayoutAccountFields } from './payoutAccountForm.ts'

type PictureSource = 'camera' | 'gallery'

interface QrQuickFillCardProps {
  isScanning: boolean
  /**
   * Separate from isScanning, which only shows the ring: the parent must set this too if the
   * buttons are to be locked during a scan.
   */
  disabled: boolean
  onScan: (source: PictureSource) => void
}

export function QrQuickFillCard({ isScanning, disabled, onScan }: QrQuickFillCardProps) {
  const t = useText()
  return (
    <Card className={styles.stack}>
      <p className={styles.row}>
        <MdQrCodeScanner size={20} />
        <span className={`title-small ${styles.grow}`}>{t('Điền nhanh từ mã QR nhận tiền', 'Quick fill from a payment QR')}</span>
        {isScanning && <ProgressRing size={18} stroke={2} />}
      </p>
      <div className={styles.choices}>
        <Button kind="outlined" wide={false} icon={<MdCameraAlt />} disabled={disabled} onClick={() => onScan('camera')}>
          {t('Chụp QR', 'Scan QR')}
        </Button>
        <Button kind="outlined" wide={false} icon={<MdOutlineImage />} disabled={disabled} onClick={() => onScan('gallery')}>
          {t('Chọn ảnh QR', 'Pick QR image')}
        </Button>
      </div>
    </Card>
  )
}

/** Fills in what the member's own banking application shows as a code. */
export function useQrQuickFill(fill: (fields: Partial<PayoutAccountFields>) => void) {
  const t = useText()
  const { showToast } = useToast()
  const isMounted = useIsMounted()
  const pickPictures = usePickPictures({ tellsReasonOnly: true })
  const { run, isBusy } = useBusyAction()

  async function scan(source: PictureSource): Promise<void> {
    const [picture] = await pickPictures({ source })
    // No picture came back, or the screen was left while picking; both end quietly without a
    // message.
    if (!picture || !isMounted()) return
    // Busy covers reading the picture, not the time spent in the camera or gallery.
    await run(async () => {
      const target = await findTarget(picture)
      if (!isMounted()) return
      if (!target) {
        showToast(t('Không thấy mã VietQR nhận tiền trong ảnh', 'No VietQR payment code found in the image'), { error: true })
        return
      }
      const bank = findBankByBin(target.bin)
      // Holder and bank are added only when known, so a code without a holder name leaves that key
      // out of the partial fields instead of passing an empty one. The account number is filled
      // even if the bank is unknown.
      fill({ accountNo: target.account, ...(target.holder && { holder: target.holder.toUpperCase() }), ...(bank && { bank: bank.bin }) })
      if (bank) showToast(t('Đã điền từ QR, kiểm lại rồi bấm Lưu nha', 'Filled from the QR, check it and tap Save'))
      else {
        showToast(t('Ngân hàng trong mã QR chưa có trong danh sách, chọn tay nha', 'The bank in this QR is not in the list, please pick it yourself'),
          { error: true })
      }
    })
  }

  return { scan, isScanning: isBusy() }
}

/** The first code in the picture that sends money somewhere. */
async function findTarget(picture: Uint8Array): Promise<VietQrTarget | undefined> {
  try {
    // The quick pass comes first; the thorough one runs only if the quick one gave no code that
    // parses as VietQR. A picture with a web link and a payment code still succeeds, since codes
    // that do not parse are passed over.
    for (const thorough of [false, true]) {
      const target = (await scanQrCodes(picture, { thorough })).map(parseVietQrPayload).find((found) => found !== undefined)
      if (target) return target
    }
    return undefined
  } catch (error) {
    // A failed read is logged and then treated like a picture without a code, so scan shows the
    // same message for both.
    logFailure('Đọc QR', error)
    return undefined
  }
}
