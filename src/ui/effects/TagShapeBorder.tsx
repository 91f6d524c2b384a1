import { type CSSProperties, type ReactNode, useId, useRef } from 'react'
import styles from './TagShapeBorder.module.css'
import { useSize } from './useSize.ts'

const corner = 4
const hole = 2

/** The outline of a price tag: a point at the left, round corners at the right, a hole where the point begins. */
function tagPath(width: number, height: number, point: number): string {
  const middle = height / 2
  return [
    `M0 ${middle}L${point} 0H${width - corner}Q${width} 0 ${width} ${corner}`,
    `V${height - corner}Q${width} ${height} ${width - corner} ${height}H${point}Z`,
    `M${point - hole} ${middle}a${hole} ${hole} 0 1 0 ${2 * hole} 0a${hole} ${hole} 0 1 0 ${-2 * hole} 0Z`,
  ].join('')
}

interface TagShapeBorderProps {
  /** From the tip to the body. */
  point?: number
  className?: string
  style?: CSSProperties
  children: ReactNode
}

/** A small golden price tag around its text. */
export function TagShapeBorder({ point = 8, className, style, children }: TagShapeBorderProps) {
  const ref = useRef<HTMLSpanElement>(null)
  const size = useSize(ref)
  const gold = useId()
  return (
    <span ref={ref} className={`${styles.tag} ${className ?? ''}`} style={style}>
      {size && (
        <svg width={size.width} height={size.height} aria-hidden>
          <defs>
            <linearGradient id={gold} x2="0" y2="1"><stop stopColor="#fffbef" /><stop offset="1" stopColor="#f7e6b5" /></linearGradient>
          </defs>
          <path
            d={tagPath(size.width, size.height, point)} fill={`url(#${gold})`} fillRule="evenodd"
            stroke="#c9a44c" strokeWidth={0.8}
          />
        </svg>
      )}
      <span className={styles.text}>{children}</span>
    </span>
  )
}
