import { type CSSProperties, Fragment } from 'react'
import { MdFavorite, MdHistory } from 'react-icons/md'
import goldBar from '../assets/images/gold_bar.png'
import { formatTimeDayMonth } from '../core/formats.ts'
import { Divider } from '../ui/controls/Divider.tsx'
import { Avatar } from '../ui/controls/ProfileAvatar.tsx'
import { type Translate, useText } from '../ui/strings.ts'
import { hammers } from './JudgeHammer.tsx'
import type { VouchMove } from './vouch.ts'
import styles from './VouchHistorySection.module.css'
import { TintedPill, VouchSectionHeader } from './VouchParts.tsx'

/** What others did on a request, the latest first. */
export function VouchHistorySection({ moves }: { moves: readonly VouchMove[] }) {
  const t = useText()
  return (
    <section className={styles.section}>
      <VouchSectionHeader
        icon={<MdHistory />} title={t('Lịch sử', 'History')}
        trailing={moves.length > 0 && <TintedPill colour="rgb(255 255 255 / 54%)">{moves.length}</TintedPill>}
      />
      {moves.length === 0 && <p className={styles.empty}>{t('Chưa ai góp.', 'Nobody has chipped in yet.')}</p>}
      {moves.map((move, index) => (
        // A history only grows at its beginning.
        <Fragment key={moves.length - index}>
          {index > 0 && <Divider />}
          <VouchMoveRow move={move} />
        </Fragment>
      ))}
    </section>
  )
}

function VouchMoveRow({ move }: { move: VouchMove }) {
  const t = useText()
  const { displayName, avatarUrl, kind, needBefore, needAfter, refundedAt, createdAt } = move
  const hammer = hammerOf(kind)
  return (
    <div className={styles.row}>
      <span className={styles.person}>
        <Avatar address={avatarUrl} name={displayName} radius={18} />
        <span className={styles.badge} data-hammer={hammer ? '' : undefined} style={{ '--colour': hammer?.colour } as CSSProperties}>
          {hammer
            ? <img src={hammer.image} alt="" data-up={hammer.up || undefined} className={styles.hammer} />
            : kind === 'gold' ? <img src={goldBar} alt="" className={styles.gold} /> : <MdFavorite />}
        </span>
      </span>
      <div className={styles.texts}>
        <p className="two-lines">
          <b>{displayName}</b> <span className={styles.action}>{actionText(t, move)}</span>
          {hammer && (
            <b className={styles.verb} style={{ color: `rgb(${hammer.colour})` }}> {hammer.up ? t('tăng', 'raised') : t('giảm', 'lowered')}</b>
          )}
        </p>
        <p className={styles.time}>{formatTimeDayMonth(createdAt)}{refundedAt && t(' · đã hoàn', ' · refunded')}</p>
      </div>
      <TintedPill colour={changeColour(move)}>{needBefore} → {needAfter}</TintedPill>
    </div>
  )
}

const hammerOf = (kind: string) => (kind === 'judge_up' ? hammers.red : kind === 'judge_down' ? hammers.blue : undefined)

function actionText(t: Translate, { kind, points, rank = 0 }: VouchMove): string {
  if (hammerOf(kind)) return t(`(Người Phán Xử số ${rank})`, `(Judge #${rank})`)
  if (kind === 'contribute') return t(`góp ${points} điểm`, `chipped in ${points} points`)
  return kind === 'gold' ? t('góp 1 thỏi vàng', 'gave 1 gold bar') : kind
}

function changeColour({ kind, needBefore, needAfter, refundedAt }: VouchMove): string {
  const hammer = hammerOf(kind)
  if (refundedAt) return 'rgb(255 255 255 / 54%)'
  if (hammer) return `rgb(${hammer.colour})`
  if (kind === 'gold') return '#ffd27a'
  return needAfter < needBefore ? '#5bd68a' : needAfter > needBefore ? '#ff5a5a' : 'rgb(255 255 255 / 70%)'
}
