/*
 * Shows an image held in memory through an object URL that lasts as long as the file it was made
 * for.
 */
import { type ComponentProps, useEffect, useRef } from 'react'

/** A picture from its file, before it is anywhere else. */
export function PickedPicture({ file, alt = '', ...image }: { file: Uint8Array<ArrayBuffer> } & Omit<ComponentProps<'img'>, 'src' | 'ref'>) {
  const element = useRef<HTMLImageElement>(null)
  useEffect(() => {
    const address = URL.createObjectURL(new Blob([file]))
    if (element.current) element.current.src = address
    // Without this the browser would keep each replaced blob in memory.
    return () => URL.revokeObjectURL(address)
  }, [file])
  return <img ref={element} alt={alt} decoding="async" {...image} />
}
