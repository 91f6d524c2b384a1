/*
 * Shows a gallery picture with its note, if any, and the time it was taken.
 */
import { useEffect, useRef } from 'react'
import type { GalleryPicture } from '../gallery.ts'

export function Thumbnail({ picture }: { picture: GalleryPicture }) {
  const image = useRef<HTMLImageElement>(null)
  useEffect(() => {
    const address = URL.createObjectURL(picture.file)
    if (image.current) image.current.src = address
    // An object URL holds on to its file until revoked, so it is released when the file changes or
    // the thumbnail goes.
    return () => URL.revokeObjectURL(address)
  }, [picture.file])
  const time = new Date(picture.takenAt).toLocaleString([], { day: 'numeric', month: 'short', hour: '2-digit', minute: '2-digit' })
  return (
    <>
      <img ref={image} alt="" />
      <small>{picture.note === '' ? time : `${picture.note}, ${time}`}</small>
    </>
  )
}
