/*
 * Shows a folding card in which the owner sets the minimums a tester must reach before joining.
 * Points, hearts and streak are typed and stay in the form as text, while gold bars are picked
 * from three fixed choices. readVndRequirementsForm turns the form into numbers, which serve both
 * the summary under the card's title and the error beside a field that is too high.
 */
import { type ReactNode, useState } from 'react'
import { MdOutlineEmojiEvents, MdRule } from 'react-icons/md'
import { formatVndDigits } from '../core/formats.ts'
import { ExpandableCard } from '../ui/controls/ExpandableCard.tsx'
import { GemGlyphText } from '../ui/controls/GlyphText.tsx'
import { GoldBarIcon } from '../ui/controls/GoldBarIcon.tsx'
import { SegmentedButtons } from '../ui/controls/SegmentedButtons.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { tooltipProps } from '../ui/controls/tooltip.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { mostRequired, type PaidMissionForm, readVndRequirementsForm } from './paidMissionForm.ts'
import styles from './PaidMissionForm.module.css'

interface PaidRequirementFieldsProps {
  form: PaidMissionForm
  change: (changes: Partial<PaidMissionForm>) => void
}

/** What testers need to join; nothing unless the owner wants it. */
export function PaidRequirementFields({ form, change }: PaidRequirementFieldsProps) {
  const t = useText()
  const chosen = requirementTexts(t, form)
  // Only the first render's answer is kept. Otherwise typing the first digit or clearing the last
  // one would change defaultOpen in the middle of editing. The form screen gives this card a new
  // key after a requirements fault, which mounts it again and takes the answer anew.
  const [hadSome] = useState(chosen.length > 0)
  // `name` is limited to keys that exist in the form, in the numbers read from it and in
  // mostRequired, so one row template can use it for all three. Gold is not listed because it is
  // not typed.
  const rows: { id: string; name: 'minPoints' | 'minHearts' | 'minStreak'; icon: ReactNode; label: string }[] = [
    { id: 'vnd-req-points', name: 'minPoints', icon: <MdOutlineEmojiEvents />, label: t('Điểm xếp hạng', 'Ranking points') },
    { id: 'vnd-req-hearts', name: 'minHearts', icon: '❤️', label: t('Trái tim', 'Hearts') },
    { id: 'vnd-req-streak', name: 'minStreak', icon: '🔥', label: t('Streak (ngày liền)', 'Streak (days in a row)') },
  ]
  // With nothing chosen the joined summary is an empty string, so `||` rather than `??` brings up
  // the "None set" text. Typed text loses everything but digits and is cut to 8 of them: "1.500"
  // becomes "1500" and "-5" becomes "5", so a sign or a fraction can never reach the form.
  return (
    <ExpandableCard
      icon={<MdRule />} title={t('Điều kiện tester (tùy chọn)', 'Tester requirements (optional)')}
      subtitle={chosen.join(' · ') || t('Chưa đặt — tester nào cũng tham gia được', 'None set — any tester can join')}
      defaultOpen={hadSome}
    >
      <p className="body-small muted">
        {t(
          'Để 0 là không đặt. Mọi tester vẫn thấy nhiệm vụ, chỉ người đủ điều kiện mới tham gia được. Số tính như ở bảng xếp hạng.',
          'Leave 0 for none. Every tester still sees the mission; only those who qualify can join. Numbers are counted as on the leaderboard.',
        )}
      </p>
      {rows.map(({ id, name, icon, label }) => {
        // The limit itself is allowed; only a number above it is a fault. This is worked out on
        // every render, so the error comes and goes while typing.
        const isTooHigh = readVndRequirementsForm(form)[name] > mostRequired[name]
        const most = formatVndDigits(mostRequired[name])
        return (
          <div key={id} id={id} className={styles.requirement}>
            <span className={styles.symbol}>{icon}</span>
            <span className={styles.name}>{label}</span>
            <span className={styles.minimum}>
              <TextField
                accessibleName={label} hint="0" inputMode="numeric" icon="≥" value={form[name]}
                error={isTooHigh ? t(`Nhập số từ 0 đến ${most}`, `Enter a number from 0 to ${most}`) : undefined}
                onChange={(text) => change({ [name]: text.replace(/\D/g, '').slice(0, 8) })}
              />
            </span>
          </div>
        )
      })}
      <div className={styles.requirement}>
        <span className={styles.symbol}><GoldBarIcon size={18} /></span>
        <span className={styles.name}>{t('Thỏi vàng', 'Gold bars')}</span>
        <span className={styles.minimum}>
          <SegmentedButtons
            label={t('Thỏi vàng', 'Gold bars')} value={form.minGold} onChange={(minGold) => change({ minGold })}
            options={[0, 1, 2].map((count) => ({ value: count, label: <GoldChoice count={count} /> }))}
          />
        </span>
      </div>
      <p className={`body-small muted ${styles.goldNote}`}>
        <GemGlyphText text={t('Chỉ là điều kiện, không trừ thỏi vàng [gold]', 'Only a requirement, no gold bar is taken [gold]')} />
      </p>
    </ExpandableCard>
  )
}

function GoldChoice({ count }: { count: number }) {
  const t = useText()
  // Serves as the tooltip for each choice. For 1 and 2 it is also put in as visually hidden text,
  // because those show only an icon; the 0 can be read as it is.
  const meaning = count === 0 ? t('Không', 'None') : t(`Thỏi vàng ≥ ${count}`, `Gold bars ≥ ${count}`)
  return (
    <span id={`vnd-req-gold-${count}`} {...tooltipProps(meaning)}>
      {count === 0 ? '0' : <><span className="visually-hidden">{meaning}</span><GoldBarIcon count={count} size={16} /></>}
    </span>
  )
}

/**
 * One short text for each requirement above 0, in a fixed order. Points of 500 and a streak of 7
 * give two texts; a form with only zeros gives an empty list, which also means the card starts
 * folded.
 */
function requirementTexts(t: Translate, form: PaidMissionForm): string[] {
  const { minPoints, minHearts, minGold, minStreak } = readVndRequirementsForm(form)
  // The names on the left must keep the order of the array on the right. Gold is left out, as its
  // choices go no higher than 2 and need no digit grouping.
  const [points, hearts, days] = [minPoints, minHearts, minStreak].map(formatVndDigits)
  return [
    minPoints > 0 && t(`Điểm xếp hạng ≥ ${points}`, `Ranking points ≥ ${points}`),
    minHearts > 0 && t(`Trái tim ≥ ${hearts} ❤️`, `Hearts ≥ ${hearts} ❤️`),
    minGold > 0 && t(`Thỏi vàng ≥ ${minGold}`, `Gold bars ≥ ${minGold}`),
    minStreak > 0 && t(`Streak ≥ ${days} ngày 🔥`, `Streak ≥ ${days} days 🔥`),
  ].filter((text) => text !== false)
}
