/*
 * Presents the three kinds of group as cards of one layout: two queues to join and the self-run
 * groups to find or create. Each card fills a shared frame with its own texts, body and buttons,
 * and passes its kind on so that the info button opens the matching rules. The queue cards leave
 * joining to their parent through a callback, while the self-run card navigates by itself. Numbers
 * and conditions come from the overview.
 */
import type { ReactNode } from 'react'
import {
  MdAdd, MdChildCare, MdGroupAdd, MdGroups, MdInfoOutline, MdLocalFireDepartment, MdSearch, MdSell, MdWorkspaces,
} from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { goldGlyph } from '../ui/controls/GlyphText.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { LinearProgress } from '../ui/controls/Progress.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import type { GroupOverview } from './group.ts'
import { GroupEligibilityChecklist } from './GroupEligibility.tsx'
import styles from './GroupKindCards.module.css'
import { GroupButtonRow, GroupChip, GroupChipWrap, GroupColumn, GroupHeaderRow } from './GroupParts.tsx'
import { isInGoogleGroup, selfRunCreationFee } from './groupRules.ts'
import { type GroupKind, showGroupRulesDialog } from './GroupRulesDialog.tsx'
import { gemsAndPointsText } from './groupTexts.ts'

interface GroupKindCardProps {
  /**
   * Not displayed; it selects which rules the info dialog explains.
   */
  kind: GroupKind
  overview: GroupOverview
  icon: ReactNode
  title: string
  subtitle: string
  /**
   * Colours the header and nothing else in the card.
   */
  tone: 'alarm' | 'second' | 'third'
  children: ReactNode
  /**
   * Placed in a row under the body; a card may pass one button or a fragment of several.
   */
  buttons: ReactNode
}

/**
 * The common frame. It owns the info button, so a new kind of card gets the rules dialog without
 * any wiring of its own.
 */
function GroupKindCard({ kind, overview, icon, title, subtitle, tone, children, buttons }: GroupKindCardProps) {
  const dialogs = useDialogs()
  const t = useText()
  return (
    <Card>
      <GroupColumn>
        <GroupHeaderRow
          icon={icon} title={title} subtitle={subtitle} tone={tone}
          trailing={(
            <IconButton
              icon={<MdInfoOutline />} label={t('Nhóm hoạt động ra sao?', 'How do groups work?')} className={styles.info}
              onClick={() => void showGroupRulesDialog(dialogs, overview, kind)}
            />
          )}
        />
        {children}
        <GroupButtonRow>{buttons}</GroupButtonRow>
      </GroupColumn>
    </Card>
  )
}

/**
 * Shows how full a queue is, as figures and as a bar: 6 waiting for a group of 12 reads 6/12 and
 * fills half. A size of 0 is caught beforehand, since 0/0 would hand NaN to the bar.
 */
function QueueProgress({ count, size }: { count: number; size: number }) {
  // Used twice, as the visible caption and as the label of the bar.
  const label = useText()('Hàng đợi', 'Queue')
  return (
    <div>
      <p className={styles.queue}><span className="muted">{label}</span><b>{count}/{size}</b></p>
      <LinearProgress label={label} value={size === 0 ? 0 : count / size} />
    </div>
  )
}

interface QueueCardProps {
  overview: GroupOverview
  /**
   * True while a join is under way. The hardcore button shows it as its busy state, the starter
   * button just becomes disabled.
   */
  busy: boolean
  /**
   * Called without arguments; choosing the app and reporting the outcome are left to the parent.
   */
  onJoin: () => void
}

/** The queue that takes gold bars as a deposit. */
export function HardcoreGroupCard({ overview, busy, onJoin }: QueueCardProps) {
  const t = useText()
  // Here the button follows the overview's own eligible flag, while the checklist in the body
  // judges gold, Google Group and apps one by one. A change to the conditions has to keep the two
  // in step, or the button and the explanation could disagree.
  const { groupSize, groupDays, goldDeposit } = overview
  return (
    <GroupKindCard
      kind="std" overview={overview} icon={<MdLocalFireDepartment />} tone="alarm" title={t('Nhóm hardcore', 'Hardcore group')}
      subtitle={t(
        `${groupSize} người · ${groupDays} ngày · cọc ${goldDeposit}${goldGlyph}`,
        `${groupSize} people · ${groupDays} days · ${goldDeposit}${goldGlyph} deposit`,
      )}
      buttons={(
        <Button icon={<MdGroupAdd />} busy={busy} disabled={!overview.eligible} onClick={onJoin}>{t('Tham gia', 'Join')}</Button>
      )}
    >
      <QueueProgress count={overview.stdCount} size={groupSize} />
      <GroupEligibilityChecklist overview={overview} withDeposit />
    </GroupKindCard>
  )
}

/** The queue for newcomers, without a deposit. */
export function StarterGroupCard({ overview, busy, onJoin }: QueueCardProps) {
  const t = useText()
  const { groupSize, groupDays } = overview
  // Worked out here and not taken from the eligible flag, which the deposit queue uses. Gold plays
  // no part: a user without any bars can join if they have no current group, are confirmed in the
  // Google Group and have an eligible app. The checklist covers the last two; having a current
  // group disables the button without a line about it.
  const canJoin = overview.current === undefined && isInGoogleGroup(overview) && overview.eligibleApps.length > 0
  return (
    <GroupKindCard
      kind="mam_non" overview={overview} icon={<MdChildCare />} tone="third" title={t('Nhóm Mầm non', 'Starter group')}
      subtitle={t(`${groupSize} người · ${groupDays} ngày · không cọc`, `${groupSize} people · ${groupDays} days · no deposit`)}
      buttons={<Button icon={<MdGroupAdd />} disabled={!canJoin || busy} onClick={onJoin}>{t('Tham gia', 'Join')}</Button>}
    >
      <QueueProgress count={overview.mamNonCount} size={groupSize} />
      <GroupEligibilityChecklist overview={overview} />
    </GroupKindCard>
  )
}

/** Groups that members found and lead themselves. */
export function SelfRunGroupCard({ overview }: { overview: GroupOverview }) {
  const t = useText()
  const { push } = useNavigation()
  // A current group blocks creating another, but the search button stays usable so that the user
  // can still look around.
  const { customMax, customGems, current } = overview
  // Priced for 2 members, the smallest size that the creation form offers, which is why the chip
  // says "from". The gem part is the same for any size; the points part is computed for the given
  // size.
  const price = gemsAndPointsText(customGems, selfRunCreationFee(overview, 2), t)
  return (
    <GroupKindCard
      kind="custom" overview={overview} icon={<MdWorkspaces />} tone="second" title={t('Nhóm tự lập', 'Self-run group')}
      subtitle={t('Bạn lập nhóm, tự chọn người', 'Run your own group, pick your people')}
      buttons={(
        <>
          <Button kind="outlined" icon={<MdSearch />} onClick={() => void push('/groups/custom')}>{t('Tìm nhóm', 'Find a group')}</Button>
          <Button icon={<MdAdd />} disabled={current !== undefined} onClick={() => void push('/groups/custom/new')}>
            {t('Tạo nhóm', 'Create group')}
          </Button>
        </>
      )}
    >
      <GroupChipWrap>
        <GroupChip icon={<MdGroups />} label={t(`2–${customMax} người`, `2–${customMax} people`)} />
        <GroupChip icon={<MdSell />} label={t(`Từ ${price}`, `From ${price}`)} />
      </GroupChipWrap>
    </GroupKindCard>
  )
}
