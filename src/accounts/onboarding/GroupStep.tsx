/*
 * Takes a member through joining the community's Google Group, in three states read from the
 * profile. Before a claim, the member can open the group, enter an email and report having joined.
 * After it, the field is locked and a waiting note replaces the button. Once the profile has a
 * verification time, `GroupStep` shows a confirmation instead. The claim refreshes the profile
 * provider, and the new profile passed in as a prop is what moves the step on.
 */
import { useState } from 'react'
import { MdAlternateEmail, MdCheck, MdHourglassTop, MdOpenInNew } from 'react-icons/md'
import { communityGroupUrl } from '../../backend/config.ts'
import type { UserProfile } from '../../backend/userProfile.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { validateEmail } from '../formChecks.ts'
import { useClaimGroupJoined, useCommunityGroupLink } from '../googleGroup.ts'
import styles from './onboarding.module.css'

export function GroupStep({ profile }: { profile: UserProfile }) {
  const t = useText()
  if (!profile.groupJoinedVerifiedAt) return <JoinGroup profile={profile} />
  // The address is optional: without one the sentence ends right after the word "group".
  const address = profile.groupEmail === undefined ? '' : ` (${profile.groupEmail})`
  return <p>{t('Đã xác nhận bạn là thành viên group', 'Confirmed: you are a member of the group')}{address}.</p>
}

function JoinGroup({ profile }: { profile: UserProfile }) {
  const t = useText()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  const claimGroupJoined = useClaimGroupJoined()
  const openCommunityGroupLink = useCommunityGroupLink()
  // What the member types stays, whatever a later status says.
  const [email, setEmail] = useState(profile.groupEmail ?? profile.email ?? '')
  // A claim is not yet a confirmation. `GroupStep` tests the verification first, so in here a
  // claim time means that the check is still pending.
  const isClaimed = profile.groupJoinClaimedAt !== undefined

  // Everything happens inside `run`, so the button is disabled for as long as the claim takes.
  const claimGroupJoinedWithEmail = () => run(async () => {
    const typed = email.trim()
    const mistake = typed === '' ? undefined : validateEmail(t, typed)
    if (mistake === undefined) await claimGroupJoined(typed === '' ? undefined : typed)
    else showToast(mistake, { error: true })
  })

  // The group's address is also printed as text, so it can be read even where the link won't open.
  return (
    <>
      <p>
        {t(
          'Mọi thành viên tải app của nhau qua Google Group. Hãy join bằng đúng email Google bạn dùng trên Play Store, rồi quay lại bấm "Tôi đã join".',
          'Members install each other’s apps through the Google Group. Join with the same Google email you use on the Play Store, then come back and tap "I have joined".',
        )}
      </p>
      <p className={styles.address}>{communityGroupUrl}</p>
      <Button kind="tonal" icon={<MdOpenInNew />} onClick={() => void openCommunityGroupLink()}>
        {t('Mở Google Group', 'Open Google Group')}
      </Button>
      <TextField
        label={t('Email đã dùng để join', 'Email used to join')} icon={<MdAlternateEmail />} type="email" autoComplete="email"
        value={email} onChange={setEmail} disabled={isClaimed}
        helper={t(
          'Để trống nếu trùng email đăng nhập. Hệ thống đối chiếu theo email này.',
          'Leave blank if it matches your sign-in email. The system verifies by this email.',
        )}
      />
      {isClaimed
        ? (
          <p className={styles.note}>
            <MdHourglassTop />
            {t(
              'Đã ghi nhận — hệ thống tự đối chiếu với nhóm, chậm nhất 30 phút. Chưa thấy? Kiểm tra bạn đã join bằng đúng email.',
              'Recorded — the system syncs with the group, within 30 minutes at the latest. Not confirmed yet? Make sure you joined with the same email.',
            )}
          </p>
        )
        : (
          <Button icon={<MdCheck />} disabled={isBusy()} onClick={() => void claimGroupJoinedWithEmail()}>
            {t('Tôi đã join group', 'I have joined the group')}
          </Button>
        )}
    </>
  )
}
