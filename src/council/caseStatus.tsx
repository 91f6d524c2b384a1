/*
 * Turns a case into the labels, colours and icons of the council's views, and a closing time into
 * a countdown. Nothing is stored: the results follow from the case, the translator and, for times,
 * the clock, so a countdown on screen ages until it is rendered again. The names of the sides come
 * from councilCase.ts, which keeps a verdict worded like the votes for it.
 */
import type { ReactElement } from 'react'
import {
  MdAdminPanelSettings, MdBallot, MdBlock, MdCancel, MdCheckCircle, MdContentCopy, MdGavel, MdRemoveCircle, MdThumbDown, MdWorkspacePremium,
} from 'react-icons/md'
import { plural } from '../ui/strings/english.ts'
import type { Translate } from '../ui/strings.ts'
import './caseColors.css'
import {
  type CouncilCase, isAwaitingAdmin, isOwnerRejection, isTieCase, isTwoPartyCase, needsMyCouncilVote, ownerSideLabel, testerSideLabel,
} from './councilCase.ts'

/** What the council's views say by colour. */
export const caseColors = {
  alert: 'var(--error)',
  accent: 'var(--tertiary)',
  muted: 'var(--on-surface-variant)',
  primary: 'var(--primary)',
  won: 'var(--production-proof)',
}

/**
 * A kind that is neither of the two named, even one unknown here, gets the primary colour.
 */
export const councilKindColour = ({ kind }: CouncilCase): string =>
  kind === 'mission' ? 'var(--mission-dispute)' : kind === 'production' ? 'var(--production-proof)' : caseColors.primary

interface CaseStatus {
  label: string
  color: string
  icon: ReactElement
}

/** The first that holds. */
export function describeCouncilCaseStatus(t: Translate, each: CouncilCase): CaseStatus {
  const { alert, accent, muted, primary } = caseColors
  // Comes before the vote: an escalated case that is still open to the viewer's vote reads
  // "Awaiting admin", although the board also lists it among those to judge.
  if (isAwaitingAdmin(each)) return { label: t('Chờ admin', 'Awaiting admin'), color: accent, icon: <MdAdminPanelSettings /> }
  if (needsMyCouncilVote(each)) return { label: t('Chờ bạn', 'Waiting for you'), color: alert, icon: <MdBallot /> }
  if (each.isOpen) {
    // Whoever gets here has voted or may not vote. Only undefined means no vote, since false is a
    // vote for the tester's side.
    return { label: each.myVote === undefined ? t('Đang mở', 'Open') : t('Đã bỏ phiếu', 'Voted'), color: accent, icon: <MdBallot /> }
  }
  if (each.verdict === 'duplicate') {
    const icon = isTwoPartyCase(each) ? <MdGavel /> : each.kind === 'production' ? <MdCancel /> : <MdContentCopy />
    return { label: ownerSideLabel(t, each), color: alert, icon }
  }
  // Must stay ahead of the two returns below: a tie may carry the verdict "void" or "ok", and
  // would otherwise read as voided or as a win for the tester.
  if (isTieCase(each)) return { label: t('Không kết luận', 'No verdict'), color: muted, icon: <MdRemoveCircle /> }
  if (each.verdict === 'void') return { label: t('Đã hủy', 'Voided'), color: muted, icon: <MdBlock /> }
  // Takes "ok", but also a closed case with an unknown verdict or none.
  return { label: testerSideLabel(t, each), color: primary, icon: <MdCheckCircle /> }
}

export function councilCaseKindLabel(t: Translate, each: CouncilCase): string {
  if (each.kind === 'mission') return t('Kiện nhiệm vụ', 'Mission dispute')
  if (each.kind === 'production') return t('Ảnh production', 'Production proof')
  return isOwnerRejection(each) ? t('Chủ app từ chối', 'Owner rejection') : t('Ảnh nghi trùng', 'Suspected duplicate')
}

/**
 * Branches like councilCaseKindLabel, so a new kind needs a case in both, or it shows as a
 * suspected duplicate.
 */
export function councilCaseKindIcon(each: CouncilCase): ReactElement {
  if (each.kind === 'mission') return <MdGavel />
  if (each.kind === 'production') return <MdWorkspacePremium />
  return isOwnerRejection(each) ? <MdThumbDown /> : <MdContentCopy />
}

/** Whose work is judged. */
export function councilCaseWhoLabel(t: Translate, { isMine, kind, testerName }: CouncilCase): string {
  // An anonymous tester has an empty name, which `??` would let through.
  if (!isMine) return testerName || t('Tester ẩn danh', 'Anonymous tester')
  return kind === 'production' ? t('Ảnh của bạn', 'Your screenshot') : t('Báo cáo của bạn', 'Your report')
}

/**
 * Cuts towards zero: 59.5 minutes give 59, and half a minute ago gives 0.
 */
const minutesUntil = (time: Date): number => Math.trunc((time.getTime() - Date.now()) / 60_000)

export function councilClosingCountdown(t: Translate, closesAt: Date): string {
  const minutes = minutesUntil(closesAt)
  const hours = Math.trunc(minutes / 60)
  const days = Math.trunc(hours / 24)
  if (minutes < 1) return t('Đang đóng', 'Closing')
  if (hours < 1) return t(`Còn ${minutes} phút`, `${minutes} min left`)
  // Hours run up to 47, so 25 hours are not shortened to one day; from 48 on, whole days are
  // shown.
  if (hours < 48) return t(`Còn ${hours} giờ`, `${hours} ${plural(hours, 'hour', 'hours')} left`)
  return t(`Còn ${days} ngày`, `${days} ${plural(days, 'day', 'days')} left`)
}

/** In its last three hours. */
export const isClosingSoon = (closesAt: Date): boolean => minutesUntil(closesAt) < 3 * 60
