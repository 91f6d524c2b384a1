/** An arc from the top, as long as the volume (0 to 1) is high, in the colour of the text. */
export function VolumeRing({ volume, size = 28 }: { volume: number; size?: number }) {
  const share = Math.min(1, Math.max(0, volume))
  if (share === 0) return null
  const stroke = 2.4
  return (
    <svg width={size} height={size} viewBox={`0 0 ${size} ${size}`} aria-hidden>
      <circle
        cx={size / 2} cy={size / 2} r={(size - stroke) / 2} pathLength={1} fill="none" stroke="currentColor"
        strokeWidth={stroke} strokeLinecap="round" strokeDasharray={share === 1 ? undefined : `${share} 1`}
        transform={`rotate(-90 ${size / 2} ${size / 2})`}
      />
    </svg>
  )
}
