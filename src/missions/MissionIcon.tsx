/*
 * Draws the round icon of an app with its production badge. MissionIcon takes the address, live
 * state and kind from a mission and hands them to RoundAppIcon, which needs no mission itself.
 */
import type { ReactNode } from 'react'
import { MdAndroid, MdCompare, MdEventRepeat, MdStar } from 'react-icons/md'
import type { MissionKind } from '../core/kinds.ts'
import { ProductionCornerBadge } from '../ui/controls/ProductionBadge.tsx'
import { SizedImage } from '../ui/controls/SizedImage.tsx'
import type { Mission } from './mission.ts'
import styles from './MissionIcon.module.css'

/**
 * The Record type makes the compiler demand a symbol for each new mission kind.
 */
const kindIcons: Record<MissionKind, ReactNode> = {
  daily: <MdAndroid />, rating: <MdStar />, streak: <MdEventRepeat />, ab: <MdCompare />,
}

interface RoundAppIconProps {
  address: string | undefined
  /** In the store for everybody. */
  live: boolean
  size: number
  fallback: ReactNode
}

/**
 * One size drives everything: at 44 the radius and the font size of the fallback are both 22, so
 * circle and symbol scale together.
 */
export const RoundAppIcon = ({ address, live, size, fallback }: RoundAppIconProps) => (
  <ProductionCornerBadge round live={live} iconSize={size}>
    <SizedImage
      address={address} size={size} radius={size / 2} className={styles.icon}
      fallback={<span className={styles.fallback} style={{ fontSize: size / 2 }}>{fallback}</span>}
    />
  </ProductionCornerBadge>
)

/** The app that a mission is about; without its icon, what kind of work it is. */
export const MissionIcon = ({ mission: { appIcon, appProduction, kind }, size }: { mission: Mission; size: number }) => (
  <RoundAppIcon address={appIcon} live={appProduction} size={size} fallback={kindIcons[kind]} />
)
