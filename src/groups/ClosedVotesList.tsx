/*
 * Lists a group's finished votes, with who opened each, the outcome, the counts and the closing
 * time.
 */
import { MdGroupOff, MdShield } from 'react-icons/md'
import { formatTimeDayMonth } from '../core/formats.ts'
import { Card } from '../ui/controls/Card.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { useText } from '../ui/strings.ts'
import type { GroupVote } from './groupDetail.ts'
import styles from './GroupDetailScreen.module.css'

/**
 * Keeps the order of the votes it is given. With none, the heading still appears and shows 0.
 */
export function ClosedVotesList({ votes }: { votes: readonly GroupVote[] }) {
  const t = useText()
  return (
    <section className={styles.votes}>
      <h2 className="title-medium">{t(`Biểu quyết đã đóng (${votes.length})`, `Closed votes (${votes.length})`)}</h2>
      <Card flush>
        {votes.map(({ id, result, openedByName = '?', reason, agree, disagree, closedAt }) => {
          const time = closedAt ? formatTimeDayMonth(closedAt) : ''
          return (
            <ListTile
              key={id} icon={result === 'passed' ? <MdGroupOff /> : <MdShield />}
              title={reason === undefined ? openedByName : `${openedByName}: ${reason}`}
              subtitle={t(
                `${result === 'passed' ? 'Đạt' : 'Không đạt'} · ${agree} đồng ý / ${disagree} không · ${time}`,
                `${result === 'passed' ? 'Passed' : 'Failed'} · ${agree} agree / ${disagree} disagree · ${time}`,
              )}
            />
          )
        })}
      </Card>
    </section>
  )
}
