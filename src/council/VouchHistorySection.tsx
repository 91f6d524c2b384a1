/*
 * Lists the moves made on a request, each with the person, what they did, when, and how the need
 * changed. VouchHistorySection lays out the rows and hands each move to VouchMoveRow. The row gets
 * its words from actionText and its colour from changeTint, and all three ask hammerOf whether the
 * move was a hammer blow.
 */
import { type CSSProperties, Fragment } from 'react'
import { MdFavorite, MdHistory } from 'react-icons/md'
import goldBar from '../assets/images/gold_bar.png'
import { formatTimeDayMonth } from '../core/formats.ts'
import { Divider } from '../ui/controls/Divider.tsx'
import { Avatar } from '../ui/controls/ProfileAvatar.tsx'
import type { Colour } from '../ui/effects/light.ts'
import { type Translate, useText } from '../ui/strings.ts'
import { hammers } from './JudgeHammer.tsx'
import type { VouchMove } from './vouch.ts'
import styles from './VouchHistorySection.module.css'
import { TintedPill, VouchSectionHeader } from './VouchParts.tsx'

/** What others did on a request, the latest first. */
export function VouchHistorySection({ moves }: { moves: readonly VouchMove[] }) {
  // Keys count from the end, because moves carry no id here and new ones arrive at the front.
  // Three moves get the keys 3, 2 and 1; a fourth gets 4 and the older rows keep theirs, whereas
  // plain indexes would shift each row by one.
  const t = useText()
  return (
    <section className={styles.section}>
      <VouchSectionHeader
        icon={<MdHistory />} title={t('Lịch sử', 'History')}
        trailing={moves.length > 0 && <TintedPill {...grey}>{moves.length}</TintedPill>}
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
  // Undefined for points and gold, which decides the badge, the extra verb and the image. The data
  // attributes below turn to undefined instead of false, since React would write data-up="false"
  // and a selector on the attribute's presence would still match.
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
      <TintedPill {...changeTint(move)}>{needBefore} → {needAfter}</TintedPill>
    </div>
  )
}

/**
 * 'judge_up' maps to the red hammer and 'judge_down' to the blue one; other kinds have no hammer.
 */
const hammerOf = (kind: string) => (kind === 'judge_up' ? hammers.red : kind === 'judge_down' ? hammers.blue : undefined)

/**
 * For a hammer this gives the judge's rank alone, and the row adds "raised" or "lowered" after it
 * in the hammer's colour. An unknown kind is shown as its raw name rather than left blank.
 */
function actionText(t: Translate, { kind, points, rank = 0 }: VouchMove): string {
  if (hammerOf(kind)) return t(`(Người Phán Xử số ${rank})`, `(Judge #${rank})`)
  if (kind === 'contribute') return t(`góp ${points} điểm`, `chipped in ${points} points`)
  return kind === 'gold' ? t('góp 1 thỏi vàng', 'gave 1 gold bar') : kind
}

/**
 * Dimmed white, for the count in the title and for refunded moves.
 */
const grey = { colour: '255 255 255', strength: 0.54 } as const

/**
 * The order of the checks sets the priority. A refund greys out a move of whatever kind, then
 * hammer and gold keep their own colours, and the direction of the change matters just for the
 * rest.
 */
function changeTint({ kind, needBefore, needAfter, refundedAt }: VouchMove): { colour: Colour; strength?: number } {
  const hammer = hammerOf(kind)
  if (refundedAt) return grey
  if (hammer) return { colour: hammer.colour }
  if (kind === 'gold') return { colour: '255 210 122' }
  // A need that did not move is pale white. Otherwise a drop, such as 300 → 250, is green and a
  // rise is red.
  if (needAfter === needBefore) return { colour: '255 255 255', strength: 0.7 }
  return { colour: needAfter < needBefore ? '91 214 138' : '255 90 90' }
}
