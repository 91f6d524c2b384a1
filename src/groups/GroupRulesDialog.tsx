/*
 * Explains in a dialog how a kind of group works. The function that opens it passes the user's
 * group overview to a list component, which looks up the kind's rule builder and prints its
 * sentences as bullets. Builders are put together from shared blocks, so a sentence common to
 * several kinds is written once. Some numbers come from the overview, others stand in the
 * sentences themselves, and those have to be edited by hand, in both languages, when a rule
 * changes.
 */
import { MdInfoOutline } from 'react-icons/md'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import { GoldGlyphText, goldGlyph } from '../ui/controls/GlyphText.tsx'
import { useText, type Translate } from '../ui/strings.ts'
import type { GroupOverview } from './group.ts'
import styles from './GroupRulesDialog.module.css'
import { selfRunCreationFee } from './groupRules.ts'
import { gemsAndPointsText } from './groupTexts.ts'

/**
 * These names are the keys of rulesOf below, whose Record type makes a new kind fail to compile
 * until it has its rules. RulesTitle has no such guard: a kind that it doesn't know gets the
 * general title.
 */
export type GroupKind = 'std' | 'mam_non' | 'custom'

/** How groups of a kind work, with the server's own numbers. */
export const showGroupRulesDialog = (dialogs: Dialogs, overview: GroupOverview, kind: GroupKind = 'std'): Promise<void> =>
  dialogs.alert({ icon: <MdInfoOutline />, title: <RulesTitle kind={kind} />, body: <Rules overview={overview} kind={kind} /> })

/**
 * Title and body are components because showGroupRulesDialog is a plain function and can't call
 * the useText hook itself.
 */
function RulesTitle({ kind }: { kind: GroupKind }) {
  const t = useText()
  if (kind === 'mam_non') return t('Nhóm Mầm non', 'Starter group')
  return kind === 'custom' ? t('Nhóm tự lập', 'Self-run group') : t('Nhóm hoạt động ra sao?', 'How do groups work?')
}

/**
 * The sentence itself serves as the React key, so two rules of one kind must not have the same
 * text. Sentences can contain goldGlyph, which is why they go through GoldGlyphText and not
 * straight into the list item.
 */
function Rules({ overview, kind }: { overview: GroupOverview; kind: GroupKind }) {
  const t = useText()
  return (
    <ul className={styles.rules}>
      {rulesOf[kind](overview, t).map((rule) => <li key={rule}><GoldGlyphText text={`• ${rule}`} /></li>)}
    </ul>
  )
}

/**
 * Builders aren't components, so they get t as an argument instead of calling the hook.
 */
type RuleTexts = (overview: GroupOverview, t: Translate) => string[]

/**
 * The order in each array is the order on the screen.
 */
const rulesOf: Record<GroupKind, RuleTexts> = {
  // The deposit and the gift come first, as they set this kind apart; the queue and the common
  // rules follow. That makes 1 + 2 + 5 = 8 bullets.
  std: (overview, t) => [
    t(
      `Vào hàng đợi cọc 1 ${goldGlyph}, hoàn khi nhóm xong. Nhóm bắt đầu test, mỗi người được tặng 1 thỏi (tối đa 2).`,
      `Entering the queue takes a deposit of 1 ${goldGlyph}, refunded when the group finishes. When the group starts testing, everyone gets 1 bar as a gift (up to 2).`,
    ),
    ...queueRules(overview, t), ...commonRules(overview, t),
  ],
  // Has the same middle part as std, between an opening rule about the missing deposit and a
  // closing one about the reward: 1 + 2 + 5 + 1 = 9 bullets.
  mam_non: (overview, t) => [
    t(
      `Không cọc ${goldGlyph}, ai cũng vào được. Bắt đầu không tặng thỏi, bị phạt không trừ thỏi (chỉ trừ % điểm).`,
      `No ${goldGlyph} deposit — anyone can join. No bar at start, penalties only cut % points (no bars).`,
    ),
    ...queueRules(overview, t), ...commonRules(overview, t),
    t(
      `Nhóm xong: ai không phá nhóm (không bị phạt cài thiếu, không thiếu báo cáo nhóm ngày nào, không rời / bị kick) được +1 ${goldGlyph} (tối đa 2).`,
      `When done: everyone who did not break the group (no install penalty, no missed group day, did not leave / get kicked) gets +1 ${goldGlyph} (max 2).`,
    ),
  ],
  // Leaves out the queue rules, since a self-run group is started by its leader and not by a full
  // queue or a vote among those waiting.
  custom: (overview, t) => [...selfRunRules(overview, t), ...commonRules(overview, t)],
}

/**
 * Used by both queued kinds. groupSize is the number that starts a group by itself, earlyMin the
 * smaller queue from which those waiting may vote to start.
 */
const queueRules: RuleTexts = ({ groupSize, groupDays, earlyMin }, t) => [
  t(
    `Đủ ${groupSize} người trong hàng đợi → nhóm bắt đầu cùng lúc, test cho nhau cố định ${groupDays} ngày.`,
    `Once ${groupSize} people are in the queue → the group starts together and tests each other for a fixed ${groupDays} days.`,
  ),
  t(
    `Hàng đợi từ ${earlyMin} người trở lên: những người đang đợi có thể biểu quyết "Test luôn". Đủ đồng thuận thì nhóm bắt đầu sớm với đúng những người đang đợi.`,
    `From ${earlyMin} people in the queue: those waiting can vote to "Start now". With enough agreement the group starts early with exactly those waiting.`,
  ),
]

/**
 * Covers the fee, sample totals, minimums and password, starting early, cancelling, and what the
 * leader may do with members. The texts describe these rules; nothing is charged or enforced here.
 */
function selfRunRules(overview: GroupOverview, t: Translate): string[] {
  // customSeatStep is printed as a factor: with 10 the text says 10·k, so the third member costs
  // 30 points. customGems also decides about the last sentence of the cancelling rule: at 0 the
  // remark that gems aren't refunded is dropped, as there are none to lose.
  const { customGems, customPoints, customSeatStep, customMax, customCancelDays } = overview
  // Fees for the smallest group, a middle one and the largest, in the same order as the names on
  // the left. They come from selfRunCreationFee, so the sample totals follow the overview's
  // numbers and needn't be kept up to date by hand.
  const [two, fifteen, most] = [2, 15, customMax].map((size) => selfRunCreationFee(overview, size))
  // The part of the fee that doesn't depend on the seats, as one text of gems and points. The seat
  // fee is added in the sentence below.
  const price = gemsAndPointsText(customGems, customPoints, t)
  return [
    t(
      `Phí tạo: ${price} + phí chỗ: người thứ k tốn ${customSeatStep}·k điểm (nhóm 2–${customMax} người), trả trước theo số chỗ đặt.`,
      `Fee: ${price} + seat fee: member k costs ${customSeatStep}·k points (2–${customMax} members), paid up front.`,
    ),
    t(
      `Ví dụ tổng điểm: 2 người ${two} · 15 người ${fifteen} · ${customMax} người ${most}.`,
      `Total points e.g.: 2 members ${two} · 15 members ${fifteen} · ${customMax} members ${most}.`,
    ),
    t(
      `Không cọc ${goldGlyph}, không tặng thỏi. Trưởng nhóm đặt mức tối thiểu (điểm, ⭐, ❤️, thỏi) và mật mã.`,
      `No ${goldGlyph} deposit or bonus. The leader sets minimums (points, ⭐, ❤️, bars) and a password.`,
    ),
    t(
      'Trưởng nhóm bấm "Bắt đầu luôn" khi có từ 2 người — chỗ còn trống được hoàn phí chỗ.',
      'The leader can press "Start now" with 2+ members — empty seats are refunded.',
    ),
    t(
      `Chưa bắt đầu mà hủy: mỗi ngày mất 1/${customCancelDays} phí điểm; qua ngày thứ ${customCancelDays} máy tự hủy, không hoàn.${customGems > 0 ? ' Ngọc không hoàn.' : ''}`,
      `Cancel before start: lose 1/${customCancelDays} of the points each day; after day ${customCancelDays} it auto-cancels with no refund.${customGems > 0 ? ' Gems are never refunded.' : ''}`,
    ),
    t(
      'Trưởng nhóm kick được (phải ghi lý do), cả lúc đang test: người bị kick hôm đó không bị tính quota nhóm, từ hôm sau về quota Pool. Trưởng nhóm rời / bị khóa → người vào sớm nhất làm trưởng nhóm.',
      'The leader can kick (with a reason), even while testing: the kicked member has no group quota that day and returns to Pool quota the next day. If the leader leaves or is banned, the earliest member takes over.',
    ),
  ]
}

/**
 * Closes the list of std and custom and stands before the final reward rule of mam_non, so an edit
 * here shows up in the dialogs of all three kinds. The hours and days come from the overview; the
 * quota formula, the extra 2 bars and the 1–5 stars are fixed wording.
 */
const commonRules: RuleTexts = ({ installHours, voteHours, groupDays }, t) => [
  t(
    'App "Đang dừng" do bạn tự dừng (hoặc dừng vì không hoạt động) vẫn vào nhóm được; app bị dừng vì phạt thì không. Khi nhóm còn đang tạo, bạn thấy các thành viên + app của họ và đổi được app.',
    'Apps you paused yourself (or paused for inactivity) can join; apps paused as a penalty cannot. While the group is forming you see members and their apps and can change your app.',
  ),
  t(
    `Ngay khi nhóm tạo, bạn có ${installHours} giờ để cài app của mọi thành viên (bấm "Đã cài"). Chưa cài đủ → trừ % điểm như thiếu quota.`,
    `As soon as the group is created you have ${installHours} hours to install every member’s app (tap "Installed"). Not all installed → % point penalty like a missed quota.`,
  ),
  t(
    'Mỗi ngày nộp báo cáo cho tất cả app trong nhóm. Quota = số app nhóm + quota Pool nếu bạn còn app đang nhận tester (app "Đang dừng" không tính Pool). Thiếu → trừ % điểm, chuỗi ngày về 0.',
    'Every day submit a report for every group app. Quota = number of group apps + Pool quota if you still have apps receiving testers (paused apps add no Pool quota). Missed → % point penalty and the streak resets to 0.',
  ),
  t(
    `Bất kỳ ai mở biểu quyết tan rã; quá bán cả nhóm đồng ý trong ${voteHours} giờ → tan rã, app về Pool. Ai bị phạt trong nhóm tan rã sớm mất thỏi cọc, bị trừ thêm 2 thỏi và lần sau vào nhóm phải cọc 2 thỏi.`,
    `Anyone can open a dissolve vote; if a majority of the whole group agrees within ${voteHours} hours → dissolved, apps return to the Pool. Anyone penalized in an early-dissolved group loses their deposit, has 2 more gold bars taken and must deposit 2 bars to join a group next time.`,
  ),
  t(
    `Hết ${groupDays} ngày: app của mọi người hoàn thành closed test; mọi người đánh giá app nhau 1–5 sao.`,
    `After ${groupDays} days: everyone’s app completes the closed test; members rate each other’s apps 1–5 stars.`,
  ),
]
