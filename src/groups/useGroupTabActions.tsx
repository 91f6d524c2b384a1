/*
 * Supplies the group tab with its actions: joining the queue or a starter group, voting for an
 * early start, changing the queued app and leaving. Both ways of joining share one path that picks
 * an app, asks, sends and then either opens the started group or reports the place in the queue.
 * All calls go through the same busy action, and the data is refreshed once the server has
 * answered. After a dialog the handlers check that the tab is still shown, so nothing is sent for
 * a user who has moved on.
 */
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { GoldGlyphText, goldGlyph } from '../ui/controls/GlyphText.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import type { GroupEligibleApp, GroupOverview } from './group.ts'
import { changeGroupApp, joinGroupQueue, joinStarterGroup, leaveGroup, type QueueJoinResult, setQueueStartVote } from './groupCalls.ts'
import { groupRoutePath } from './groupRules.ts'
import { refreshAfterGroupChange } from './groupSources.ts'
import { leaveSelfRunText, useGroupMessages } from './groupMessages.ts'
import styles from './GroupDialogs.module.css'
import { pickGroupApp } from './pickGroupApp.tsx'

/** What the user does on the tab: one action at a time, each asked about before it begins. */
export function useGroupTabActions(overview: GroupOverview) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const isShown = useIsMounted()
  const { push } = useNavigation()
  const { showToast } = useToast()
  const { run: runGroupTabAction, isBusy } = useBusyAction()
  const messages = useGroupMessages()

  // The question and the call are passed in, so the two ways of joining can differ in text and
  // server function but not in the order of steps.
  async function join(ask: (app: GroupEligibleApp) => Promise<boolean>, send: (appId: string) => Promise<QueueJoinResult>) {
    const app = await pickGroupApp(dialogs, overview.eligibleApps)
    // The tab may go away while either dialog is open, hence one check after the choice and
    // another after the question.
    if (!app || !isShown() || !await ask(app) || !isShown()) return
    await runGroupTabAction(async () => {
      // A groupId means that this join filled the group. Otherwise the numbers describe the queue:
      // count 3, size 12 and position 3 read "3/12 · position #3".
      const { groupId, count, size, position = 0 } = await send(app.id)
      // Comes before openStarted, which may return early; the data has to be refreshed even if the
      // tab has gone.
      refreshAfterGroupChange(scope)
      if (groupId !== undefined) openStarted(groupId, messages.full)
      else {
        showToast(t(
          `Đã vào hàng đợi: ${count}/${size} · vị trí #${position}`,
          `Joined the queue: ${count}/${size} · position #${position}`,
        ))
      }
    })
  }

  function openStarted(groupId: string, message: string) {
    // Once the tab has gone there is neither message nor navigation, so the user isn't pulled away
    // from the page they went to.
    if (!isShown()) return
    showToast(message)
    void push(groupRoutePath(groupId))
  }

  const { groupSize, groupDays, installHours, goldDeposit, goldHeld, forming } = overview
  const confirmLabel = t('Tham gia', 'Join')
  // Group size, hours, days and deposit come from the overview. The gift of 1 bar, the limit of 2
  // and the penalties are written into the text, so a changed rule means editing both languages.
  const confirmQueueJoin = ({ name }: GroupEligibleApp) => dialogs.confirm({
    confirmLabel,
    title: t('Tham gia hàng đợi nhóm?', 'Join the group queue?'),
    body: (
      <GoldGlyphText
        className={styles.text}
        text={t(
          `App "${name}" sẽ được đem vào nhóm ${groupSize} người. Khi đủ người, bạn có ${installHours} giờ để cài app của mọi thành viên, rồi test mỗi ngày trong ${groupDays} ngày. Thiếu ngày nào bị trừ % điểm như thiếu quota.\n\n`
          + `Vào hàng đợi cọc ${goldDeposit} ${goldGlyph} — hoàn lại khi bạn rời hàng đợi hoặc nhóm xong. Nhóm bắt đầu test: bạn được tặng 1 thỏi (tối đa 2). Bị phạt trong nhóm mà nhóm tan rã sớm: mất thỏi cọc, bị trừ thêm 2 thỏi và lần sau phải cọc 2 thỏi.`,
          `App "${name}" will be brought into a group of ${groupSize}. Once full, you have ${installHours} hours to install every member’s app, then test every day for ${groupDays} days. Each missed day costs a % of points like a missed quota.\n\n`
          + `Entering the queue takes a deposit of ${goldDeposit} ${goldGlyph} — refunded when you leave the queue or the group finishes. When the group starts testing you get 1 gold bar as a gift (up to 2). Penalized in a group that dissolves early: you lose the deposit, 2 more bars are taken and next time you must deposit 2 bars.`,
        )}
      />
    ),
  })
  // Uses the same size, hours and days as the queue question, but promises no deposit and gives
  // the bar at the end instead of at the start of testing.
  const confirmStarterJoin = ({ name }: GroupEligibleApp) => dialogs.confirm({
    confirmLabel,
    title: t('Vào nhóm Mầm non?', 'Join a starter group?'),
    body: (
      <GoldGlyphText
        className={styles.text}
        text={t(
          `App "${name}" sẽ vào nhóm Mầm non ${groupSize} người. Khi đủ người, bạn có ${installHours} giờ để cài app mọi thành viên, rồi test mỗi ngày trong ${groupDays} ngày.\n\n`
          + `Không cọc ${goldGlyph}. Nhóm xong mà bạn không phá nhóm: được tặng 1 ${goldGlyph} (tối đa 2).`,
          `App "${name}" will join a ${groupSize}-member starter group. Once full you have ${installHours} hours to install everyone's app, then test daily for ${groupDays} days.\n\n`
          + `No ${goldGlyph} deposit. Finish without breaking the group: get 1 ${goldGlyph} (max 2).`,
        )}
      />
    ),
  })

  return {
    busy: isBusy(),
    joinQueueFromTab: () => join(confirmQueueJoin, joinGroupQueue),
    joinStarterGroupFromTab: () => join(confirmStarterJoin, joinStarterGroup),

    voteQueueStart: (startNow: boolean) => runGroupTabAction(async () => {
      const groupId = await setQueueStartVote(startNow)
      refreshAfterGroupChange(scope)
      // Undefined means that the vote was saved and the group still waits; an id means that it
      // started, and its page opens.
      if (groupId === undefined) showToast(messages.choiceSaved)
      else openStarted(groupId, messages.startedEarly)
    }),

    async changeQueuedApp() {
      const app = await pickGroupApp(dialogs, overview.eligibleApps, { without: overview.queueAppId, alwaysAsk: true })
      if (!app || !isShown()) return
      await runGroupTabAction(async () => {
        await changeGroupApp(app.id)
        // Changing the app refreshes the group section alone, whereas leaving refreshes the
        // profile too, as a deposit may come back.
        refreshSections(scope, ['group'])
        showToast(messages.switchedTo(app.name))
      })
    },

    async leaveQueueFromTab() {
      const label = t('Rời hàng đợi', 'Leave queue')
      // Only a self-run group asks before leaving. From the ordinary queue, or when nothing is
      // forming, the call goes out at once.
      if (forming?.kind === 'custom') {
        const isSure = await dialogs.confirm({ title: label, body: leaveSelfRunText(forming.isLeader, t), confirmLabel: label })
        if (!isSure || !isShown()) return
      }
      await runGroupTabAction(async () => {
        await leaveGroup()
        refreshSections(scope, ['group', 'profile'])
        // This is the amount held when the tab was last rendered for this handler, so the refresh
        // just above doesn't turn it into 0. With 1 bar held the message names the refund; with
        // none it is the plain one.
        showToast(goldHeld < 1
          ? messages.left
          : t(`Đã rời hàng đợi · hoàn ${goldHeld} thỏi vàng cọc`, `Left the queue · ${goldHeld} gold bar(s) refunded`))
      })
    },
  }
}
