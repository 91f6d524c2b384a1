/*
 * Loads one mission and lays out its page according to the viewer's role and the state of the
 * mission. The outer component handles loading and the return to the foreground; the inner one
 * starts only with a loaded mission and connects the form, the runner and the actions. All actions
 * go through one runner, so while one is busy the buttons across the page know it. The components
 * for paid missions that testers see arrive through paidParts, which is passed down from the
 * caller.
 */
import { useEffect } from 'react'
import { MdStopCircle } from 'react-icons/md'
import { phone } from '#phone'
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { LazyRows } from '../ui/controls/LazyRows.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { SendIconButton } from '../ui/controls/SendIconButton.tsx'
import { useText } from '../ui/strings.ts'
import { AbVoteCard } from './AbVoteCard.tsx'
import type { Mission } from './mission.ts'
import styles from './MissionDetailScreen.module.css'
import { MissionPausedNotice, OwnerMissionCard, OwnerRequestCard } from './MissionNotices.tsx'
import { MissionParticipantRow } from './MissionParticipantRow.tsx'
import { canSubmitNow } from './missionRules.ts'
import { missionDetailProvider } from './missionSources.ts'
import { MissionSummaryCard } from './MissionSummaryCard.tsx'
import type { PaidMissionParts } from './paidMissionParts.ts'
import { PaidOwnerMissionCard } from './PaidMissionViews.tsx'
import { ParticipationPanel } from './ParticipationPanel.tsx'
import { MissionSubmissionCard } from './SubmissionCard.tsx'
import { useSubmissionForm } from './submissionForm.ts'
import { useMissionActions } from './useMissionActions.tsx'
import { useMissionRunner } from './useMissionRunner.ts'
import { useSubmissionActions } from './useSubmissionActions.ts'

/** One mission, for its owner, its testers, and whoever thinks of joining. */
export function MissionDetailScreen({ missionId, paidParts }: { missionId: string; paidParts: PaidMissionParts }) {
  const t = useText()
  const scope = useScope()
  const mission = useSource(missionDetailProvider(missionId))
  // The app may have been installed or removed in the meantime.
  useEffect(() => phone.onForegroundChange((isInFront) => {
    // Acts only when the app comes to the front, not when it leaves. What onForegroundChange
    // returns serves as the cleanup of the effect, so leaving the screen or changing the scope
    // ends the subscription.
    if (isInFront) refreshSections(scope, ['device'])
  }), [scope])
  // Data that is present wins over any other state of the source, so the page is not replaced by a
  // loading view while a mission is at hand. Without data, AsyncView shows the state of the source
  // under a plain title.
  if (mission.data) return <LoadedMission mission={mission.data} paidParts={paidParts} />
  return <Page title={t('Nhiệm vụ', 'Mission')}><AsyncView value={mission}>{() => null}</AsyncView></Page>
}

/**
 * A component of its own because its hooks need a real mission: they could not be called after the
 * early return above without breaking React's fixed order of hooks.
 */
function LoadedMission({ mission, paidParts }: { mission: Mission; paidParts: PaidMissionParts }) {
  const t = useText()
  const scope = useScope()
  const { id, kind, isOwner, isMember, status, vnd, canAdminEnd } = mission
  // The order matters: the actions need both the form, whose content they validate and send, and
  // the runner that executes them.
  const form = useSubmissionForm(mission)
  const { runMissionAction, isBusy } = useMissionRunner(id)
  const actions = useMissionActions(mission, form, runMissionAction, paidParts)
  // Refreshes the device sections as well as the mission, and returns the promise of the mission
  // so that the page can follow the refresh to its end.
  const refreshMissionDetail = () => {
    refreshSections(scope, ['device'])
    return scope.refresh(missionDetailProvider(id))
  }
  // Not while chosen pictures are on their way into the form: they would stay behind.
  const send = form.isPreparing ? undefined : () => void actions.validateAndSubmit()
  const cancel = () => void actions.cancel()
  // Daily and streak missions share the last label, since testers hand in proof for both.
  const sendLabel = kind === 'rating' ? t('Gửi nhận xét', 'Send review')
    : kind === 'ab' ? t('Gửi bình chọn', 'Send vote') : t('Nộp cho nhiệm vụ', 'Submit for the mission')
  // Owner and tester see different middle parts. The owner gets one card, paid or unpaid, with the
  // option to cancel; everyone else gets the participation panel, preceded by the paid section if
  // money is involved. The admin button depends on canAdminEnd alone, not on ownership. The
  // request card appears for daily and streak missions even without a description, for the other
  // kinds only if the description has more than blanks. The send icon is limited to members who
  // can submit now.
  return (
    <Page
      title={t('Nhiệm vụ', 'Mission')} onRefresh={refreshMissionDetail}
      actions={!isOwner && isMember && canSubmitNow(mission) && <SendIconButton label={sendLabel} busy={isBusy} onSend={send} />}
    >
      <Content>
        <MissionSummaryCard mission={mission} />
        {(kind === 'daily' || kind === 'streak' || mission.description?.trim()) && <OwnerRequestCard mission={mission} />}
        {kind === 'ab' && <AbVoteCard mission={mission} />}
        {status === 'paused' && <MissionPausedNotice mission={mission} busy={isBusy} onResume={() => void actions.resume()} />}
        {canAdminEnd && (
          <Button kind="text" danger icon={<MdStopCircle />} className={styles.admin} disabled={isBusy} onClick={() => void actions.endAsAdmin()}>
            Admin: kết thúc nhiệm vụ
          </Button>
        )}
        {!isOwner && vnd && <paidParts.Section mission={mission} vnd={vnd} />}
        {!isOwner && (
          <ParticipationPanel
            mission={mission} form={form} busy={isBusy} paidParts={paidParts} onJoin={() => void actions.join()} onSend={send}
          />
        )}
        {isOwner && (vnd
          ? <PaidOwnerMissionCard mission={mission} vnd={vnd} busy={isBusy} onCancel={cancel} />
          : <OwnerMissionCard mission={mission} busy={isBusy} onCancel={cancel} />)}
        <Submissions mission={mission} busy={isBusy} runMissionAction={runMissionAction} />
        <Participants mission={mission} />
      </Content>
    </Page>
  )
}

/**
 * Takes the type of runMissionAction from the hook itself, so the two cannot drift apart.
 */
type SubmissionsProps = { mission: Mission; busy: boolean } & Pick<ReturnType<typeof useMissionRunner>, 'runMissionAction'>

function Submissions({ mission, busy, runMissionAction }: SubmissionsProps) {
  const t = useText()
  // Has to stay above the early return: the number of submissions can change between renders, and
  // React requires the same hooks each time. It uses the runner of the page, so accepting or
  // rejecting shares the busy state with the other actions.
  const actions = useSubmissionActions(mission.id, runMissionAction)
  const { reports, isOwner } = mission
  if (reports.length === 0) return null
  // The tip about enlarging pictures is left out unless at least one submission has a picture to
  // tap.
  return (
    <section className={styles.section}>
      <h2 className="title-medium">{isOwner ? t('Bài nộp của tester', 'Tester submissions') : t('Bài nộp của bạn', 'Your submissions')}</h2>
      {reports.some(({ images }) => images.length > 0) && (
        <p className="body-small muted">
          {t('Bấm vào ảnh để xem to, quẹt ngang để xem ảnh khác.', 'Tap an image to enlarge, swipe to see the others.')}
        </p>
      )}
      <LazyRows items={reports} rowHeight={320}>
        {(submission) => (
          <MissionSubmissionCard key={submission.id} submission={submission} mission={mission} busy={busy} actions={actions} />
        )}
      </LazyRows>
    </section>
  )
}

function Participants({ mission }: { mission: Mission }) {
  const t = useText()
  const { members, membersCount, maxParticipants } = mission
  // Built once for both languages, for example "3/10". The section stays visible without members,
  // because the number of places is of interest before anyone has joined.
  const places = `${membersCount}/${maxParticipants}`
  return (
    <section className={styles.section}>
      <h2 className="title-medium">{t(`Người tham gia ${places}`, `Participants ${places}`)}</h2>
      {members.length === 0
        ? <p className="muted">{t('Chưa có ai tham gia.', 'Nobody joined yet.')}</p>
        : (
          <Card flush>
            <div role="list" className={styles.people}>
              <LazyRows items={members} rowHeight={57}>
                {(participant) => <MissionParticipantRow key={participant.userId} participant={participant} mission={mission} />}
              </LazyRows>
            </div>
          </Card>
        )}
    </section>
  )
}
