import { Children, isValidElement, type ReactElement, type ReactNode, useEffect, useState } from 'react'
import styles from './FoldingRows.module.css'

/** For so long after the rows moved, in milliseconds, a second tap is still meant for what was there before. */
const settlingTime = 400

/** When more go at once, another list takes their place: nobody decided on so many. */
const mostFolded = 3

interface FoldingRowsProps {
  /** Each brings its own distance to the next. */
  children: ReactNode
  /** Rows unfold when they come, and take no taps until they have: for parts of a form, not for lists. */
  unfolds?: boolean
}

/** Rows that fold away when they leave. Until those below have come to rest, no tap reaches them. */
export function FoldingRows({ children, unfolds = false }: FoldingRowsProps) {
  const rows = Children.toArray(children).filter((row): row is ReactElement => isValidElement(row))
  const staying = new Set(rows.map(({ key }) => key))
  const [before, setBefore] = useState(rows)
  const shown = withLeavingRows(before, rows, staying)
  if (!areSame(shown, before)) setBefore(shown)

  const leaving = shown.flatMap(({ key }) => (staying.has(key) ? [] : [key]))
  const change = leaving.join(' ')
  useEffect(() => {
    if (change === '') return
    const timer = setTimeout(() => setBefore([]), settlingTime)
    return () => clearTimeout(timer)
  }, [change])

  const way = leaving.length > mostFolded ? 'at-once' : 'folding'
  return (
    <div className={styles.list} data-settling={leaving.length > 0 ? '' : undefined}>
      {shown.map((row) => (
        <div
          key={row.key} className={styles.row} data-leaving={staying.has(row.key) ? undefined : way}
          data-unfolding={unfolds || undefined}
        >
          {row}
        </div>
      ))}
    </div>
  )
}

/** Those that left keep their place below the row that stood above them. */
function withLeavingRows(before: readonly ReactElement[], rows: readonly ReactElement[], staying: ReadonlySet<string | null>) {
  const shown = [...rows]
  for (const [place, row] of before.entries()) {
    if (staying.has(row.key)) continue
    const above = before[place - 1]?.key
    shown.splice(above === undefined ? 0 : shown.findIndex(({ key }) => key === above) + 1, 0, row)
  }
  return shown
}

const areSame = (some: readonly ReactElement[], others: readonly ReactElement[]): boolean =>
  some.length === others.length
  && some.every((row, place) => row.key === others[place]?.key && row.props === others[place].props)
