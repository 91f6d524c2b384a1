/*
 * Lays out the main part of the form for a paid mission: kind, title, description, images, amounts
 * and numbers. The form's values belong to the caller; each control reads them from the props and
 * reports a partial change, and the new values come back with the next render. The chosen kind
 * decides which fields appear and how they are worded. Amounts stay text made of digits while they
 * are edited and are parsed only to be checked.
 */
import { type ComponentProps, useRef, useState } from 'react'
import { formatVnd } from '../core/formats.ts'
import type { MissionKind } from '../core/kinds.ts'
import { AbImageTiles, type AbPicking } from '../missions/AbImageTiles.tsx'
import { missionKindLabel, missionKindTexts } from '../missions/missionTexts.ts'
import { Card } from '../ui/controls/Card.tsx'
import { SegmentedButtons } from '../ui/controls/SegmentedButtons.tsx'
import { SwitchTile } from '../ui/controls/Switch.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { type Translate, useText } from '../ui/strings.ts'
import { isPaidConsolation, isPaidReward } from './paidMissionCost.ts'
import { type PaidMissionForm, parseIntField, withPaidKind } from './paidMissionForm.ts'
import styles from './PaidMissionForm.module.css'
import { GemStakeField, PaidNumberFields } from './PaidNumberFields.tsx'
import type { VndMissionSettings } from './vndSources.ts'

/**
 * What the fields get from the form that contains them. They keep no copy of the values, so a
 * change that the caller doesn't apply won't show up.
 */
export interface PaidMissionFieldsProps {
  form: PaidMissionForm
  settings: VndMissionSettings
  busy: boolean
  titleError: string | undefined
  picking: AbPicking
  /**
   * Takes only the fields that differ, and the caller has to merge them into the form. The image
   * tiles use it directly as well.
   */
  change: (changes: Partial<PaidMissionForm>) => void
}

/**
 * The order of the buttons on screen. A kind that is missing here can't be chosen, even if it has
 * texts.
 */
const kindsInOrder: readonly MissionKind[] = ['rating', 'daily', 'streak', 'ab']

/** Everything that the owner decides about a new paid mission, except whom to let in. */
export function PaidMissionFields({ form, settings, busy, titleError, picking, change }: PaidMissionFieldsProps) {
  const t = useText()
  // Choosing another kind goes through withPaidKind with the whole form instead of setting the
  // kind alone, so other fields can be brought in line in the same change. The same kind also
  // supplies the title that an emptied title field falls back to.
  const { kind } = form
  return (
    <>
      <SegmentedButtons
        label={t('Loại nhiệm vụ', 'Kind of mission')} value={kind} onChange={(next) => change(withPaidKind(t, form, next))}
        options={kindsInOrder.map((value) => ({ value, label: t(...missionKindTexts[value]) }))}
      />
      <p className="body-small muted">{explanationOf(t, kind)}</p>
      <RefillingField
        label={t('Tên nhiệm vụ', 'Mission title')} maxLength={80} value={form.title} error={titleError}
        refill={missionKindLabel(t, kind)} onChange={(title) => change({ title })}
      />
      <TextField
        multiline labelAbove rows={2} maxRows={4} maxLength={1000} value={form.description} onChange={(description) => change({ description })}
        label={kind === 'streak' ? t('Ghi chú / yêu cầu của chủ app', 'Owner notes / requirements') : t('Mô tả (tùy chọn)', 'Description (optional)')}
        hint={t(
          'Chủ App mô tả rõ ràng yêu cầu để tester thực hiện. Nếu không rõ ràng thì Tester đúng.',
          'Owner: describe the requirements clearly for testers to follow. If they are unclear, the tester is right.',
        )}
      />
      {kind === 'ab' && (
        <div className={styles.pair}><AbImageTiles images={form} picking={picking} busy={busy} onPick={change} /></div>
      )}
      <AmountFields form={form} settings={settings} change={change} />
      <PaidNumberFields form={form} change={change} />
      {kind === 'rating' && (
        <Card flush>
          <SwitchTile
            title={t('Chặn người đã tham gia', 'Block repeat testers')} checked={form.ratingBlockRepeat}
            subtitle={t(
              'Ai đã có nhận xét được xác nhận ở nhiệm vụ đánh giá trước của app này sẽ không tham gia được nhiệm vụ này.',
              "Anyone whose review was already confirmed in an earlier review mission for this app won't be able to join this one.",
            )}
            onChange={(ratingBlockRepeat) => change({ ratingBlockRepeat })}
          />
        </Card>
      )}
      <GemStakeField form={form} change={change} />
    </>
  )
}

/**
 * Taken from the component itself, so the wrappers below accept whatever TextField accepts.
 */
type FieldProps = ComponentProps<typeof TextField>

/** Emptied, it fills itself again; what is typed next takes the place of that. */
function RefillingField({ refill, onChange, ...field }: FieldProps & { refill: string }) {
  // The combined type lets the same ref be used whether the field is a single-line input or a text
  // area.
  const input = useRef<HTMLInputElement & HTMLTextAreaElement>(null)
  // An empty text never reaches the caller; the refill is reported in its place. With a refill of
  // "1000", clearing the field shows 1000, selected, and typing 5 then leaves just "5".
  const take = (text: string) => {
    onChange(text || refill)
    // The refill gets into the element only after the form has been rendered again, so the
    // selection waits for the next frame. Done at once, it would select nothing. The field may be
    // gone by then, hence the optional call.
    if (text === '') requestAnimationFrame(() => input.current?.select())
  }
  // The caller's onChange has been taken out of the rest props, so spreading them last can't
  // override the wrapper.
  return <TextField ref={input} onChange={take} {...field} />
}

/**
 * Edits the reward and, for a vote between two images, the two lesser amounts. Wrong amounts are
 * only marked here; they are still passed on to the form.
 */
function AmountFields({ form, settings, change }: Pick<PaidMissionFieldsProps, 'form' | 'settings' | 'change'>) {
  const t = useText()
  const { kind } = form
  // A copied amount that is no longer allowed is shown as wrong once the owner has touched it.
  const [touched, setTouched] = useState(false)
  // The parsed reward is checked against the settings and is also the upper limit for the two
  // lesser amounts.
  const reward = parseIntField(form.reward)
  const [least, most] = [formatVnd(settings.minReward), formatVnd(settings.maxReward)]
  // Serves as the hint and as the error, so the wording stays put and only its appearance changes
  // when the amount is wrong.
  const range = t(`Bội số 1.000 đ, từ ${least} đến ${most}`, `Multiple of 1,000 đ, from ${least} to ${most}`)
  // These fields are checked from the start, without waiting for a touch, and always against the
  // current reward. A lose amount of 5,000 fits a reward of 10,000, but lowering the reward to
  // 4,000 marks it as wrong although it wasn't edited. They don't refill themselves when emptied.
  const consolation = (name: 'rewardLose' | 'rewardDraw', label: string) => (
    <TextField
      label={label} {...amountField(form[name], (text) => change({ [name]: text }))}
      error={isPaidConsolation(parseIntField(form[name]), reward)
        ? undefined
        : t(`Bội số 1.000 đ, từ 0 đến ${formatVnd(reward)}`, `Multiple of 1,000 VND, from 0 to ${formatVnd(reward)}`)}
    />
  )
  return (
    <>
      <RefillingField
        label={rewardLabel(t, kind)} helper={range} error={!touched || isPaidReward(settings, reward) ? undefined : range}
        refill={String(settings.minReward)}
        {...amountField(form.reward, (text) => {
          // The first edit switches the check on for good, as long as this component stays
          // mounted.
          setTouched(true)
          // Clearing the field is already handled by the refill. This fallback is for text without
          // a single digit, such as "abc": it isn't empty when the refill looks at it, but becomes
          // empty once the other characters are removed.
          change({ reward: text || String(settings.minReward) })
        })}
      />
      {kind === 'ab' && (
        <>
          <div className={styles.pair}>
            {consolation('rewardLose', t('Tiền khi chọn bên thua', 'Amount for picking the losing side'))}
            {consolation('rewardDraw', t('Tiền khi hòa', 'Amount for a draw'))}
          </div>
          <p className="body-small muted">
            {t(
              'Thua / hòa từ 0 đến tiền thắng (không trừ tiền tester). Tiền chốt đủ tính theo tiền thắng × số người.',
              'Lose / draw amounts are 0 up to the win amount (testers never lose money). Full escrow uses the win amount × people.',
            )}
          </p>
        </>
      )}
    </>
  )
}

/**
 * Properties shared by the amount fields. Checking them with "satisfies" keeps the narrow type of
 * the input mode while still testing it against the field's props.
 */
const amountField = (value: string, onChange: (text: string) => void) => ({
  value, inputMode: 'numeric', trailing: <span className={styles.unit}>đ</span>,
  // Everything but digits is dropped, so "12.500 đ" becomes "12500" and a minus sign has no
  // effect. At most nine digits are kept, which limits an amount to 999,999,999.
  onChange: (text: string) => onChange(text.replace(/\D/g, '').slice(0, 9)),
} satisfies FieldProps)

/**
 * The unit differs by kind: a streak's reward is entered per day, the others per person or per
 * review. There is no default case, so a new kind without a label fails to compile under strict
 * null checks.
 */
function rewardLabel(t: Translate, kind: MissionKind): string {
  switch (kind) {
    case 'daily': return t('Tiền thưởng / người', 'Reward / person')
    case 'rating': return t('Tiền thưởng / nhận xét', 'Reward per review')
    case 'streak': return t('Tiền thưởng / người / ngày', 'Reward / person / day')
    case 'ab': return t('Tiền khi chọn trúng bên thắng', 'Amount for picking the winner')
  }
}

/**
 * Tells the owner what leads to a payment for the chosen kind. These are promises about payment,
 * so they have to change together with the rules they describe.
 */
function explanationOf(t: Translate, kind: MissionKind): string {
  switch (kind) {
    case 'daily': return t(
      'Tester nộp 1 bài test kỹ (ảnh + ghi chú); bài được duyệt là 1 khoản bạn trả cho tester.',
      'Testers submit one thorough test (screenshots + notes); each accepted submission is one payment you owe the tester.',
    )
    case 'rating': return t(
      'Tester dùng app rồi chấm 1–5 sao và viết nhận xét, góp ý ngay trong Quorvel. Mỗi nhận xét được duyệt là 1 khoản bạn trả cho tester (tester được thêm 1 ⭐ nội bộ). Không từ chối vì số sao thấp.',
      "Testers use the app, give 1–5 stars and write a review with feedback right in Quorvel. Each accepted review is one payment you owe the tester (the tester also gets 1 internal ⭐). Don't reject because of a low star rating.",
    )
    // Paid once, after the last day, although the amount is entered per day.
    case 'streak': return t(
      'Tester nộp đủ số ngày liên tục; hoàn thành thì bạn trả trọn tiền 1 lần.',
      'Testers submit on consecutive days; once complete, you pay the full amount at once.',
    )
    // The three outcomes match the fields in AmountFields: the reward for the winning side,
    // rewardLose for the losing side and rewardDraw for a draw. The range given here is the one
    // that their error text names.
    case 'ab': return t(
      'Bạn đăng ảnh phương án A và B, tester bình chọn 1 trong 2. Nhiệm vụ kết thúc thì chốt bên nhiều phiếu: ai chọn trúng bên thắng nhận tiền thắng, chọn bên thua hoặc khi hòa nhận tiền thua / hòa bạn đặt (từ 0 đến tiền thắng). Số người là số lẻ để khó hòa.',
      'You post images for option A and option B and testers vote for one. When the mission ends the option with more votes wins: testers who picked the winner get the win amount; picking the losing side or a draw pays the lose / draw amount you set (0 up to the win amount). The number of people is odd to make draws unlikely.',
    )
  }
}
