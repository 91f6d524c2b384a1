/*
 * Shows, for one council case, a link to its appeal, an offer to file one, a note on why that
 * can't be done, or nothing. The choice rests on flags in the appeal info and is not worked out
 * here. Filing starts in the offer: a dialog hands back the reason, the request is sent, the
 * sources that show appeals are refreshed, and the member is taken to the new Supreme case.
 */
import { useState } from 'react'
import { MdAccountBalance, MdChevronRight, MdInfoOutline } from 'react-icons/md'
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { formatTimeDayMonth } from '../core/formats.ts'
import { pathTo } from '../core/paths.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { NoteLine } from '../ui/controls/NoteLine.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { useNavigation } from '../ui/navigation.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { caseColors } from './caseStatus.tsx'
import styles from './SupremeAppealCard.module.css'
import type { AppealInfo } from './supremeCase.ts'
import { showSupremeRulesDialog } from './supremeRules.tsx'
import { appealInfoProvider, fileSupremeAppeal, supremeCasesForMeProvider } from './supremeSources.ts'

/** Below a closed case: the way to an appeal, or to the one that is under way. Nothing for those who can't appeal. */
export function SupremeAppealCard({ caseId }: { caseId: string }) {
  const info = useSource(appealInfoProvider(caseId)).data
  // Missing data, as during loading, leaves the space empty, and a failed load is not reported
  // here either.
  if (!info) return null
  // Comes before canFile, so a case that already has an appeal leads to it and a second one is not
  // offered.
  if (info.supremeId !== undefined) return <AppealLink info={info} appealId={info.supremeId} />
  if (info.canFile) return <AppealOffer info={info} caseId={caseId} />
  // A note is shown just to someone with a role in the case, and for two of the blocks: too few
  // points and a missed deadline. With any other block, or without a role, the card stays away
  // silently.
  const isWorthTelling = info.role !== undefined && (info.block === 'points' || info.block === 'late')
  return isWorthTelling ? <AppealBlock info={info} /> : null
}

function AppealLink({ info, appealId }: { info: AppealInfo; appealId: string }) {
  const t = useText()
  const { push } = useNavigation()
  const [title, color] = appealState(t, info)
  return (
    <Card flush>
      <ListTile
        icon={<MdAccountBalance color={color} />} title={<span style={{ color }}>{title}</span>} trailing={<MdChevronRight />}
        subtitle={t('Bấm để xem vụ Tối cao', 'Tap to open the Supreme case')} onClick={() => void push(pathTo('/supreme/:id', { id: appealId }))}
      />
    </Card>
  )
}

/**
 * supremeOpen is tested first, so the outcome counts once the appeal has closed. An outcome that
 * is neither overturned nor upheld, undefined included, falls through to the last line and reads
 * as the old verdict being kept.
 */
function appealState(t: Translate, { supremeOpen, supremeOutcome }: AppealInfo): [title: string, color: string] {
  if (supremeOpen) return [t('Đang ở Hội đồng Tối cao', 'At the Supreme Council'), 'var(--gold-text)']
  if (supremeOutcome === 'overturned') return [t('Tối cao lật án', 'Overturned by the Supreme Council'), caseColors.alert]
  if (supremeOutcome === 'upheld') return [t('Tối cao y án', 'Upheld by the Supreme Council'), caseColors.primary]
  return [t('Tối cao giữ án cũ', 'Supreme Council kept the verdict'), caseColors.muted]
}

/**
 * Relies on the caller to let through no block but 'points' and 'late': whatever isn't 'points' is
 * worded here as a missed deadline.
 */
function AppealBlock({ info: { block, deposit } }: { info: AppealInfo }) {
  const t = useText()
  return (
    <Card className={styles.block}>
      <NoteLine icon={<MdAccountBalance />} color={caseColors.muted}>
        {block === 'points'
          ? t(`Cần ${deposit} điểm để đặt cọc kiện lên Tối cao.`, `You need ${deposit} points to stake an appeal to the Supreme Council.`)
          : t('Đã hết hạn kiện lên Tối cao.', 'The time to appeal to the Supreme Council has passed.')}
      </NoteLine>
    </Card>
  )
}

function AppealOffer({ info, caseId }: { info: AppealInfo; caseId: string }) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const isMounted = useIsMounted()
  const { push } = useNavigation()
  const { showToast } = useToast()
  const { run, isBusy } = useBusyAction()
  const { deposit, win, deadline } = info
  // Undefined when the info has no deadline, and the "Appeal by" line is then left out.
  const time = deadline && formatTimeDayMonth(deadline)

  async function fileSupremeAppealFlow() {
    const reason = await dialogs.open<string>((close) => <AppealDialog info={info} onClose={close} />)
    // Cancel closes the dialog with undefined. The card may also have gone while the dialog was
    // open, and then nothing is filed; up to this point no request has been sent, so no stake is
    // lost by stopping.
    if (reason === undefined || !isMounted()) return
    // The dialog stays outside run, so the button is not busy while the member is still writing
    // the reason.
    await run(async () => {
      const { id } = await fileSupremeAppeal(caseId, reason)
      // Read before the refreshes on purpose. Once the new info carries a supremeId,
      // SupremeAppealCard replaces this offer with the link and so unmounts it. A check made after
      // that would take the member for gone and skip the toast and the move to the new case.
      const isShown = isMounted()
      // The refreshes are started even if the card has gone, because the appeal now exists and
      // other screens read the same sources. They are not awaited, so the toast and the navigation
      // don't wait for them.
      void scope.refresh(appealInfoProvider(caseId))
      void scope.refresh(supremeCasesForMeProvider)
      refreshSections(scope, ['today', 'profile', 'reports', 'council'])
      // Someone who left during the request is not pulled over to the Supreme case; the appeal
      // stays filed all the same.
      if (!isShown) return
      showToast(t('Đã nộp đơn lên Hội đồng Tối cao', 'Appeal filed with the Supreme Council'))
      void push(pathTo('/supreme/:id', { id }))
    })
  }

  return (
    <Card className={styles.offer}>
      <div className={styles.row}>
        <Button icon={<MdAccountBalance />} busy={isBusy()} onClick={() => void fileSupremeAppealFlow()}>
          {t('Kiện lên Tối cao', 'Appeal to the Supreme Council')}
        </Button>
        <IconButton
          icon={<MdInfoOutline />} label={t('Luật Hội đồng Tối cao', 'Supreme Council rules')}
          onClick={() => void showSupremeRulesDialog(t, dialogs, info)}
        />
      </div>
      <p className="body-small muted">
        {t(
          `Cọc ${deposit} điểm · thắng nhận lại cọc + ${win} · thua mất cọc`, `Stake ${deposit} points · win: stake back + ${win} · lose: stake is gone`,
        )}
        {time !== undefined && <><br />{t(`Hạn kiện: ${time}`, `Appeal by ${time}`)}</>}
      </p>
    </Card>
  )
}

/**
 * Hands the trimmed reason to onClose, or nothing on Cancel, and the caller tells the two apart by
 * that. The bullet lines are separated by "\n" alone, so the stakes style has to preserve line
 * breaks for them to show as a list. When myStrike is set, one more bullet is added about the
 * strike from this case.
 */
function AppealDialog({ info: { deposit, win, myStrike }, onClose }: { info: AppealInfo; onClose: (reason?: string) => void }) {
  const t = useText()
  const [text, setText] = useState('')
  // A text of nothing but spaces trims to an empty string and keeps the button disabled, so the
  // caller never gets an empty reason. The limit of 500 applies to the text as typed, before
  // trimming.
  const reason = text.trim()
  return (
    <DialogBody
      title={t('Kiện lên Hội đồng Tối cao?', 'Appeal to the Supreme Council?')}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose()}>{t('Hủy', 'Cancel')}</Button>
          <Button wide={false} disabled={reason === ''} onClick={() => onClose(reason)}>{t('Đặt cọc và kiện', 'Stake and appeal')}</Button>
        </>
      )}
    >
      <p className={styles.stakes}>
        {t(
          `Bạn đặt cọc ${deposit} điểm ngay bây giờ.\n• Tối cao lật án → nhận lại cọc + ${win} điểm.\n• Tối cao y án → mất cọc.\n• Hòa hoặc không ai xử → hoàn cọc.`,
          `You stake ${deposit} points right now.\n• Verdict overturned → stake back + ${win} points.\n• Verdict upheld → the stake is gone.\n• Tie or nobody votes → stake refunded.`,
        )}
        {myStrike && t(
          '\n• Tối cao lật án → cảnh báo của bạn ở vụ này được gỡ.',
          '\n• Verdict overturned → your strike from this case is removed.',
        )}
      </p>
      <TextField
        multiline rows={2} maxRows={5} value={text} onChange={setText} maxLength={500}
        label={t('Lý do kiện (bắt buộc)', 'Reason for the appeal (required)')}
        hint={t('Vì sao kết luận này sai? Hội đồng Tối cao sẽ đọc.', 'Why is this verdict wrong? The Supreme Council will read it.')}
      />
    </DialogBody>
  )
}
