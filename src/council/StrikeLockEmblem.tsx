import { VouchAmbient } from '../ui/effects/VouchAmbient.tsx'

/** A padlock in chains; they drop in when `animate` is set. */
export const StrikeLockEmblem = ({ size, animate = false }: { size: number; animate?: boolean }) => (
  <span aria-hidden style={{ position: 'relative', flex: 'none', width: size, height: size }}><VouchAmbient animate={animate} /></span>
)
