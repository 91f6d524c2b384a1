/*
 * A button that pushes `/donate`, wrapped in a glitch and a shimmer. The badge receives `'1'`
 * while `isNew` is true and `false` otherwise, for which `Badge` draws only the icon it anchors.
 */
import { MdChevronRight } from 'react-icons/md'
import { IceCreamChipIcon } from '../effects/IceCreamChipIcon.tsx'
import { RandomGlitch } from '../effects/RandomGlitch.tsx'
import { ShimmerSweep } from '../effects/ShimmerSweep.tsx'
import { EdgeTraces } from '../effects/Traces.tsx'
import { useNavigation } from '../navigation.ts'
import { useText } from '../strings.ts'
import { Badge } from './Badge.tsx'
import styles from './DonateCard.module.css'
import { useChipAnimation } from './DonorBadge.tsx'

/** Leads to the donation screen. `isNew`: the user hasn't looked there yet. */
export function DonateCard({ isNew }: { isNew: boolean }) {
  const t = useText()
  const { push } = useNavigation()
  // Read once and handed to the glitch, the shimmer and the icon, so one setting switches all
  // three together. `EdgeTraces` isn't given it.
  const animate = useChipAnimation()
  return (
    <RandomGlitch enabled={animate} minGap={25} maxGap={60}>
      <ShimmerSweep enabled={animate}>
        <button type="button" className={`pressable ${styles.card}`} onClick={() => void push('/donate')}>
          <EdgeTraces />
          <Badge value={isNew && '1'}><IceCreamChipIcon size={44} animate={animate} /></Badge>
          <span className={styles.label}>{t('Ủng hộ admin 1 cây kem', 'Buy the admin an ice cream')} 🍦</span>
          <MdChevronRight className={styles.chevron} />
        </button>
      </ShimmerSweep>
    </RandomGlitch>
  )
}
