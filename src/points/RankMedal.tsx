const medals = ['🥇', '🥈', '🥉']

/** A medal for the first three, the number for all others. */
export function RankMedal({ rank, size }: { rank: number; size: number }) {
  const medal = medals[rank - 1]
  return medal === undefined
    ? <span style={{ fontSize: `${(0.55 * size) / 16}rem`, fontWeight: 600 }}>#{rank}</span>
    : <span style={{ fontSize: size, lineHeight: 1.2 }}>{medal}</span>
}
