const medals = ['🥇', '🥈', '🥉']

/** A medal for the first three, the number for all others. */
export const RankMedal = ({ rank, size }: { rank: number; size: number }) => (
  <span style={{ fontSize: size, lineHeight: 1.2 }}>{medals[rank - 1] ?? `#${rank}`}</span>
)
