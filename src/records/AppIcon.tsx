import { initialOf } from '../ui/controls/graphemes.ts'
import { ProductionCornerBadge } from '../ui/controls/ProductionBadge.tsx'
import { SizedImage } from '../ui/controls/SizedImage.tsx'
import styles from './AppIcon.module.css'
import type { AppListing } from './appListing.ts'

interface AppIconProps {
  app: Pick<AppListing, 'name' | 'iconUrl' | 'productionAt'>
  size: number
}

/** An app's icon over the first letter of its name, with a green light once the app is live in the store. */
export const AppIcon = ({ app, size }: AppIconProps) => (
  <ProductionCornerBadge live={app.productionAt !== undefined} iconSize={size}>
    <SizedImage
      address={app.iconUrl} size={size} className={styles.icon}
      fallback={<span className={styles.initial} style={{ fontSize: 0.45 * size }}>{initialOf(app.name)}</span>}
    />
  </ProductionCornerBadge>
)
