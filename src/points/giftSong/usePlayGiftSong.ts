import { refreshSections } from '../../backend/refresh.ts'
import { useScope } from '../../backend/scope.ts'
import { signedInUserProvider } from '../../backend/session.ts'
import { BackendError, isOutcomeUnknown } from '../../core/backendErrors.ts'
import { readJsonInt } from '../../core/json.ts'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { useBusyAction } from '../../ui/useBusyAction.ts'
import { forgetGiftSongStatus, type GiftSongStatus, giftSongStatusProvider, payGiftSong } from './giftSong.ts'
import { startGiftSong } from './playback.ts'

type Paid = Awaited<ReturnType<typeof payGiftSong>>

/** Pays for the song and plays it. `onPaid` comes whether or not it can be heard. */
export function usePlayGiftSong(onPaid: (paid: Paid) => void) {
  const t = useText()
  const scope = useScope()
  const { showToast, showErrorToast } = useToast()
  const { run, isBusy } = useBusyAction(showRefusal)

  /** The price, and the balance that it depends on. */
  function refresh(isBalanceNew = true): void {
    void scope.refresh(giftSongStatusProvider)
    if (isBalanceNew) refreshSections(scope, ['profile'])
  }

  async function showRefusal(error: unknown): Promise<void> {
    if (!(error instanceof BackendError) || isOutcomeUnknown(error)) return showErrorToast(error)
    await forgetGiftSongStatus()
    refresh()
    if (error.message === 'gift_song_off') return
    if (error.message !== 'gift_song_fee_changed') return showErrorToast(error)
    const fee = readJsonInt(error.details)
    showToast(t(
      `Phí nghe lại giờ là ${fee} điểm, bấm lại để nghe nha.`, `The replay fee is now ${fee} points — tap again to listen.`,
    ), { error: true })
  }

  /** The play is paid by now: whoever isn't allowed to hear it starts it with another tap. */
  const start = (): Promise<void> => startGiftSong().catch(() => showToast(
    t('Máy chưa cho phát nhạc.', 'Your device did not let the song play.'),
    { error: true, action: t('Nghe', 'Listen'), onAction: () => void start() },
  ))

  async function playGiftSong(status: GiftSongStatus, fee: number): Promise<void> {
    const user = scope.get(signedInUserProvider)
    if (!user) return
    await run(async () => {
      const paid = await payGiftSong(user.userId, status, fee)
      refresh(paid.charged > 0)
      onPaid(paid)
      await start()
    })
  }
  return { playGiftSong, isBusy: isBusy() }
}
