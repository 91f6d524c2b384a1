/*
 * Builds the link to a transfer's QR image and shows the picture behind it. The query parameters
 * are encoded, so spaces and accents in the message survive. An amount of 0 is left out of the
 * link.
 */
import { qrImageUrl } from '../backend/config.ts'
import { NetworkPhoto } from '../ui/controls/NetworkPhoto.tsx'
import { useText } from '../ui/strings.ts'
import styles from './TransferQr.module.css'

interface Transfer {
  bank: { code: string; account: string }
  amount: number
  message: string
}

/** The picture of a code for a transfer to the administrator. */
export const qrImageLink = ({ bank, amount, message }: Transfer): string => `${qrImageUrl}?${new URLSearchParams({
  acc: bank.account, bank: bank.code, ...(amount > 0 && { amount: String(amount) }), des: message,
})}`

/**
 * Keyed by its link: a changed amount mounts a new photo, so no earlier picture or error stays
 * behind.
 */
export function TransferQrPicture({ link }: { link: string }) {
  const t = useText()
  return (
    <div className={styles.panel}>
      <NetworkPhoto
        key={link} address={link} width={260} height={260} fit="contain" alt={t('QR chuyển khoản', 'Transfer QR')}
        errorView={(
          <p className={styles.failure}>
            {t('Không tải được mã QR — chuyển khoản theo thông tin bên dưới.', 'Could not load the QR code — transfer using the details below.')}
          </p>
        )}
      />
    </div>
  )
}
