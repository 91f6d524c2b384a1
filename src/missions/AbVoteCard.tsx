/*
 * Shows the two pictures of a vote side by side with the result, the vote counts and the user's
 * own choice, as far as the mission has them. A tap on a picture opens the viewer, in which both
 * can be seen. The trophy marks the winner alone, while the frame style marks the winner as well
 * as the user's choice, so both options can carry it.
 */
import { clsx } from 'clsx'
import { MdEmojiEvents, MdHideImage } from 'react-icons/md'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { NetworkPhoto } from '../ui/controls/NetworkPhoto.tsx'
import { showImageViewer } from '../ui/controls/PhotoGallery.tsx'
import { useText } from '../ui/strings.ts'
import styles from './AbVoteCard.module.css'
import type { Mission } from './mission.ts'
import { isMissionEnded } from './missionRules.ts'

/** The two pictures of a vote, and how it went. */
export function AbVoteCard({ mission }: { mission: Mission }) {
  const t = useText()
  const dialogs = useDialogs()
  // abWinner is compared with the lower-case keys below, or is "draw", which matches neither
  // option and so brings no trophy. An undefined value means there is no result to show yet.
  const { abImageA, abImageB, abWinner, abVotesA, abVotesB, myChoice } = mission
  // The keys have to equal the values of abWinner and myChoice, since the marks rest on that
  // comparison.
  const options = [
    { key: 'a', address: abImageA, label: t('Phương án A', 'Option A') },
    { key: 'b', address: abImageB, label: t('Phương án B', 'Option B') },
  ]
  // Leaves out options without a picture, so positions here can differ from those in options: when
  // A has none, B is at 0. That is why the tap looks its index up by address.
  const images = options.flatMap(({ address, label }) => (address === undefined ? [] : [{ address, caption: label }]))
  // Used only when an option has won, turning "a" into "A"; a draw has its own wording.
  const winner = abWinner?.toUpperCase()
  return (
    <Card className={styles.card}>
      <div className={styles.options}>
        {options.map(({ key, address, label }) => (
          <div key={key}>
            <p className={styles.label}>
              {abWinner === key && <MdEmojiEvents />}
              <span className="ellipsis">{label}</span>
            </p>
            <button
              type="button" disabled={address === undefined} aria-label={label}
              className={clsx('pressable', styles.picture, (abWinner === key || myChoice === key) && styles.marked)}
              onClick={() => showImageViewer(dialogs, images, images.findIndex((image) => image.address === address))}
            >
              {address === undefined ? <MdHideImage /> : <NetworkPhoto address={address} width={Infinity} height={Infinity} fit="contain" />}
            </button>
          </div>
        ))}
      </div>
      {abWinner !== undefined && (
        <p>
          {t('Kết quả bình chọn', 'Vote result')}:{' '}
          <b className="accent">{abWinner === 'draw' ? t('Hòa', 'Tie') : t(`Phương án ${winner} thắng`, `Option ${winner} wins`)}</b>
        </p>
      )}
      {abVotesA === undefined || abVotesB === undefined
        // One that ended before its time has none.
        ? !isMissionEnded(mission) && (
          <p className="body-small muted">
            {t('Số phiếu được giữ kín tới khi nhiệm vụ kết thúc.', 'Vote counts stay hidden until the mission ends.')}
          </p>
        )
        : <p>{t(`Số phiếu: A ${abVotesA} – ${abVotesB} B`, `Votes: A ${abVotesA} – ${abVotesB} B`)}</p>}
      {myChoice !== undefined && (
        <p className={styles.mine}>{t(`Bạn chọn: ${myChoice.toUpperCase()}`, `Your vote: ${myChoice.toUpperCase()}`)}</p>
      )}
    </Card>
  )
}
