/*
 * Shows the council's leaderboard: the user's own standing, a podium for the first three and a
 * table for everyone after them. The page of entries comes from one source, which pulling down
 * refreshes, and is cut up by position without being sorted again, so it has to arrive in ranking
 * order. A user who is ranked but not among the listed entries gets an extra row at the foot of
 * the table.
 */
import { clsx } from 'clsx'
import { Fragment, type CSSProperties } from 'react'
import { MdEmojiEvents, MdGavel, MdLeaderboard } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { MemberName } from '../points/MemberName.tsx'
import { RankMedal } from '../points/RankMedal.tsx'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { Divider } from '../ui/controls/Divider.tsx'
import { EmptyStateView } from '../ui/controls/EmptyStateView.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { Content } from '../ui/controls/Page.tsx'
import { Avatar } from '../ui/controls/ProfileAvatar.tsx'
import { PullToRefresh } from '../ui/controls/PullToRefresh.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { GlowPhaseScope } from '../ui/effects/GlowPhaseScope.tsx'
import { useText } from '../ui/strings.ts'
import type { CouncilLeaderboard, CouncilLeaderboardEntry } from './councilCase.ts'
import styles from './CouncilRankingTab.module.css'
import { councilLeaderboardProvider } from './councilSources.ts'

/** Who agrees with the council's verdicts most often. */
export function CouncilRankingTab() {
  const scope = useScope()
  const board = useSource(councilLeaderboardProvider)
  return (
    <PullToRefresh onRefresh={() => scope.refresh(councilLeaderboardProvider)}>
      <AsyncView value={board} loading={<SkeletonList count={8} header leadingSize={40} />}>
        {(page) => <GlowPhaseScope><Ranking page={page} /></GlowPhaseScope>}
      </AsyncView>
    </PullToRefresh>
  )
}

/**
 * Handles short boards without empty furniture. With no entries only the empty state is shown;
 * with two entries and the user among them the podium stands alone; the table appears once there
 * is a fourth entry or a row for the user to add. The remark about the top entries is shown only
 * if the list is shorter than total.
 */
function Ranking({ page: { total, entries, me } }: { page: CouncilLeaderboard }) {
  const t = useText()
  // The podium takes positions 0 to 2 and the table starts at 3, so this number and the slice
  // given to the podium must change together.
  const others = entries.slice(3)
  // True when the user has a rank but is not on the page received, for example at rank 73 when 50
  // entries are listed. Testing isMe on the entries prevents the user from appearing twice.
  const isBelow = me !== undefined && !entries.some(({ isMe }) => isMe)
  return (
    <Content label={t('Xếp hạng', 'Ranking')}>
      <MyRank total={total} me={me} />
      {entries.length === 0
        ? <EmptyStateView scrollable icon={<MdLeaderboard />} title={t('Chưa có ai phán xử vụ nào', 'No one has judged a case yet')} />
        : <CouncilPodium entries={entries.slice(0, 3)} />}
      {entries.length > 0 && (others.length > 0 || isBelow) && (
        <Card flush className={styles.table}>
          <div className={clsx(styles.row, styles.heading)}>
            <b className={styles.rank}>#</b>
            <span className={styles.name}>{t('Người phán xử', 'Judge')}</span>
            <span>{t('Thắng', 'Won')}</span><span>{t('Thua', 'Lost')}</span><span>{t('Hòa', 'Tie')}</span>
          </div>
          {others.map((entry) => <Fragment key={entry.userId}><Divider /><CouncilRankingRow entry={entry} /></Fragment>)}
          {isBelow && <div className={styles.below}><CouncilRankingRow entry={me} /></div>}
        </Card>
      )}
      <p className={styles.footnote}>
        {entries.length < total && t(`Hiện top ${entries.length}/${total}. `, `Showing top ${entries.length}/${total}. `)}
        {t(
          'Tính mọi vụ đã có kết luận. Thắng = phiếu trùng kết luận, Thua = phiếu ngược kết luận, Hòa = vụ hòa / không đủ phiếu. Xếp theo Thắng − 2 × Thua; bằng nhau thì ai Thắng nhiều hơn đứng trên. Top 10 bảng này: phiếu tính 2 (cả Hội đồng Tối cao).',
          'Counts every concluded case. Won = your vote matched the verdict, Lost = it went against the verdict, Tie = the case tied / had too few votes. Sorted by Won − 2 × Lost; if equal, more wins ranks higher. The top 10 here have their votes counted twice (Supreme Council too).',
        )}
      </p>
    </Content>
  )
}

/**
 * A missing me means that the user is not on the board yet, and the card then invites them to vote
 * instead of showing a rank.
 */
function MyRank({ total, me }: Pick<CouncilLeaderboard, 'total' | 'me'>) {
  const t = useText()
  return (
    <Card flush className={styles.mine}>
      {me
        ? (
          <ListTile
            icon={<MdEmojiEvents />} title={<b>{t(`Hạng của bạn: #${me.rank} / ${total}`, `Your rank: #${me.rank} / ${total}`)}</b>}
            subtitle={t(
              `Thắng ${me.wins} · Thua ${me.losses} · Hòa ${me.ties}`, `Won ${me.wins} · Lost ${me.losses} · Tie ${me.ties}`,
            )}
          />
        )
        : (
          <ListTile
            icon={<MdGavel />}
            title={t(
              'Bạn chưa có trong bảng — bỏ phiếu ở vụ đang mở để vào bảng nha',
              'You’re not on the board yet — vote on an open case to get in',
            )}
          />
        )}
    </Card>
  )
}

/**
 * Listed in drawing order, second, first, third, so that the winner stands in the middle. index
 * points into the entries, and the height is that of the block under each portrait.
 */
const places = [
  { index: 1, height: 56, color: '#9ea7b0' }, { index: 0, height: 84, color: '#d4a017' }, { index: 2, height: 36, color: '#cd7f32' },
]

const CouncilPodium = ({ entries }: { entries: readonly CouncilLeaderboardEntry[] }) => (
  <div className={styles.podium}>
    {places.map(({ index, ...place }) => {
      // Undefined when fewer than three people are ranked. The && then yields nothing to draw, so
      // with two entries the third step is simply absent.
      const entry = entries[index]
      return entry && <CouncilPodiumPlace key={entry.userId} entry={entry} rank={index + 1} {...place} />
    })}
  </div>
)

interface CouncilPodiumPlaceProps {
  entry: CouncilLeaderboardEntry
  /**
   * Comes from the position on the podium, index + 1, and not from the entry's own rank, which is
   * what the table rows use.
   */
  rank: number
  height: number
  color: string
}

/**
 * The colour is passed on as a CSS variable so that the stylesheet can use it anywhere within the
 * place.
 */
function CouncilPodiumPlace({ entry, rank, height, color }: CouncilPodiumPlaceProps) {
  const t = useText()
  const { userId, displayName, avatarUrl, wins, losses, ties, isMe } = entry
  // The winner's portrait is larger, and the fallback letter grows with it at 0.8 of the radius:
  // 27.2 for 34 and 22.4 for 28.
  const radius = rank === 1 ? 34 : 28
  return (
    <div className={styles.place} style={{ '--medal': color } as CSSProperties}>
      <span className={styles.portrait}>
        <Avatar address={avatarUrl} name={displayName} radius={radius} letterSize={0.8 * radius} />
        <span className={styles.medal}><RankMedal rank={rank} size={24} /></span>
      </span>
      <MemberName id={userId} name={displayName} isMe={isMe} lines={2} className={isMe ? styles.me : styles.other} />
      <b className={`accent ${styles.wins}`}>{t(`${wins} thắng`, `${wins} won`)}</b>
      <span className="body-small muted two-lines">{t(`${losses} thua · ${ties} hòa`, `${losses} lost · ${ties} tie`)}</span>
      <span className={styles.block} style={{ height }}>{rank}</span>
    </div>
  )
}

/**
 * Serves both the table and the extra row for a user further down, so the number has to be the
 * entry's own rank; counting rows would be wrong for the latter. The cells follow the order of the
 * heading: rank, person, won, lost, tie.
 */
const CouncilRankingRow = ({ entry: { rank, userId, displayName, avatarUrl, wins, losses, ties, isMe } }: { entry: CouncilLeaderboardEntry }) => (
  <div className={clsx(styles.row, isMe && styles.mineRow)}>
    <span className={styles.rank}><RankMedal rank={rank} size={24} /></span>
    <Avatar address={avatarUrl} name={displayName} radius={16} />
    <span className={styles.name}><MemberName id={userId} name={displayName} isMe={isMe} lines={2} className={isMe ? styles.me : undefined} /></span>
    <b className="accent">{wins}</b><span className="danger">{losses}</span><span className="muted">{ties}</span>
  </div>
)
