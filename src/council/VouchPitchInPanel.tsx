/*
 * Offers the ways to help with a request: points, or a gold bar. What appears depends on the
 * viewer: the owner gets a note and a share button, others get the buttons that nothing blocks, or
 * the reason why they cannot help. Either gift first asks in a dialog, then goes through
 * runVouchAction from the parent, which keeps track of busy and refreshes the page.
 */
import { MdShare, MdVolunteerActivism } from 'react-icons/md'
import goldBar from '../assets/images/gold_bar.png'
import { formatCompactCount } from '../core/formats.ts'
import { Button } from '../ui/controls/Button.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { plural } from '../ui/strings/english.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { ChipInDialog } from './ChipInDialog.tsx'
import { needAfterGold, type VouchCase, type VouchDetail, type VouchViewer } from './vouch.ts'
import { VouchSectionHeader } from './VouchParts.tsx'
import styles from './VouchPitchInPanel.module.css'
import { chipIn, giveGoldBar } from './vouchSources.ts'

interface VouchPitchInPanelProps {
  detail: VouchDetail
  busy: boolean
  /**
   * Takes a function rather than a promise, so that the parent decides when the call begins.
   */
  runVouchAction: (action: () => Promise<VouchCase>) => Promise<unknown>
  onShare: () => void
}

/** Points and gold bars for somebody else's strike. */
export function VouchPitchInPanel({ detail, busy, runVouchAction, onShare }: VouchPitchInPanelProps) {
  const t = useText()
  const dialogs = useDialogs()
  const isMounted = useIsMounted()
  const { case: request, me, rules } = detail
  const { need, displayName, isMine } = request
  // Worked out once, so that the button and the confirmation promise the same result.
  const goldNeed = needAfterGold(need, rules)

  // The dialog gets the need, the smallest move and the user's balance, and answers with the
  // chosen number of points. Closing it without a choice gives undefined, and nothing is sent.
  async function chipInPoints() {
    const points = await dialogs.open<number>(
      (close) => <ChipInDialog need={need} minMove={rules.minMove} balance={me.points} onClose={close} />, { palette: 'vouching', bare: true },
    )
    // The page may be gone by the time the dialog closes, and then nothing is sent in its name.
    if (points !== undefined && isMounted()) await runVouchAction(() => chipIn(request, points))
  }
  // A gold bar has a fixed effect, so a plain yes or no is enough here. The question states the
  // number of bars owned and the need before and after.
  async function confirmGiveGoldBar() {
    const isSure = await dialogs.confirm({
      palette: 'vouching',
      title: t('Góp 1 thỏi vàng?', 'Give 1 gold bar?'),
      body: t(
        `Bạn có ${me.goldBars} thỏi. Số còn thiếu giảm từ ${need} còn ${goldNeed} điểm.`,
        `You have ${me.goldBars} ${plural(me.goldBars, 'bar', 'bars')}. Points still needed drop from ${need} to ${goldNeed}.`,
      ),
    })
    // Sends the request as it was when the panel was drawn, and checks again that the page is
    // still there.
    if (isSure && isMounted()) await runVouchAction(() => giveGoldBar(request))
  }

  // Two blocks work at different levels: contributeBlock removes both buttons and shows its text
  // if it has one, whereas goldBlock removes the gold button alone. While an action runs, both
  // buttons stay visible but disabled.
  return (
    <section>
      <VouchSectionHeader icon={<MdVolunteerActivism />} title={t('Góp sức', 'Pitch in')} />
      {!isMine && <p className={styles.balance}>{balanceText(t, me)}</p>}
      {isMine
        ? (
          <>
            <p className={styles.own}>
              {t(
                'Đây là vụ của bạn — nhờ người khác góp giúp nha (nút Chia sẻ ở trên).',
                'This is your own request — ask others to chip in (Share button above).',
              )}
            </p>
            <Button kind="outlined" icon={<MdShare />} onClick={onShare}>{t('Chia sẻ', 'Share')}</Button>
          </>
        )
        : (
          <>
            <h3 className={styles.title}>
              {t(`Góp điểm giúp ${displayName} chuộc 1 cảnh báo`, `Chip in points to help ${displayName} redeem 1 strike`)}
            </h3>
            {me.contributeBlock === undefined
              ? (
                <>
                  <Button icon={<MdVolunteerActivism />} disabled={busy} className={styles.give} onClick={() => void chipInPoints()}>
                    {t('Góp điểm', 'Chip in points')}
                  </Button>
                  {me.goldBlock === undefined && (
                    <Button
                      kind="outlined" icon={<img src={goldBar} alt="" width={20} />} disabled={busy} className={styles.gold}
                      onClick={() => void confirmGiveGoldBar()}
                    >
                      {t(`Góp 1 thỏi vàng (${need} → ${goldNeed})`, `Give 1 gold bar (${need} → ${goldNeed})`)}
                    </Button>
                  )}
                </>
              )
              : me.contributeBlockText !== undefined && <p className={styles.block}>{me.contributeBlockText}</p>}
          </>
        )}
    </section>
  )
}

/**
 * The part about gold is added from one bar upwards. With 0 bars the line ends after the points,
 * with 1 it says "1 gold bar" and with 3 "3 gold bars".
 */
function balanceText(t: Translate, { points, goldBars }: VouchViewer): string {
  const balance = formatCompactCount(points)
  return t(`Bạn đang có ${balance} điểm`, `You have ${balance} points`) + (goldBars < 1 ? '' : t(
    ` · Bạn có ${goldBars} thỏi vàng`, ` · You have ${goldBars} ${plural(goldBars, 'gold bar', 'gold bars')}`,
  ))
}
