import { type CSSProperties, useState } from 'react'
import styles from './AspectCroppedImage.module.css'

/** The part of a picture that is kept, measured from its bottom centre. */
export interface Crop {
  readonly width: number
  readonly height: number
  /** Width and height are shares of the picture instead of pixels. */
  readonly isFraction: boolean
}

interface AspectCroppedImageProps {
  src: string
  alt?: string
  crop: Crop
  /** CSS lengths of the box that the kept part is fitted into. */
  width: string
  height: string
  fit?: 'cover' | 'contain'
  onError?: () => void
}

/** Shows the bottom part of a picture. A crop in fractions shows once the picture's own size is known. */
export function AspectCroppedImage({ src, alt = '', crop, width, height, fit = 'cover', onError }: AspectCroppedImageProps) {
  const [natural, setNatural] = useState<{ src: string; aspect: number }>()
  const aspect = crop.isFraction
    ? natural?.src === src ? (natural.aspect * crop.width) / crop.height : undefined
    : crop.width / crop.height
  return (
    <span className={styles.box} style={{ width, height }}>
      <span
        className={styles[fit]} hidden={aspect === undefined}
        style={aspect === undefined ? undefined : { '--aspect': aspect } as CSSProperties}
      >
        <img
          src={src} alt={alt} onError={onError}
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => {
            if (naturalWidth > 0 && naturalHeight > 0) setNatural({ src, aspect: naturalWidth / naturalHeight })
          }}
        />
      </span>
    </span>
  )
}
