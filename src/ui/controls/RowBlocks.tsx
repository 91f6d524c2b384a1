import type { ReactElement } from 'react'
import styles from './RowBlocks.module.css'

interface RowBlocksProps<Row> {
  rows: readonly Row[]
  /** About how high one is, in pixels. */
  rowHeight: number
  /** Where rows may still come, the answer rests on the row alone: others then stay in their blocks. */
  endsBlock?: (row: Row, index: number) => boolean
  /** The row's view, with its key. */
  children: (row: Row) => ReactElement
}

/** For `endsBlock` of rows that the backend numbers. */
export const endsBlockById = ({ id }: { id: number }): boolean => id % 8 === 0

/** Rows of a long list with lines between them. The browser lays out and paints whole blocks of them, as they come near. */
export function RowBlocks<Row>({ rows, rowHeight, endsBlock = (_, index) => index % 10 === 9, children }: RowBlocksProps<Row>) {
  const blocks: ReactElement[][] = [[]]
  for (const [index, row] of rows.entries()) {
    blocks.at(-1)?.push(children(row))
    if (endsBlock(row, index) && index < rows.length - 1) blocks.push([])
  }
  return blocks.map((block, index) => (
    <div
      key={index === blocks.length - 1 ? 'last' : block.at(-1)?.key} className={styles.block}
      style={{ containIntrinsicHeight: `auto ${rowHeight * block.length}px` }}
    >
      {block}
    </div>
  ))
}
