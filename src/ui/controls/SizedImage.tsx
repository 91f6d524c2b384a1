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
  const { url, isLoading } = usePicture(sizedNetworkImage(address, size), place)
  // One that is there already doesn't fade in again.
  const [kept] = useState(url)
  const [shown, setShown] = useState(url)
  const [broken, setBroken] = useState<string>()
  const isShown = url !== undefined && shown === url && broken !== url
  return (
    <span ref={place} data-loading={isLoading} className={clsx(styles.square, className)} style={{ width: size, height: size, borderRadius: radius }}>
      {fallback !== undefined && !isShown && <span aria-hidden={alt !== '' || undefined}>{fallback}</span>}
      {url !== undefined && url !== broken && (
        <img
          src={url} alt={alt} decoding={url === kept ? 'sync' : 'async'} data-shown={isShown || undefined}
          onLoad={() => setShown(url)} onError={() => setBroken(url)}
        />
      )}
    </span>
  )
}
