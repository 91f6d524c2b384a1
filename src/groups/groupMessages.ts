/*
 * Pairs each Vietnamese text with its English one for the actions that several group views share.
 * The hook fetches the translator itself, while the leave question is a plain function that its
 * caller hands one.
 */
import { type Translate, useText } from '../ui/strings.ts'

/** What several places answer to the same action. */
export function useGroupMessages() {
  const t = useText()
  return {
    full: t('Đủ người! Nhóm đã được tạo — hãy cài app của các thành viên.', 'Group is full! It has been created — install the members’ apps.'),
    startedEarly: t('Nhóm bắt đầu luôn! Hãy cài app của các thành viên.', 'The group is starting now! Install the members’ apps.'),
    choiceSaved: t('Đã ghi nhận lựa chọn', 'Choice saved'),
    left: t('Đã rời hàng đợi', 'Left the queue'),
    switchedTo: (app: string) => t(`Đã đổi sang app "${app}"`, `Switched to "${app}"`),
  }
}

/**
 * A leader first reads who takes over and when leaving cancels the group; anybody else gets a
 * plain yes-or-no question.
 */
export const leaveSelfRunText = (isLeader: boolean, t: Translate): string => (isLeader
  ? t(
    'Bạn là trưởng nhóm. Rời nhóm thì người vào sớm nhất làm trưởng nhóm; không còn ai thì nhóm hủy (hoàn phí theo ngày).',
    'You are the leader. If you leave, the earliest member becomes leader; if nobody is left the group is cancelled (refund by day).',
  )
  : t('Rời nhóm tự lập này?', 'Leave this self-run group?'))
