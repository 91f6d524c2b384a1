/*
 * Shows the number fields of a paid mission and, in a card of its own, the gems a tester stakes.
 * Neither card stores anything: each value comes from `form`, and each edit goes back through
 * `change` as an object with just the changed key. The mission's kind decides which fields appear
 * and, for the head count, their bounds.
 */
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { areGemsOff } from '../core/balances.ts'
import { Card } from '../ui/controls/Card.tsx'
import { GemGlyphText, gemGlyph } from '../ui/controls/GlyphText.tsx'
import { SteppedNumberField } from '../ui/controls/SteppedNumberField.tsx'
import { useText } from '../ui/strings.ts'
import { oddParticipants, type PaidMissionForm } from './paidMissionForm.ts'
import styles from './PaidMissionForm.module.css'

interface PaidNumberFieldsProps {
  form: PaidMissionForm
  change: (changes: Partial<PaidMissionForm>) => void
}

/** How many people, days, pictures and words. */
export function PaidNumberFields({ form, change }: PaidNumberFieldsProps) {
  const t = useText()
  const { kind } = form
  // Voting needs an odd count. Starting at 5 and moving by 2 up to 49 stays odd, while other kinds
  // take 1 to 50. oddParticipants adjusts only the number shown: the form keeps its own until the
  // owner edits the field, so other readers of form.participants must apply it too.
  const isVote = kind === 'ab'
  // An 'ab' mission shows only the head count and the days. 'daily' adds screenshots, 'streak'
  // adds screenshots and days in a row, and every kind but 'ab' has the minimum of words, where 0
  // is allowed.
  return (
    <Card className={styles.numbers}>
      <SteppedNumberField
        editable snaps label={isVote ? t('Số người bình chọn (số lẻ)', 'Voters (odd number)') : t('Số người tham gia', 'Participants')}
        value={isVote ? oddParticipants(form.participants) : form.participants}
        minimum={isVote ? 5 : 1} maximum={isVote ? 49 : 50} step={isVote ? 2 : 1} onChange={(participants) => change({ participants })}
      />
      {kind === 'streak' && (
        <SteppedNumberField
          label={t('Số ngày test liên tục', 'Days in a row')} value={form.streakDays} minimum={2} maximum={14}
          onChange={(streakDays) => change({ streakDays })}
        />
      )}
      <SteppedNumberField
        editable label={isVote ? t('Số ngày bình chọn', 'Voting days') : t('Số ngày mở nhận (hạn chót)', 'Days open (deadline)')}
        value={form.days} minimum={1} maximum={90} onChange={(days) => change({ days })}
      />
      {(kind === 'daily' || kind === 'streak') && (
        <SteppedNumberField
          label={t('Số ảnh tối thiểu', 'Minimum screenshots')} value={form.minScreens} minimum={1} maximum={10}
          onChange={(minScreens) => change({ minScreens })}
        />
      )}
      {!isVote && (
        <SteppedNumberField
          editable snaps label={t('Số từ tối thiểu trong ghi chú', 'Minimum words in the note')} value={form.minWords}
          minimum={0} maximum={200} step={5} onChange={(minWords) => change({ minWords })}
        />
      )}
    </Card>
  )
}

/** What a tester risks by joining; nothing while gems are off. */
export function GemStakeField({ form, change }: PaidNumberFieldsProps) {
  const t = useText()
  const { data: profile } = useSource(userProfileProvider)
  // Has to stay below the hooks, since React needs them called in the same order on each render.
  if (areGemsOff(profile?.gems)) return null
  // `label` says in words what `labelView` shows with a gem picture. The bounds 1 to 10 are
  // repeated in both languages of the note, so a change to them belongs in three places.
  return (
    <Card className={styles.numbers}>
      <SteppedNumberField
        label={t('Đặt cọc ngọc', 'Stake gem')} labelView={<GemGlyphText text={t(`Đặt cọc ${gemGlyph}`, `Stake ${gemGlyph}`)} />}
        value={form.gemDeposit} minimum={1} maximum={10} onChange={(gemDeposit) => change({ gemDeposit })}
      />
      <p className="body-small muted">
        {t(
          'Tester tham gia cọc số ngọc này (1–10): hoàn ngay khi bài được chấp nhận đủ lượt, mất nếu không thành công hoặc đứt chuỗi. Cọc cao thì ít người đủ ngọc tham gia.',
          'Testers stake this many gems to join (1–10): refunded as soon as all their submissions are accepted, lost if unsuccessful or the streak breaks. A higher stake means fewer testers have enough gems.',
        )}
      </p>
    </Card>
  )
}
