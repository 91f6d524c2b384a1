/*
 * Compares email addresses with the members' accounts on the server, and shows the automatic sync
 * above and the members' own claims below. A pasted list and the button of a claim take the same
 * path: runGroupMemberCheck extracts the addresses, sends them, keeps the answer for CheckResult
 * and then refreshes the claims and the profile. Text, answer and busy state live in
 * useGroupMemberCheck, so a running check holds back the paste button and the claim buttons alike.
 * The sync panel and the claims read their own sources and can fail separately.
 */
import { useState } from 'react'
import { MdCheckCircle, MdChecklist, MdHourglassEmpty, MdOutlinePauseCircle, MdSync, MdSyncDisabled, MdSyncProblem } from 'react-icons/md'
import { communityGroupUrl } from '../backend/config.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import type { JsonObject } from '../core/json.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { NextPage } from '../ui/controls/NextPage.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { LinearProgress, Spinner } from '../ui/controls/Progress.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { verifyGroupMembers } from './adminCalls.ts'
import { AdminErrorText, AdminRefreshButton, AdminSectionTitle, RowsCard, UnreadableRow } from './adminParts.tsx'
import { jsonAsText, orUnreadable } from './adminTexts.ts'
import styles from './GroupCheckScreen.module.css'
import {
  extractPastedEmails, type GroupJoinClaim, groupJoinClaimCountsProvider, groupJoinClaimsProvider, groupSyncPanel, groupSyncStatusProvider,
  refreshGroupJoinClaims, type SyncPanel,
} from './groupSync.ts'

/** Who really is in the Google Group: the script that reads it, a list to paste when it fails, and what members declared. */
export function GroupCheckScreen() {
  const scope = useScope()
  // runGroupMemberCheck takes the text as an argument instead of reading pasted: a claim's button
  // sets the field and starts the check in the same handler, where pasted would still hold the old
  // text until the next render.
  const { pasted, setPasted, answer, isBusy, runGroupMemberCheck } = useGroupMemberCheck()
  // Counts the extracted addresses, not the pasted lines. At 0 the button is disabled and its
  // label drops the number.
  const count = extractPastedEmails(pasted).length
  // The refresh button gets the promise of the sync status alone; the claims are refreshed beside
  // it.
  const refresh = () => {
    refreshGroupJoinClaims(scope)
    return scope.refresh(groupSyncStatusProvider)
  }
  return (
    <Page title="Đối chiếu Google Group" actions={<AdminRefreshButton onRefresh={refresh} />}>
      <Content>
        <GroupSyncStatusPanel />
        <AdminSectionTitle>Dự phòng: dán CSV</AdminSectionTitle>
        <p className="body-small muted">
          Chỉ cần khi cron lỗi. Vào {communityGroupUrl} → Members → Export (CSV), mở file rồi dán toàn bộ nội dung vào ô dưới. App
          tự lọc email; khớp với email đăng nhập hoặc email user khai → cộng +25 (mỗi người 1 lần).
        </p>
        <div className={styles.paste}>
          <TextField label="Dán CSV / danh sách email" multiline rows={5} maxRows={12} value={pasted} onChange={setPasted} />
          <Button icon={<MdChecklist />} busy={isBusy} disabled={count === 0} onClick={() => void runGroupMemberCheck(pasted)}>
            {count > 0 ? `Đối chiếu ${count} email` : 'Đối chiếu'}
          </Button>
        </div>
        {answer && <CheckResult answer={answer} />}
        <AdminSectionTitle>Đã khai "tôi đã join"</AdminSectionTitle>
        <Claims isBusy={isBusy} onVerify={(claim) => { setPasted(claim.address); void runGroupMemberCheck(claim.address) }} />
      </Content>
    </Page>
  )
}

function useGroupMemberCheck() {
  const scope = useScope()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  const [pasted, setPasted] = useState('')
  // Stays undefined until a check succeeds. When a later call fails, setAnswer is not reached and
  // the former result stays on the screen.
  const [answer, setAnswer] = useState<JsonObject>()

  async function runGroupMemberCheck(text: string) {
    const emails = extractPastedEmails(text)
    // The paste button is already disabled at 0 addresses, but a claim's address reaches this
    // point without such a check.
    if (emails.length === 0) return showToast('Không tìm thấy email nào trong nội dung dán', { error: true })
    await run(async () => {
      // The answer is awaited before the refreshes, so that they read what the check has changed;
      // a failed call skips them.
      setAnswer(await verifyGroupMembers(emails))
      refreshGroupJoinClaims(scope)
      // A check can award points, also to the administrator's own account if its address is in the
      // list. Nobody waits for this refresh, so it does not prolong the busy state.
      void scope.refresh(userProfileProvider)
    })
  }
  return { pasted, setPasted, answer, isBusy: isBusy(), runGroupMemberCheck }
}

/**
 * Typed over every state, so a new one does not compile until it has an icon. Problem and waiting
 * share theirs and differ by the class and the title.
 */
const stateIcons: Readonly<Record<SyncPanel['state'], typeof MdSync>> = {
  problem: MdSyncProblem, waiting: MdSyncProblem, paused: MdOutlinePauseCircle, running: MdSync,
}

function GroupSyncStatusPanel() {
  const { data, error } = useSource(groupSyncStatusProvider)
  // Data is looked at first: an error takes the panel's place only while there is nothing to show.
  if (!data) return error === undefined ? <LinearProgress label="Đồng bộ tự động" /> : <AdminErrorText error={error} />
  // A status that cannot be turned into a panel becomes undefined here and costs this one row, not
  // the whole screen.
  const panel = orUnreadable(() => groupSyncPanel(data), undefined)
  if (!panel) return <UnreadableRow />
  const { state, title, lines } = panel
  // Anything but a literal true, a missing value included, shows the icon for a disabled sync. The
  // colour and the texts still follow the panel's state.
  const Icon = data.configured === true ? stateIcons[state] : MdSyncDisabled
  return (
    <Card flush>
      <ListTile
        icon={<Icon className={styles[state]} />} title={<span className={styles[state]}>{title}</span>}
        subtitle={<span className={styles.lines}>{lines.join('\n')}</span>}
      />
    </Card>
  )
}

/**
 * The three figures are printed as whatever JSON they are, without a check of their type.
 * unmatched has to be an array because it is counted and mapped; otherwise, or when empty, its
 * block is left out.
 */
function CheckResult({ answer: { total, matched, awarded, unmatched } }: { answer: JsonObject }) {
  return (
    <Card>
      <h2 className="title-medium">Kết quả</h2>
      <p>Tổng {jsonAsText(total)} · khớp {jsonAsText(matched)} · cộng điểm {jsonAsText(awarded)}</p>
      {Array.isArray(unmatched) && unmatched.length > 0 && (
        <>
          <p className={styles.unmatched}>Không khớp tài khoản nào ({unmatched.length}):</p>
          <p className={styles.lines}>{unmatched.map(jsonAsText).join('\n')}</p>
        </>
      )}
    </Card>
  )
}

interface ClaimsProps {
  isBusy: boolean
  onVerify: (claim: GroupJoinClaim) => void
}

/**
 * The key of a row joins the id with isPending, so a claim gets a new key once it is verified.
 */
function Claims({ isBusy, onVerify }: ClaimsProps) {
  const { data: claims, error: claimsError } = useSource(groupJoinClaimsProvider)
  // The default applies when the counts have no error of their own, so a failure of either source
  // ends up in error.
  const { data: counts, error = claimsError } = useSource(groupJoinClaimCountsProvider)
  // Both sources must have arrived, since the summary line needs the counts and the rows need the
  // claims.
  if (!claims || !counts) return error === undefined ? <Spinner /> : <AdminErrorText error={error} />
  if (claims.length === 0) return <p className="muted">Chưa có ai khai.</p>
  return (
    <>
      <p className="body-small muted">{counts.waiting} chờ đối chiếu · {counts.verified} đã xác nhận</p>
      <RowsCard folds rows={claims} keyOf={({ id, isPending }) => `${id} ${isPending}`}>
        {(claim) => (
          <ListTile
            icon={claim.isPending ? <MdHourglassEmpty className={styles.waiting} /> : <MdCheckCircle className={styles.running} />}
            title={claim.displayName} subtitle={claim.address}
            trailing={claim.isPending && <Button kind="text" disabled={isBusy} onClick={() => onVerify(claim)}>Duyệt</Button>}
          />
        )}
      </RowsCard>
      <NextPage of={groupJoinClaimsProvider} />
    </>
  )
}
