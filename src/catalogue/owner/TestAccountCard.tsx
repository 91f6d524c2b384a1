/*
 * Shows the username and password that an app listing carries for testing, with a copy button's
 * texts for each. A missing value leaves out its own row, and the card renders nothing when both
 * are missing.
 */
import { MdKey, MdPersonOutline } from 'react-icons/md'
import type { AppListing } from '../../records/appListing.ts'
import { Card } from '../../ui/controls/Card.tsx'
import { CopyableValueRow } from '../../ui/controls/CopyableValueRow.tsx'
import { useText } from '../../ui/strings.ts'

/** With what testers sign in to the app; nothing where it needs no account. */
export function TestAccountCard({ app: { testUsername, testPassword } }: { app: AppListing }) {
  const t = useText()
  // Only undefined counts as missing, so an empty string would still get its row. The return
  // stands after `useText` because React needs the same hooks on every render.
  if (testUsername === undefined && testPassword === undefined) return null
  return (
    <Card>
      <h2 className="title-medium">{t('Tài khoản test', 'Test account')}</h2>
      {testUsername !== undefined && (
        <CopyableValueRow
          icon={<MdPersonOutline />} label={t('Tên đăng nhập', 'Username')} value={testUsername}
          copyLabel={t('Chép tên đăng nhập', 'Copy username')} copiedMessage={t('Đã chép tên đăng nhập', 'Username copied')}
        />
      )}
      {testPassword !== undefined && (
        <CopyableValueRow
          icon={<MdKey />} label={t('Mật khẩu', 'Password')} value={testPassword}
          copyLabel={t('Chép mật khẩu', 'Copy password')} copiedMessage={t('Đã chép mật khẩu', 'Password copied')}
        />
      )}
    </Card>
  )
}
