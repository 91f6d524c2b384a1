import { atom } from 'jotai'
import { phone } from '#phone'
import { callProcedure } from '../backend/client.ts'
import { communityGroupUrl } from '../backend/config.ts'
import { type Scope, useScope } from '../backend/scope.ts'
import { writePreference } from '../backend/settings.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { asObject, textOf } from '../core/json.ts'
import { openExternalLink } from '../platform/device.ts'
import { openedPreferences } from '../platform/preferences.ts'
import { useToast } from '../ui/controls/toast.ts'
import { useText } from '../ui/strings.ts'

/** Without an address the server looks for the one the member signs in with. */
export async function claimGroupJoined(email?: string): Promise<string> {
  const answer = asObject(await callProcedure('claim_group_joined', { p_email: email?.trim() ?? null }), 'claim_group_joined')
  return textOf(answer, 'status', 'pending')
}

/** The member says to have joined the community's Google Group; the server checks that later. */
export function useClaimGroupJoined(): (email?: string) => Promise<void> {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  return async (email) => {
    await claimGroupJoined(email)
    void scope.refresh(userProfileProvider)
    showToast(t(
      'Đã ghi nhận. Hệ thống tự đối chiếu với nhóm và cộng +25 điểm, chậm nhất 30 phút.',
      'Recorded. The system checks the group automatically and adds +25 points, within 30 minutes at the latest.',
    ))
  }
}

/** Opens the group's page, or hands the link over where nothing can open it. */
export function useCommunityGroupLink(): () => Promise<void> {
  const t = useText()
  const { showToast, showErrorToast } = useToast()
  return async function openCommunityGroupLink() {
    if (await openExternalLink(communityGroupUrl)) return
    try {
      await phone.copyText(communityGroupUrl)
      showToast(
        t('Đã copy link. Mở trình duyệt, dán vào thanh địa chỉ.', 'Link copied. Open a browser and paste it into the address bar.'),
        { error: true },
      )
    } catch (error) {
      showErrorToast(error)
    }
  }
}

const collapsedKey = 'group_note_collapsed'
const chosen = atom<boolean | undefined>(undefined)

/** Whether the explanation on the group's card is folded away. The phone remembers it, for whoever uses it. */
export const groupNoteCollapsedProvider = atom((get) => get(chosen) ?? openedPreferences().get(collapsedKey) === true)

export function toggleGroupNote(scope: Scope): void {
  const isCollapsed = !scope.get(groupNoteCollapsedProvider)
  scope.set(chosen, isCollapsed)
  writePreference(collapsedKey, isCollapsed)
}
