/*
 * Supplies a group's page with the handlers behind its buttons, plus a flag that tells whether one
 * of them is running. A handler usually asks in a dialog first and ends without a call when the
 * user backs out. The server call then goes through runGroupAction, which refreshes the group data
 * and shows the success message. Numbers shown in a dialog come from the given details or from
 * data already held, whereas the messages about refunds use what the server answered.
 */
import { useRef } from 'react'
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import type { Source } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { useRateApp } from '../catalogue/member/useRateApp.ts'
import { areGemsOff } from '../core/balances.ts'
import { appDetailProvider } from '../records/appSources.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useCopyText } from '../ui/controls/useCopyText.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import {
  cancelCustomGroup, castDissolveVote, changeGroupApp, kickGroupMember, leaveGroup, openDissolveVote, setCustomGroupPassword,
  setQueueStartVote, startCustomGroup,
} from './groupCalls.ts'
import { activeMembersOf, type GroupDetail, type GroupMember, type GroupVote } from './groupDetail.ts'
import { leaveSelfRunText, useGroupMessages } from './groupMessages.ts'
import { seatFeeRange } from './groupRules.ts'
import { myGroupStatusProvider, refreshAfterGroupChange } from './groupSources.ts'
import { showGroupTextDialog } from './GroupTextDialog.tsx'
import { pickGroupApp } from './pickGroupApp.tsx'

/** What a member or the leader does on a group's page. What changed is read again after each. */
export function useGroupActions(groupId: string) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const isShown = useIsMounted()
  const copyText = useCopyText()
  const rateApp = useRateApp()
  const { pop } = useNavigation()
  const { showToast, showErrorToast } = useToast()
  const { run, isBusy } = useBusyAction()
  const messages = useGroupMessages()

  // Gives each action a key of its own, so that run doesn't take it for a repeat of one still
  // going. A ref keeps counting across renders without causing one.
  const actionCount = useRef(0)

  /** What a dialog needs to begin with. A second tap meanwhile opens no second one. */
  const read = async <T,>(source: Source<T>): Promise<T | undefined> =>
    (await run('read', () => scope.fetch(source)) && isShown() ? scope.peek(source) : undefined)

  /**
   * Refuses no second action: the user may have said yes to it while the first still ran. A message of the action's own gives
   * way to the one for its success.
   */
  const runGroupAction = (action: () => Promise<unknown>, successMessage?: string) => run(`action ${actionCount.current++}`, async () => {
    // When this rejects, both the refresh and the success message are skipped and the error passes
    // to run.
    await action()
    refreshAfterGroupChange(scope)
    if (successMessage !== undefined) showToast(successMessage)
  })

  return {
    busy: isBusy(),

    chooseStart: (startNow: boolean) => runGroupAction(async () => {
      // The vote answers with a group id when it made the group start and with undefined when it
      // was merely saved. The message depends on that, so it is shown here and not passed as
      // successMessage.
      showToast(await setQueueStartVote(startNow) === undefined ? messages.choiceSaved : messages.startedEarly)
    }),

    async changeApp() {
      // Comes back undefined when, for one, the page was left during the read; then no dialog
      // opens.
      const overview = await read(myGroupStatusProvider)
      if (!overview) return
      const app = await pickGroupApp(dialogs, overview.eligibleApps, { without: overview.queueAppId, alwaysAsk: true })
      if (app) await runGroupAction(() => changeGroupApp(app.id), messages.switchedTo(app.name))
    },

    async leave({ group, isLeader }: GroupDetail) {
      const label = t('Rời hàng đợi', 'Leave queue')
      // A leader, or anyone in a self-run group, gets the text about self-run groups. The sentence
      // about the refunded deposit is for the others.
      const body = isLeader || group.kind === 'custom'
        ? leaveSelfRunText(isLeader, t)
        : t('Rời nhóm đang tạo? Thỏi cọc (nếu có) được hoàn ngay.', 'Leave the forming group? Any deposit is refunded right away.')
      if (!await dialogs.confirm({ title: label, body, confirmLabel: label })) return
      await runGroupAction(leaveGroup, messages.left)
      pop()
    },

    async startNow(detail: GroupDetail) {
      const { size, refundIfCancel } = detail.group
      // Counts the active members rather than taking memberCount, since the seats left empty
      // decide the refund.
      const count = activeMembersOf(detail).length
      // Peeking reads what is already held and loads nothing, so 10 stands in until the overview
      // is there.
      const step = scope.peek(myGroupStatusProvider)?.customSeatStep ?? 10
      // An estimate for the question only. With 3 active members of 4 and a step of 10,
      // seatFeeRange gets (4, 3, 10). A full group gives 0, and so does a refundIfCancel of
      // exactly 0; when that field is undefined, the estimate is still made.
      const refund = count < size && refundIfCancel !== 0 ? seatFeeRange(size, count, step) : 0
      const label = t('Bắt đầu luôn', 'Start now')
      const isSure = await dialogs.confirm({
        title: `${label}?`, confirmLabel: label,
        body: t(
          `Nhóm bắt đầu với ${count}/${size} người. Hoàn ${refund} điểm phí các chỗ trống.`,
          `The group starts with ${count}/${size} members. ${refund} points for empty seats are refunded.`,
        ),
      })
      if (!isSure) return
      await runGroupAction(async () => {
        const points = await startCustomGroup(groupId)
        // A number is the refund that the server really made, which may differ from the estimate.
        // Anything else is displayed as an error but not thrown, so runGroupAction still refreshes
        // the page.
        if (typeof points === 'number') showToast(t(`Nhóm đã bắt đầu · hoàn ${points} điểm`, `Group started · ${points} points refunded`))
        else showErrorToast(points)
      })
    },

    async setPassword() {
      const password = await showGroupTextDialog(dialogs, {
        title: t('Mật mã', 'Password'), label: t('Mật mã (không bắt buộc)', 'Password (optional)'), maxLength: 32,
        helper: t('Để trống = bỏ mật mã', 'Leave empty to remove it'), confirmLabel: t('Lưu', 'Save'),
      })
      // Undefined means the dialog was dismissed. An empty string is a real answer that removes
      // the password, so a plain falsy check would break removal.
      if (password === undefined) return
      await runGroupAction(() => setCustomGroupPassword(groupId, password),
        password.trim() === '' ? t('Đã bỏ mật mã', 'Password removed') : t('Đã đổi mật mã', 'Password changed'))
    },

    async cancel({ group: { refundIfCancel = 0, cancelDays } }: GroupDetail) {
      // The sentence about gems is left out while gems are switched off, judged by the profile
      // already held.
      const gems = areGemsOff(scope.peek(userProfileProvider)?.gems) ? '' : t(' Ngọc không hoàn.', ' Gems are not refunded.')
      const isSure = await dialogs.confirm({
        title: t('Hủy nhóm?', 'Cancel the group?'), confirmLabel: t('Hủy nhóm', 'Cancel group'), danger: true,
        body: t(
          `Hủy hôm nay hoàn ${refundIfCancel} điểm (mỗi ngày mất 1/${cancelDays} phí).${gems}`,
          `Cancelling today refunds ${refundIfCancel} points (1/${cancelDays} lost per day).${gems}`,
        ),
      })
      if (!isSure) return
      await runGroupAction(async () => {
        const points = await cancelCustomGroup(groupId)
        // States the points that the server returned, not the figure from the dialog, which was
        // worked out when the details were read.
        showToast(t(`Đã hủy nhóm · hoàn ${points} điểm`, `Group cancelled · ${points} points refunded`))
      })
    },

    // Works without the server, so nothing is refreshed. The text shows the short number, as in
    // #12, while the link carries the id that the group's address needs.
    invite({ group: { seq } }: GroupDetail) {
      const link = `quorvel://group/${groupId}`
      copyText(
        t(`Vào nhóm #${seq} của mình trên Quorvel nha: ${link}`, `Join my group #${seq} on Quorvel: ${link}`),
        t('Đã chép link mời', 'Invite link copied'),
      )
    },

    // The question states the size of the majority's base: in a group of 4 more than half means 3,
    // so besides the opener two more have to agree.
    async openVote({ group: { memberCount } }: GroupDetail) {
      const reason = await showGroupTextDialog(dialogs, {
        title: t('Mở biểu quyết tan rã nhóm?', 'Open a vote to dissolve the group?'),
        body: t(
          `Cần quá bán cả nhóm (${memberCount} người) đồng ý trong 48 giờ. Bạn được tính là 1 phiếu đồng ý.`,
          `A majority of the whole group (${memberCount} people) must agree within 48 hours. You count as one "agree" vote.`,
        ),
        label: t('Lý do (tùy chọn)', 'Reason (optional)'), maxLength: 300, multiline: true, confirmLabel: t('Mở biểu quyết', 'Open vote'),
      })
      // Only a dismissed dialog stops here. The reason is optional, so an empty one is sent.
      if (reason === undefined) return
      await runGroupAction(async () => {
        if (await openDissolveVote(groupId, reason) === 'passed') showToast(t('Nhóm đã tan rã.', 'The group has been dissolved.'))
      }, t('Đã mở biểu quyết', 'Vote opened'))
    },

    castBallot: ({ id }: GroupVote, agree: boolean) => runGroupAction(async () => {
      const result = await castDissolveVote(id, agree)
      // Only a ballot that decides the vote brings a message. For any other answer the refreshed
      // page has to speak for itself.
      if (result === 'passed') {
        showToast(t('Quá bán đồng ý — nhóm đã tan rã.', 'Majority agreed — the group has been dissolved.'))
      } else if (result === 'failed') {
        showToast(t('Biểu quyết không đạt, nhóm tiếp tục.', 'The vote failed; the group continues.'))
      }
    }),

    /** An earlier review is read first, so that new stars don't erase its text. */
    async rateMemberApp({ app }: GroupMember) {
      // Without an app there is nothing to rate.
      if (!app) return
      const listing = await read(appDetailProvider(app.id))
      if (!listing) return
      // The callback lets rateApp decide when to send, while the sending still goes through
      // runGroupAction with its refresh and error path.
      await rateApp(listing, (action) => runGroupAction(async () => {
        await action()
        // Refreshes what belongs to the rated app; the group's own data follows in runGroupAction.
        refreshSections(scope, [], app.id)
      }))
    },

    async kickMember({ userId, displayName }: GroupMember, { group }: GroupDetail) {
      // The consequences differ by stage: while the group is forming the member just leaves,
      // whereas later their app also goes back to the Pool and the testing of it ends.
      const reason = await showGroupTextDialog(dialogs, {
        title: `Kick ${displayName}?`,
        body: group.status === 'forming'
          ? t('Người này rời nhóm và không vào lại nhóm này được.', 'They leave the group and cannot rejoin it.')
          : t(
            'Người này rời nhóm, app của họ về Pool; cả nhóm thôi test app đó. Họ không bị trừ điểm.',
            'They leave; their app returns to Pool and the group stops testing it. They lose no points.',
          ),
        label: t('Lý do (bắt buộc)', 'Reason (required)'), maxLength: 300, multiline: true, confirmLabel: 'Kick', danger: true,
      })
      if (reason === undefined) return
      // Surrounding spaces don't count, so " ok " has length 2 and is refused, while "bad" passes.
      // The check comes after the dialog has answered, so the user has to open it again to give a
      // longer reason.
      if (reason.trim().length < 3) {
        showToast(t('Hãy ghi lý do kick', 'Please give a reason'), { error: true })
        return
      }
      await runGroupAction(() => kickGroupMember(groupId, userId, reason), t(`Đã kick ${displayName}`, `Kicked ${displayName}`))
    },
  }
}
