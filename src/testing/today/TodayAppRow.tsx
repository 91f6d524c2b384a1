/*
 * Draws one app of the Today tab as a card that leads to the app, with chips for its state and,
 * where asked for, a bonus column and an uninstall button. The row brings together three sources:
 * the listing from the server, a report still queued on this phone, and the phone's own answer on
 * whether the app is installed. `appRowStatus` folds them into one status, which the row computes
 * once and hands on, so that chip, icon and card styling agree. A tap goes through `useOpenRow`,
 * which chooses between the report form, a question and the app page.
 */
import { useAtomValue } from 'jotai'
import { clsx } from 'clsx'
import { memo, type ReactNode } from 'react'
import {
  MdBlock, MdCheckCircle, MdCloudUpload, MdDeleteOutline, MdDownload, MdDownloadDone, MdErrorOutline, MdFlag, MdGroups,
  MdLocalFireDepartment, MdPauseCircle, MdPeople, MdPerson, MdPhoneAndroid, MdPhonelinkErase, MdSwapHoriz,
} from 'react-icons/md'
import { isGuestProvider } from '../../backend/session.ts'
import { appStatusLabel } from '../../catalogue/AppStatusChip.tsx'
import { requestUninstallApp } from '../../platform/device.ts'
import { MemberName } from '../../points/MemberName.tsx'
import { AppIcon } from '../../records/AppIcon.tsx'
import type { AppListing } from '../../records/appListing.ts'
import { appPagePath, appReportRoute, paysBonus } from '../../records/appRules.ts'
import { Card } from '../../ui/controls/Card.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { installedElsewhereApps, installedHereProvider } from '../install/testLaunch.ts'
import { type QueuedReport, useQueuedReport } from '../send/reportQueue.ts'
import { EnoughTestersDialog } from './EnoughTestersDialog.tsx'
import styles from './TodayAppRow.module.css'
import {
  type AppRowStatus, appRowStatus, awaitsReport, bonusSlotsLeftToday, hasEnoughTesters, isDoneToday, isMissingOnThisDevice,
  isStreakEnding,
} from './todayApps.ts'

interface TodayAppRowProps {
  app: AppListing
  /** At the right end of the row. */
  trailing?: ReactNode
  /** Why the app is shown, under its chips. */
  relation?: string
  /** Asks the phone whether it has the app, and offers to remove it. */
  checkDevice?: boolean
  /** Sets the user's own app apart in a list of everybody's. */
  highlightOwn?: boolean
}

/** One app in a list of the Today tab: what it needs from the user today, and the way to it. */
export const TodayAppRow = memo(function TodayAppRow({ app, trailing, relation, checkDevice = false, highlightOwn = false }: TodayAppRowProps) {
  const kept = useQueuedReport(app.id)
  // Once the server has a report of today, one that is left here leads nowhere.
  const queued = awaitsReport(app) ? kept : undefined
  // Takes the filtered `queued`, not `kept`. Otherwise a failed report that the server no longer
  // waits for would send the tap to the report form.
  const open = useOpenRow(app, queued)
  const isHere = useIsInstalledHere(app, checkDevice)
  // The phone may also have been asked just to find out whether the app is missing, so
  // `checkDevice` is tested again here. Without it, rows in the other lists would get the phone
  // chip and the remove button as well. An `isHere` of undefined, meaning no answer, counts as not
  // on the phone.
  const isOnPhone = checkDevice && isHere === true
  const status = useRowStatus(app, queued, isHere)
  // A report on its way takes the urgency off the row, a failed one doesn't: the streak still ends
  // tonight unless the user sends it again.
  const isUrgent = isStreakEnding(app) && status !== 'sending'
  return (
    <Card
      flush className={clsx(
        styles.row, highlightOwn && app.isOwner && styles.own, isUrgent && styles.urgent, isDoneToday(app) && status !== 'notSent' && styles.done,
      )}
    >
      <AppIcon app={app} size={48} />
      <span className={styles.main}>
        <button type="button" className="pressable stretched ellipsis title-small" onClick={() => void open()}>{app.name}</button>
        <span className={clsx('body-small muted', styles.owner)} onClick={() => void open()}>
          {app.ownerId === undefined ? app.ownerName : <MemberName id={app.ownerId} name={app.ownerName ?? ''} />}
        </span>
        <RowChips app={app} status={status} isOnPhone={isOnPhone} />
        {relation !== undefined && <span className={styles.relation}><MdSwapHoriz />{relation}</span>}
      </span>
      {paysBonus(app) && <BonusColumn app={app} />}
      {isOnPhone && <RemoveButton packageName={app.packageName} />}
      {trailing}
    </Card>
  )
})

/** A row asks the phone only when the answer changes what it shows. */
function useIsInstalledHere(app: AppListing, checkDevice: boolean): boolean | undefined {
  // Without `checkDevice` the answer matters just for an app marked installed and not yet tested
  // today, because that one can turn out to be missing. With `installedByMe` and `testedToday`
  // both true, the row doesn't ask.
  const isAsked = checkDevice || (app.installedByMe && !app.testedToday)
  // Hooks can't be skipped from one render to the next, so the condition goes into the argument
  // and the atom is read either way.
  return useAtomValue(installedHereProvider(isAsked ? app.packageName : ''))
}

/** A report that couldn't be sent is sent again from its form. */
function useOpenRow(app: AppListing, queued: QueuedReport | undefined) {
  const { push } = useNavigation()
  const dialogs = useDialogs()
  // The order of the checks decides where a tap leads. A failed report comes first, so an app that
  // has enough testers meanwhile still opens the form and the written report isn't held up by the
  // question.
  return async function openRow() {
    // A queued report without an error is still being sent. It has nothing to correct, so the tap
    // goes on to the checks below.
    if (queued?.error !== undefined) return void push(appReportRoute(app.id))
    if (hasEnoughTesters(app)) {
      // Waits until the dialog calls `close`. Just an explicit true goes on to the app page;
      // false, or a dialog closed without an answer, leaves the user on the list.
      const isWanted = await dialogs.open<boolean>((close) => <EnoughTestersDialog app={app} onClose={close} />)
      if (isWanted !== true) return
    }
    void push(appPagePath(app.id))
  }
}

/**
 * Reaches the page as the chip's `data-tone` attribute, so renaming a tone also changes what a
 * style rule can match.
 */
type Tone = 'attention' | 'done' | 'neutral' | 'installed'

/**
 * The Record type makes the compiler ask for a look for each status, so a new `AppRowStatus` can't
 * be forgotten here. The elements are created once and shared between rows, which works because
 * React elements aren't changed after creation. `RowChips` also borrows the streak icon for a
 * second chip.
 */
const statusLooks: Record<AppRowStatus, readonly [icon: ReactNode, tone: Tone]> = {
  closed: [<MdFlag key="icon" />, 'neutral'],
  sending: [<MdCloudUpload key="icon" />, 'done'],
  notSent: [<MdErrorOutline key="icon" />, 'attention'],
  missing: [<MdPhonelinkErase key="icon" />, 'attention'],
  tried: [<MdCheckCircle key="icon" />, 'done'],
  selfTested: [<MdCheckCircle key="icon" />, 'done'],
  ownInstalled: [<MdPerson key="icon" />, 'neutral'],
  own: [<MdPerson key="icon" />, 'neutral'],
  tested: [<MdCheckCircle key="icon" />, 'done'],
  blocked: [<MdBlock key="icon" />, 'attention'],
  full: [<MdGroups key="icon" />, 'neutral'],
  installed: [<MdDownloadDone key="icon" />, 'installed'],
  notInstalled: [<MdDownload key="icon" />, 'neutral'],
  streak: [<MdLocalFireDepartment key="icon" />, 'attention'],
}
const pausedIcon = <MdPauseCircle />

/**
 * There is no default case, so in strict mode the compiler reports a status without a text. The
 * app is needed for the numbers: with `myStreak` at 3, 'tested' reads "Tested today · day 3". The
 * status passed in needn't be the row's own, as `RowChips` also asks for the 'streak' text beside
 * another status.
 */
function statusText(status: AppRowStatus, app: AppListing, t: Translate): string {
  switch (status) {
    case 'closed': return appStatusLabel(app, t)
    case 'sending': return t('Đang gửi báo cáo…', 'Submitting report…')
    case 'notSent': return t('Chưa gửi được · bấm để gửi lại', 'Not sent · tap to resend')
    case 'missing': return t('Không thấy trên máy này', 'Not found on this device')
    case 'tried': return t('Đã test thử hôm nay', 'Tried today')
    case 'selfTested': return t('Đã tự test hôm nay', 'Self-tested today')
    case 'ownInstalled': return t('App của bạn · đã cài', 'Your app · installed')
    case 'own': return t('App của bạn', 'Your app')
    case 'tested': return t(`Đã test hôm nay · ngày ${app.myStreak}`, `Tested today · day ${app.myStreak}`)
    case 'blocked': return t('Bạn báo không tải được', 'You reported it won’t download')
    case 'full': return t(`Đã đủ ${app.testersToday} người test hôm nay`, `${app.testersToday} testers already today`)
    case 'installed': return t('Đã cài · chưa nộp', 'Installed · not submitted')
    case 'notInstalled': return t('Chưa cài', 'Not installed')
    case 'streak': return t(`Chuỗi ${app.myStreak} ngày · nộp hôm nay`, `${app.myStreak}-day streak · submit today`)
  }
}

function useRowStatus(app: AppListing, queued: QueuedReport | undefined, isHere: boolean | undefined): AppRowStatus {
  const isGuest = useAtomValue(isGuestProvider)
  // An app that the server marks as installed may be on another of the user's devices. Apps in
  // this set don't count as missing when this phone doesn't have them.
  const installedElsewhere = useAtomValue(installedElsewhereApps)
  // `queued` has three outcomes: undefined without a report, 'sending' while it has no error, and
  // 'failed' once it has one. These are circumstances, not the result; `appRowStatus` still weighs
  // them against the listing, so a draft app is 'closed' even while a report is being sent.
  return appRowStatus(app, {
    isGuest,
    queued: queued && (queued.error === undefined ? 'sending' : 'failed'),
    isMissing: isMissingOnThisDevice(app, isHere, installedElsewhere),
  })
}

const RowChip = ({ icon, tone, children }: { icon: ReactNode; tone: Tone; children: ReactNode }) => (
  <span className={styles.chip} data-tone={tone}>{icon}{children}</span>
)

interface RowChipsProps {
  app: AppListing
  status: AppRowStatus
  isOnPhone: boolean
}

/**
 * A draft swaps just the icon, while tone and text still follow the status. The second chip is
 * needed because 'full' wins over 'streak': an app with enough testers and a streak of 2 would
 * otherwise mention the testers alone, and the user wouldn't see that the streak is at stake.
 */
function RowChips({ app, status, isOnPhone }: RowChipsProps) {
  const t = useText()
  const [icon, tone] = statusLooks[status]
  return (
    <span className={styles.chips}>
      <RowChip icon={app.status === 'draft' ? pausedIcon : icon} tone={tone}>{statusText(status, app, t)}</RowChip>
      {hasEnoughTesters(app) && app.myStreak > 0 && (
        <RowChip icon={statusLooks.streak[0]} tone="attention">{statusText('streak', app, t)}</RowChip>
      )}
      {isOnPhone && <RowChip icon={<MdPhoneAndroid />} tone="installed">{t('Có trên máy', 'On this phone')}</RowChip>}
      <span className={styles.people}>
        <MdPeople />
        {t(`${app.testersToday} hôm nay · ${app.installCount} đã cài`, `${app.testersToday} today · ${app.installCount} installed`)}
      </span>
    </span>
  )
}

/**
 * With 5 points, 1 slot left of 3 and nothing earned yet, it shows "+5" over "1/3". Once the user
 * has the bonus, a tick and "Back tomorrow" take over, since the slots left no longer matter to
 * them. React writes `data-left` as "true" or "false", so a style rule has to match the value, not
 * the mere presence of the attribute.
 */
function BonusColumn({ app }: { app: AppListing }) {
  const t = useText()
  const left = bonusSlotsLeftToday(app)
  const isEarned = app.bonusMine >= 1
  return (
    <span className={styles.bonus} data-left={!isEarned && left >= 1}>
      <b>{isEarned && <i>✓</i>}+{app.bonusPoints}</b>
      <small>{isEarned ? t('Hẹn mai', 'Back tomorrow') : `${left}/${app.bonusMaxUsers}`}</small>
    </span>
  )
}

function RemoveButton({ packageName }: { packageName: string }) {
  const t = useText()
  const { showToast } = useToast()
  const remove = async () => {
    // A truthy result ends the work here without touching the row. The row changes when the
    // installed state is read again, which `TodayTab` asks for when the app comes back to the
    // foreground.
    if (await requestUninstallApp(packageName)) return
    showToast(
      t(
        'Không mở được màn gỡ cài đặt — gỡ tay trong Cài đặt → Ứng dụng.',
        'Couldn’t open the uninstall screen — remove it in Settings → Apps.',
      ),
      { error: true },
    )
  }
  return (
    <button type="button" className={clsx('pressable', styles.remove)} onClick={() => void remove()}>
      <MdDeleteOutline />{t('Gỡ', 'Remove')}
    </button>
  )
}
