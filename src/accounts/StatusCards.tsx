/*
 * Turns the restrictions in a user profile into warning cards. The two cards differ in who
 * decides: `AccountLockCard` always renders and expects its caller to know that the member is
 * banned, while `DeviceStatusCard` returns nothing for a device that isn't blocked.
 */
import { MdDeveloperBoard, MdLock, MdPhonelinkLock } from 'react-icons/md'
import type { UserProfile } from '../backend/userProfile.ts'
import { formatTimeDayMonth } from '../core/formats.ts'
import { WarningCard } from '../ui/controls/WarningCard.tsx'
import { type Translate, useText } from '../ui/strings.ts'

interface StatusCardProps {
  profile: UserProfile
}

/** For a banned member. */
export function AccountLockCard({ profile: { bannedUntil } }: StatusCardProps) {
  const t = useText()
  // Without an end date `end` stays undefined, and the text below then speaks of an indefinite
  // lock.
  const end = bannedUntil && formatTimeDayMonth(bannedUntil)
  const time = end === undefined
    ? t('vô thời hạn — liên hệ admin', 'indefinitely — contact the admin')
    : t(`tới ${end}`, `until ${end}`)
  return (
    <WarningCard icon={<MdLock />}>
      {t(
        `Tài khoản bị khóa ${time}. Không nộp báo cáo / đăng app / bỏ phiếu được; app của bạn tạm ẩn khỏi Hôm nay.`,
        `Account locked ${time}. You can’t submit reports / add apps / vote; your apps are hidden from Today for now.`,
      )}
    </WarningCard>
  )
}

/** Why this device may only look; none when it may do everything. */
function deviceBlockMessage(t: Translate, profile: UserProfile): string | undefined {
  // This flag decides alone; a reason or owner name in the profile has no effect while it is
  // false.
  if (!profile.deviceBlocked) return undefined
  if (profile.deviceBlockReason === 'emulator') {
    return t(
      'Bạn đang dùng máy ảo: chỉ xem được, không nộp báo cáo / cài app / bỏ phiếu. Hãy dùng điện thoại thật.',
      'You are on an emulator: view only — no reports, installs or votes. Please use a real phone.',
    )
  }
  // Every reason other than 'emulator', a missing one included, ends up here. An unknown owner is
  // shown as "?".
  const owner = profile.deviceOwnerName ?? '?'
  return t(
    `Thiết bị này đã đăng ký cho tài khoản "${owner}". Mỗi thiết bị chỉ dùng 1 tài khoản — tài khoản này chỉ xem được. Nếu bạn đổi máy hoặc có nhầm lẫn, liên hệ admin.`,
    `This device is registered to the account "${owner}". One account per device — this account is view only. If you changed phones or this is a mistake, contact the admin.`,
  )
}

export function DeviceStatusCard({ profile }: StatusCardProps) {
  const t = useText()
  const message = deviceBlockMessage(t, profile)
  if (message === undefined) return null
  // The icon repeats the reason test of `deviceBlockMessage`, so a new reason needs a change in
  // both places.
  return (
    <WarningCard icon={profile.deviceBlockReason === 'emulator' ? <MdDeveloperBoard /> : <MdPhonelinkLock />}>
      {message}
    </WarningCard>
  )
}
