/*
 * Tells the user whether they meet the conditions for a group queue and what to do if not. Chips
 * show each condition as met or unmet with a hint in the tooltip, and one line below names the
 * first obstacle. Both are derived from the same overview, and the gold deposit counts only when
 * the caller asks for it.
 */
import { MdCheckCircle, MdRadioButtonUnchecked } from 'react-icons/md'
import { goldGlyph } from '../ui/controls/GlyphText.tsx'
import { type Translate, useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import type { GroupOverview } from './group.ts'
import { GroupChip, GroupChipWrap } from './GroupParts.tsx'
import { isInGoogleGroup } from './groupRules.ts'

/** The app that everybody needs to join any group, and how to get there. */
export const noGroupAppText = (t: Translate): string => t(
  'Đăng app ở tab "App của tôi" để app nhận tester (app đang tạm dừng thì bấm "Mở lại nhận tester").',
  'Add an app in the "My apps" tab so it accepts testers (if paused, tap "Resume accepting testers").',
)

/**
 * Explains a raised gold requirement after a penalty. Any kind other than the two handled here
 * gives undefined, which lets callers fall back to their own text or leave the note out.
 */
function penaltyNote({ penaltyKind }: GroupOverview, t: Translate): string | undefined {
  if (penaltyKind === 'old') {
    return t(
      'Bạn từng bị phạt trong nhóm tan rã sớm nên cần có 2 thỏi (cọc 1).',
      'You were penalized in an early-dissolved group, so you need 2 bars (deposit 1).',
    )
  }
  return penaltyKind === 'new'
    ? t(
      'Bạn bị phạt trong nhóm tan rã sớm nên lần này phải cọc 2 thỏi.',
      'You were penalized in an early-dissolved group, so this time you must deposit 2 bars.',
    )
    : undefined
}

/** The first thing that keeps the user from joining. */
function blockerOf(overview: GroupOverview, withDeposit: boolean, t: Translate): string | undefined {
  // Gold comes first, and the penalty note wins over the general text because it says why more is
  // needed. With 1 bar, a need of 2 and the kind 'old', the user reads about the penalty; without
  // a penalty they read that the bars do not suffice. Queues without a deposit skip this step.
  if (withDeposit && overview.goldBars < overview.goldNeed) {
    return penaltyNote(overview, t) ?? t('Chưa đủ thỏi vàng để cọc', 'Not enough gold bars to deposit')
  }
  if (!isInGoogleGroup(overview)) return t('Chưa được xác nhận vào Google Group', 'Not confirmed in the Google Group yet')
  // Reached once gold and Google Group are settled; undefined means that nothing stands in the way
  // and no line is shown.
  return overview.eligibleApps.length > 0 ? undefined : t('Chưa có app nào đang nhận tester', 'No app is taking testers yet')
}

interface GroupEligibilityChecklistProps {
  overview: GroupOverview
  /**
   * Off by default: then neither the gold chip nor a gold obstacle appears, however few bars the
   * user has.
   */
  withDeposit?: boolean
}

/** What a queue asks for, each as a chip that is met or not. */
export function GroupEligibilityChecklist({ overview, withDeposit = false }: GroupEligibilityChecklistProps) {
  const t = useText()
  // The need and the deposit are separate values: the chip names the deposit, but whether it is
  // met depends on the need. A user may have to own 2 bars and deposit 1.
  const { goldBars, goldNeed, goldDeposit, eligibleApps } = overview
  const count = eligibleApps.length
  const blocker = blockerOf(overview, withDeposit, t)
  // Joined with the penalty note in the tooltip, so a penalized user with enough bars sees that
  // they qualify and also why the requirement is higher.
  const goldHint = goldBars >= goldNeed
    ? t('Đủ điều kiện.', 'Eligible.')
    : t('Test liên tục dài ngày để có thỏi vàng.', 'Test many days in a row to earn gold bars.')
  return (
    <>
      <GroupChipWrap>
        {withDeposit && (
          <ConditionChip
            isMet={goldBars >= goldNeed} label={t(`Cọc ${goldDeposit}${goldGlyph}`, `Deposit ${goldDeposit}${goldGlyph}`)}
            tooltip={[goldHint, penaltyNote(overview, t)].filter(Boolean).join(' ')}
          />
        )}
        <ConditionChip
          isMet={isInGoogleGroup(overview)} label="Google Group"
          tooltip={t('Onboarding bước 2 (hệ thống tự đối chiếu).', 'Onboarding step 2 (verified automatically).')}
        />
        <ConditionChip
          isMet={count > 0} label={t('App nhận tester', 'App in the Pool')}
          tooltip={count > 0
            ? t(`${count} app đủ điều kiện.`, `${count} ${plural(count, 'eligible app', 'eligible apps')}.`)
            : noGroupAppText(t)}
        />
      </GroupChipWrap>
      {blocker !== undefined && <p className="body-medium danger">{blocker}</p>}
    </>
  )
}

/**
 * Differs in icon as well as colour, so the state can be told without relying on colour.
 */
const ConditionChip = ({ isMet, label, tooltip }: { isMet: boolean; label: string; tooltip: string }) => (
  <GroupChip
    icon={isMet ? <MdCheckCircle /> : <MdRadioButtonUnchecked />} tone={isMet ? 'accent' : 'danger'} label={label} tooltip={tooltip}
  />
)
