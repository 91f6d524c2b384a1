import { Children, isValidElement, type ReactElement, type ReactNode, useEffect, useState } from 'react'
import styles from './FoldingRows.module.css'

/** For so long after the rows moved, in milliseconds, a second tap is still meant for what was there before. */
const settlingTime = 400

/** When more come or go at once, another list takes their place: nobody decided on so many. */
const mostFolded = 3

interface Shown {
  rows: readonly ReactElement[]
  /** Keys of those that came among others, while they unfold. */
  coming: readonly (string | null)[]
}

const nothing: Shown = { rows: [], coming: [] }

interface FoldingRowsProps {
  /**
   * Each brings its own distance to the next. A row whose decisions change needs another key with them: it then makes room for
   * its successor like one that leaves.
   */
  children: ReactNode
  /** Rows unfold whenever they come, and take no taps until they have: for parts of a form, not for lists. */
  unfolds?: boolean
}

/** Rows that fold away when they leave, and unfold when they come among others. Until all have come to rest, no tap reaches them. */
export function FoldingRows({ children, unfolds = false }: FoldingRowsProps) {
  const rows = Children.toArray(children).filter((row): row is ReactElement => isValidElement(row))
  const staying = new Set(rows.map(({ key }) => key))
  const [before, setBefore] = useState<Shown>({ rows, coming: [] })
  const shown = withLeavingRows(before.rows, rows, staying)
  const leaving = shown.flatMap(({ key }) => (staying.has(key) ? [] : [key]))
  const coming = unfolds ? [] : comingRows(before, rows, leaving.length > 0)
  if (!areSame(shown, before.rows)) setBefore({ rows: shown, coming })

  const isMoving = leaving.length > 0 || coming.length > 0
  const change = `${leaving.join(' ')}|${coming.join(' ')}`
  useEffect(() => {
    if (!isMoving) return
    const timer = setTimeout(() => setBefore(nothing), settlingTime)
    return () => clearTimeout(timer)
  }, [isMoving, change])

  const isOtherList = Math.max(leaving.length, coming.length) > mostFolded
  return (
    <div className={styles.list} data-settling={isMoving ? '' : undefined}>
      {shown.map((row) => {
        const isLeaving = !staying.has(row.key)
        return (
          <div
            key={row.key} className={styles.row} inert={isLeaving}
            data-leaving={isLeaving ? (isOtherList ? 'at-once' : 'folding') : undefined}
            data-unfolding={unfolds || (!isOtherList && coming.includes(row.key)) || undefined}
          >
            {row}
          </div>
        )
      })}
    </div>
  )
}

/** Those that would push others down, or take the place of one that leaves. What a list begins with, or ends with later, is just there. */
function comingRows({ rows: before, coming }: Shown, rows: readonly ReactElement[], isAnyLeaving: boolean) {
  const known = new Set(before.map(({ key }) => key))
  const lastKnown = rows.findLastIndex(({ key }) => known.has(key))
  return rows.flatMap(({ key }, place) => {
    const isNew = before.length > 0 && !known.has(key) && (isAnyLeaving || place < lastKnown)
    return isNew || coming.includes(key) ? [key] : []
  })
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
