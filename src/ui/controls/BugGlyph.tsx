interface BugGlyphProps {
  /** By default as large as the icons around it. */
  size?: number
  color?: string
}

/** Marks everything about bug reports. */
export const BugGlyph = ({ size, color = '#f44336' }: BugGlyphProps) => (
  <svg viewBox="0 0 24 24" width={size ?? '1em'} height={size ?? '1em'} fill={color} fillRule="evenodd" aria-hidden>
    <path d="M8.2 2.6 9.6 1.9 10.7 4a6 6 0 0 1 2.6 0l1.1-2.1 1.4.7-1.1 2.2A5.7 5.7 0 0 1 17 8.2l2.3-1.3.8 1.4L17.5 9.8q.3 1 .4 2.2H21v1.6h-3.1q-.1 1.2-.4 2.3l2.6 1.5-.8 1.4-2.5-1.4A5.5 5.5 0 0 1 12 21a5.5 5.5 0 0 1-4.8-3.6l-2.5 1.4-.8-1.4 2.6-1.5q-.3-1.1-.4-2.3H3V12h3.1q.1-1.2.4-2.2L3.9 8.3l.8-1.4L7 8.2a5.7 5.7 0 0 1 2.3-3.4ZM11.2 9v9.8h1.6V9Z" />
  </svg>
)
