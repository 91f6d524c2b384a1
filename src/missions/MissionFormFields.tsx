/*
 * Renders the form for a new mission, with fields, limits and explanations that follow the chosen
 * kind. The caller owns the form: each field shows a value from it and reports edits as a partial
 * object through change, so nothing is stored here. Limits and fees are worked out anew from the
 * form and the means on each render, which lets one field move the limits of another, as the
 * reward does for the points on losing. The functions at the end turn the kind and the numbers
 * into the texts beside the fields.
 */
import type { ReactNode } from 'react'
import { MdInfoOutline } from 'react-icons/md'
import { missionKinds } from '../core/kinds.ts'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { InlineInfoButton } from '../ui/controls/InlineInfoButton.tsx'
import { SegmentedButtons } from '../ui/controls/SegmentedButtons.tsx'
import { SteppedNumberField } from '../ui/controls/SteppedNumberField.tsx'
import { SwitchTile } from '../ui/controls/Switch.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { type Translate, useText } from '../ui/strings.ts'
import { AbImageTiles, type AbPicking } from './AbImageTiles.tsx'
import { boundsOf, missionCharge, type MissionMeans, mostDays, openNowFee } from './missionCost.ts'
import { type MissionForm, withKind } from './missionForm.ts'
import styles from './MissionFormFields.module.css'
import { lowestMinReward } from './missionSources.ts'
import { missionKindLabel, missionKindTexts } from './missionTexts.ts'

interface MissionFormFieldsProps {
  form: MissionForm
  /**
   * Holds what lies outside the form but affects it, such as the fee settings, the day offset and
   * the current minimum reward per day.
   */
  means: MissionMeans
  /**
   * Reaches only the picture tiles of an A/B test; the other fields stay editable.
   */
  busy: boolean
  titleError: string | undefined
  picking: AbPicking
  /**
   * Receives only the fields that differ. The caller has to merge them into the current form, or
   * the remaining fields would be lost.
   */
  change: (changes: Partial<MissionForm>) => void
}

/**
 * Sets the order of the buttons. The satisfies clause rejects an entry that is not a known kind
 * but does not demand that all kinds are listed, so a new kind has to be added here before anyone
 * can choose it.
 */
const kindsInOrder = ['rating', 'daily', 'streak', 'ab'] as const satisfies readonly (typeof missionKinds)[number][]

/** Everything that the owner decides about a new mission. */
export function MissionFormFields({ form, means, busy, titleError, picking, change }: MissionFormFieldsProps) {
  const t = useText()
  const { kind } = form
  // Switching the kind goes through withKind instead of a bare change of that one field, so that
  // the rest of the form can be fitted to the new kind. The default title is filled in when the
  // field loses focus, not while typing; otherwise clearing the field to write a new title would
  // bring the default back at once. For an A/B test, the tiles read their pictures from the form
  // and report through the same change function.
  return (
    <>
      <SegmentedButtons
        label={t('Loại nhiệm vụ', 'Kind of mission')} value={kind} onChange={(next) => change(withKind(t, form, next))}
        options={kindsInOrder.map((value) => ({ value, label: t(...missionKindTexts[value]) }))}
      />
      <p className="muted">{explanationOf(t, form)}</p>
      <TextField
        label={t('Tên nhiệm vụ', 'Mission title')} maxLength={80} value={form.title} error={titleError}
        onChange={(title) => change({ title })}
        // Whoever leaves it empty gets the usual one.
        onBlur={() => { if (form.title === '') change({ title: missionKindLabel(t, kind) }) }}
      />
      <TextField multiline rows={3} maxLength={1000} value={form.description} onChange={(description) => change({ description })} {...descriptionTexts(t, form)} />
      {kind === 'ab' && (
        <div className={styles.options}><AbImageTiles images={form} picking={picking} busy={busy} onPick={change} /></div>
      )}
      <NumberFields form={form} means={means} change={change} />
      <Card flush className={styles.switches}>
        {kind === 'rating' && (
          <SwitchTile
            title={t('Chặn người đã tham gia', 'Block repeat testers')} checked={form.ratingBlockRepeat}
            subtitle={t(
              'Ai đã có nhận xét được xác nhận ở nhiệm vụ đánh giá trước của app này sẽ không tham gia được nhiệm vụ này.',
              "Anyone whose review was already confirmed in an earlier review mission for this app won't be able to join this one.",
            )}
            onChange={(ratingBlockRepeat) => change({ ratingBlockRepeat })}
          />
        )}
        <SwitchTile
          title={t('Mở ngay lập tức', 'Open immediately')} checked={form.instant} subtitle={openNowText(t, form, means)}
          onChange={(instant) => change({ instant })}
        />
      </Card>
    </>
  )
}

interface NumberFieldsProps {
  form: MissionForm
  means: MissionMeans
  change: (changes: Partial<MissionForm>) => void
}

function NumberFields({ form, means, change }: NumberFieldsProps) {
  const t = useText()
  const { kind, reward } = form
  // The limits for people and reward depend on the form as well as on the means, so they can shift
  // while the user edits other fields. The fields for days have fixed lower limits and share
  // mostDays as the upper one.
  const { minPeople, maxPeople, minReward, maxReward } = boundsOf(form, means)
  // A vote goes up and down in steps of two, so an odd number of voters stays odd: 5 is followed
  // by 7. That makes a tie less likely.
  const isVote = kind === 'ab'
  // The two kinds that are proven with screenshots, and the only ones with a minimum number of
  // them.
  const isProof = kind === 'daily' || kind === 'streak'
  // Which fields appear depends on the kind. A streak adds the days in a row, at least 2 because a
  // single day is no streak, and changes its reward in steps of 5. A vote adds the points for
  // losing and for a tie, both bounded by the winning reward: with a reward of 20 they may run
  // from −20 to 20, and lowering the reward narrows that range. The minimum of words applies to
  // all kinds except votes, where a note is optional.
  return (
    <Card className={styles.numbers}>
      <SteppedNumberField
        editable label={isVote ? t('Số người bình chọn (số lẻ)', 'Voters (odd number)') : t('Số người tham gia', 'Participants')}
        help={kind === 'rating' ? t('Phụ thuộc vào số ⭐ của bạn.', 'Depends on your ⭐ count.') : undefined}
        value={form.participants} minimum={minPeople} maximum={maxPeople} step={isVote ? 2 : 1}
        onChange={(participants) => change({ participants })}
      />
      {kind === 'streak' && (
        <SteppedNumberField
          label={t('Số ngày test liên tục', 'Days in a row')} value={form.streakDays} minimum={2} maximum={mostDays}
          onChange={(streakDays) => change({ streakDays })}
        />
      )}
      <SteppedNumberField
        label={isVote ? t('Số ngày bình chọn', 'Voting days') : t('Số ngày mở nhận (hạn chót)', 'Days open (deadline)')}
        value={form.days} minimum={1} maximum={mostDays} onChange={(days) => change({ days })}
      />
      <SteppedNumberField
        editable label={rewardLabel(t, form)} help={<MinRewardHelp form={form} minPerDay={means.minRewardPerDay} minReward={minReward} />}
        value={reward} minimum={minReward} maximum={maxReward} step={kind === 'streak' ? 5 : 1} onChange={(next) => change({ reward: next })}
      />
      {isVote && (
        <>
          <SteppedNumberField
            editable label={t('Điểm khi chọn bên thua', 'Points for picking the loser')} value={form.rewardLose}
            minimum={-reward} maximum={reward} onChange={(rewardLose) => change({ rewardLose })}
          />
          <SteppedNumberField
            editable label={t('Điểm khi hòa', 'Points on a tie')} value={form.rewardDraw}
            minimum={-reward} maximum={reward} onChange={(rewardDraw) => change({ rewardDraw })}
          />
          <p className="body-small muted">
            {t(
              `Thua / hòa có thể âm (tester bị trừ, hệ thống thu — bạn không được hưởng), trong khoảng −${reward} đến +${reward}. Khóa trước: điểm thắng × số người.`,
              `Lose / draw points can be negative (deducted from the tester and kept by the system — not by you), between −${reward} and +${reward}. Locked up front: win points × people.`,
            )}
          </p>
        </>
      )}
      {isProof && (
        <SteppedNumberField
          label={t('Số ảnh tối thiểu', 'Minimum screenshots')} value={form.minScreens} minimum={1} maximum={10}
          onChange={(minScreens) => change({ minScreens })}
        />
      )}
      {!isVote && (
        <SteppedNumberField
          label={t('Số từ tối thiểu trong ghi chú', 'Minimum words in the note')} value={form.minWords} minimum={0} maximum={200} step={5}
          onChange={(minWords) => change({ minWords })}
        />
      )}
    </Card>
  )
}

interface MinRewardHelpProps {
  form: MissionForm
  minPerDay: number
  /**
   * The final minimum for the whole mission, already computed by boundsOf, not the value per day.
   */
  minReward: number
}

/**
 * For a streak the help spells out the multiplication, but it prints the given product and does
 * not calculate it. With 12 points a day and 7 days it reads 12 × 7 = 84 only if boundsOf arrives
 * at 84, so a different rule there needs a different sentence here.
 */
function MinRewardHelp({ form: { kind, streakDays }, minPerDay, minReward }: MinRewardHelpProps) {
  const t = useText()
  const dialogs = useDialogs()
  const title = t('Thưởng tối thiểu', 'Minimum reward')
  const showMinRewardHelp = () => void dialogs.alert({
    icon: <MdInfoOutline />, title, body: <p className={styles.help}>{minRewardExplanation(t, minPerDay)}</p>,
  })
  return (
    <>
      {kind === 'streak'
        ? t(
          `Tối thiểu ${minPerDay} điểm/ngày × ${streakDays} ngày = ${minReward} điểm`,
          `Minimum ${minPerDay} points/day × ${streakDays} days = ${minReward} points`,
        )
        : t(`Tối thiểu ${minReward} điểm`, `Minimum ${minReward} points`)}
      {' '}<InlineInfoButton label={title} onClick={showMinRewardHelp} />
    </>
  )
}

/**
 * Describes the calculation in words only; the result arrives ready in minPerDay. By the rule in
 * the text, three running missions that pay 20, 15 and 11 a day add up to 46, divided by 5 is 9.2,
 * rounded up to 10, unless the lowest minimum is higher. A streak that pays 70 for 7 days counts
 * as 10 a day. If the rule changes, both languages have to follow.
 */
const minRewardExplanation = (t: Translate, minPerDay: number): string => t(
  `Mức tối thiểu mỗi ngày hiện là ${minPerDay} điểm.\n\n` +
    `Cách tính: cộng thưởng mỗi ngày của 5 nhiệm vụ đặc biệt (trả điểm) đang chạy có thưởng cao nhất rồi chia 5 — ít hơn 5 nhiệm vụ vẫn chia 5, làm tròn lên, không dưới ${lowestMinReward} điểm. Test liên tục tính thưởng mỗi ngày = thưởng trọn chuỗi ÷ số ngày.\n\n` +
    'Test liên tục: thưởng ≥ mức × số ngày. Test kỹ, Đánh giá, Test A/B (điểm thắng): thưởng ≥ mức.\n\n' +
    'Mức đổi theo các nhiệm vụ đang chạy; nhiệm vụ bạn đã tạo không bị ảnh hưởng.',
  `The minimum per day is currently ${minPerDay} points.\n\n` +
    `How it is worked out: add up the per-day reward of the 5 highest-paying special missions (points) running right now, then divide by 5 — still divided by 5 when fewer than 5 are running, rounded up, never below ${lowestMinReward} points. A continuous test counts as its full reward ÷ its days.\n\n` +
    'Continuous test: reward ≥ minimum × days. Deep test, Review, A/B test (win points): reward ≥ minimum.\n\n' +
    'The minimum follows the running missions; missions you already created are not affected.',
)

/**
 * The wording tells when the reward is due: for a vote only to those who pick the winner, for a
 * streak only on completion.
 */
function rewardLabel(t: Translate, { kind }: MissionForm): string {
  if (kind === 'ab') return t('Điểm khi chọn trúng bên thắng', 'Points for picking the winner')
  return kind === 'streak'
    ? t('Thưởng người tham gia khi hoàn thành', 'Reward for participants on completion')
    : t('Thưởng người tham gia', 'Reward for participants')
}

function openNowText(t: Translate, form: MissionForm, means: MissionMeans): string {
  const { settings, dayOffset } = means
  // Uses the locked reward from missionCharge and the same fee function as the cost card, so the
  // switch and the card name the same fee. With a fixed part of 50, a locked reward of 200 and a
  // daily fee of 90, the formula in the text comes to 340. It is computed while the switch is off
  // too, so the owner sees the price before turning it on.
  const fee = openNowFee(settings, missionCharge(form, means).locked, form.days, dayOffset)
  return t(
    `Trả thêm ${fee} điểm (${settings.instantFee} + thưởng bị khóa + phí ngày) để bỏ khoảng chờ ngẫu nhiên tối đa ${settings.publishHours} giờ.`,
    `Pay ${fee} extra points (${settings.instantFee} + locked reward + daily fee) to skip the random wait of up to ${settings.publishHours}h.`,
  )
}

/**
 * The result is spread straight into the text field, so its keys must match the props label and
 * hint.
 */
function descriptionTexts(t: Translate, { kind }: MissionForm): { label: string; hint: string } {
  // In a streak the testers have to follow these notes day by day, so the label speaks of
  // requirements; for the other kinds it calls the description optional.
  if (kind === 'streak') {
    return {
      label: t('Ghi chú / yêu cầu của chủ app', 'Owner notes / requirements'),
      hint: t(
        'Tester phải làm đủ các ghi chú này, ví dụ: ngày 1 đăng ký, ngày 2 thử thanh toán…',
        'Testers must follow these notes, e.g. day 1 sign up, day 2 try checkout…',
      ),
    }
  }
  return {
    label: t('Mô tả (tùy chọn)', 'Description (optional)'),
    hint: kind === 'ab'
      ? t(
        'Ví dụ: màn hình chào nào dễ hiểu hơn? Nên nhìn vào đâu để chọn…',
        'E.g. which welcome screen is clearer? What should voters look at…',
      )
      : t('Bạn muốn tester làm gì, chú ý màn nào?', 'What should testers do, which screens matter?'),
  }
}

function explanationOf(t: Translate, { kind }: MissionForm): ReactNode {
  // There is no default case. A kind without its own text would give undefined, which React
  // renders as an empty paragraph, so a new kind needs a case here.
  switch (kind) {
    case 'daily': return t(
      'Tester nộp 1 bài test kỹ app của bạn (ảnh + ghi chú), làm theo yêu cầu của bạn. Bạn xác nhận là tester nhận thưởng; bị từ chối thì tester sửa rồi nộp lại được trong hạn.',
      'Testers submit one thorough test of your app (screenshots + notes), following your requests. Once you confirm, they get the reward; if rejected, they can fix it and resubmit before the deadline.',
    )
    case 'rating': return t(
      'Tester dùng app rồi chấm 1–5 sao theo cảm nhận và viết nhận xét, góp ý ngay trong Quorvel (có thể gửi kèm ảnh cho bạn). Bạn xác nhận theo nội dung góp ý, không từ chối vì số sao thấp. Mỗi bài được xác nhận: tester nhận thưởng và +1 ⭐ nội bộ trên bảng xếp hạng.',
      'Testers use your app, then give it 1–5 stars as they honestly feel and write a review with feedback right here in the app (images optional). You confirm based on the feedback, never reject because of a low score. Each confirmed review: the tester gets the reward and +1 in-app ⭐ on the leaderboard.',
    )
    case 'streak': return t(
      'Tester test app của bạn liên tục mỗi ngày trong n ngày, mỗi ngày nộp ảnh + ghi chú làm theo ghi chú của bạn. Bỏ 1 ngày là đứt chuỗi. Ngày cuối bạn đánh giá hoàn thành thì tester nhận trọn thưởng.',
      'Testers test your app every day for n days in a row, submitting screenshots + notes that follow your instructions. Missing a day breaks the streak. On the last day you confirm completion and the tester gets the full reward.',
    )
    // The signs follow the fields for losing and for a tie: a negative number there takes points
    // from the tester, and they go to the system instead of the owner, which the owner should know
    // before setting them.
    case 'ab': return t(
      'Bạn đăng ảnh phương án A và phương án B, tester bình chọn 1 trong 2 (kèm ghi chú / ảnh nếu muốn). Bên nhiều phiếu thắng: ai chọn trúng bên thắng nhận điểm thắng, chọn bên thua hoặc khi hòa nhận điểm thua / hòa do bạn đặt — đặt số âm thì tester bị trừ (hệ thống thu, bạn không được hưởng). Số người là số lẻ để khó hòa.',
      'You post an image for option A and one for option B; testers vote for one (with an optional note / screenshots). The option with more votes wins: voters who picked the winner get the win points, voters of the losing side (or everyone on a tie) get the lose / draw points you set — negative values deduct points from the tester (the system keeps them, you don’t). The number of people is odd to make ties rare.',
    )
  }
}
