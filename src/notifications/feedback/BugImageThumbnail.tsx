import { useEffect } from 'react'
import { MdBrokenImage, MdClose } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { sourceFamily, useSource } from '../../backend/source.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { NetworkPhoto } from '../../ui/controls/NetworkPhoto.tsx'
import { showImageViewer } from '../../ui/controls/PhotoGallery.tsx'
import { PickedPicture } from '../../ui/controls/PickedPicture.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './BugImageThumbnail.module.css'
import { bugReportFileUrl } from './bugReportCalls.ts'
import type { AttachedPictures } from './useAttachedPictures.ts'

/** An address is good for an hour. */
const fileUrlProvider = sourceFamily((path: string) => ({
  name: 'bug_report_file', lifetime: '50min', fetch: () => bugReportFileUrl(path),
}))

/** A picture from private storage; a tap shows it in full. */
export function BugImageThumbnail({ path, size }: { path: string; size: number }) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const source = fileUrlProvider(path)
  const { data: address, error } = useSource(source)
  // A page beneath may have asked for it long ago.
  useEffect(() => { scope.fetch(source).catch(() => undefined) }, [scope, source])
  if (address === undefined) {
    return (
      <span className={styles.waiting} style={{ height: size }}>
        {error === undefined ? <ProgressRing size={20} stroke={2} /> : <MdBrokenImage />}
      </span>
    )
  }
  const view = async () => showImageViewer(dialogs, [{ address: await scope.fetch(source).catch(() => address) }])
  return (
    <button
      type="button" className={`pressable ${styles.thumbnail}`} aria-label={t('Xem ảnh', 'View image')} onClick={() => void view()}
    >
      <NetworkPhoto address={address} width={size} height={size} />
    </button>
  )
}

export const BugImageStrip = ({ paths, size = 120 }: { paths: readonly string[]; size?: number }) => (
  <div className={styles.strip}>{paths.map((path) => <BugImageThumbnail key={path} path={path} size={size} />)}</div>
)

/** What was picked for a report or a reply, to take away again. */
export function PickedStrip({ pictures: { images, remove }, size }: { pictures: AttachedPictures; size: number }) {
  const t = useText()
  return (
    <div className={styles.strip}>
      {images.map((image, index) => (
        // A picture has no name of its own, and the same may be picked twice.
        // oxlint-disable-next-line react/no-array-index-key
        <span key={index} className={styles.picked} data-small={size < 100 || undefined}>
          <PickedPicture file={image} width={size} height={size} />
          <IconButton icon={<MdClose size={18} />} label={t('Bỏ ảnh', 'Remove image')} onClick={() => remove(image)} />
        </span>
      ))}
    </div>
  )
}
