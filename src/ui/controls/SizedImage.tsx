import { clsx } from 'clsx'
import { useRef, useState, type ReactNode } from 'react'
import { sizedNetworkImage } from './pictureSizes.ts'
import styles from './SizedImage.module.css'
import { usePicture } from './usePicture.ts'

interface SizedImageProps {
  address: string | null | undefined
  /** Side of the square it covers. */
  size: number
  /** Corner radius; by default a quarter of the size, as app icons have it. */
  radius?: number
  alt?: string
  /** Lies beneath the picture: seen while it loads, when it fails and when there is none. */
  fallback?: ReactNode
  className?: string
}

/** An app icon, an avatar or another small square picture. */
export function SizedImage({ address, size, radius = size / 4, alt = '', fallback, className }: SizedImageProps) {
  const place = useRef<HTMLSpanElement>(null)
  const picture = usePicture(sizedNetworkImage(address, size), place)
  const url = picture.url ?? picture.preview
  const [broken, setBroken] = useState<string>()
  const isShown = url !== undefined && url !== broken
  return (
    <span ref={place} data-loading={picture.isLoading} className={clsx(styles.square, className)} style={{ width: size, height: size, borderRadius: radius }}>
      {fallback !== undefined && !isShown && <span aria-hidden={alt !== '' || undefined}>{fallback}</span>}
      {isShown && <img src={url} alt={alt} decoding="sync" onError={() => setBroken(url)} />}
    </span>
  )
}
