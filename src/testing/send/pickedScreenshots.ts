/*
 * Holds the screenshots picked on one screen and the page that is shown. Picking and adding are
 * separate steps: `pickFromGallery` only returns files, so that the caller can check them before
 * passing the good ones to `add`. Each change of the list also moves the page to one that exists.
 */
import { useState } from 'react'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { usePickPictures } from '../../ui/usePickPictures.ts'
import type { ScreenshotFile } from './reportUpload.ts'

export interface PickedScreenshot {
  readonly key: number
  readonly file: ScreenshotFile
}

/**
 * Shared by all screens and never reset, so no key comes twice and React can tell the pages apart
 * after a removal.
 */
let pickedCount = 0
const asPicked = (file: ScreenshotFile): PickedScreenshot => ({ key: pickedCount++, file })

const isSameFile = (a: ScreenshotFile, b: ScreenshotFile): boolean =>
  a.length === b.length && a.every((byte, index) => byte === b[index])

/** The screenshots chosen on one screen, and the one that is shown. */
export function usePickedScreenshots() {
  const t = useText()
  const { showToast } = useToast()
  const pickPictures = usePickPictures()
  const [screenshots, setScreenshots] = useState<readonly PickedScreenshot[]>([])
  const [page, setPage] = useState(0)

  /** Opens the gallery while there are fewer than `most`. What is chosen isn't in the list yet. */
  async function pickFromGallery(most: number): Promise<readonly ScreenshotFile[]> {
    // With `most` 6 and 4 picked there is room for 2.
    const room = most - screenshots.length
    if (room <= 0) {
      showToast(t(`Tối đa ${most} ảnh mỗi báo cáo`, `At most ${most} images per report`), { error: true })
      return []
    }
    // The cut holds the limit even if the picker returns more than there is room for.
    return (await pickPictures({ source: 'gallery', multiple: room > 1 })).slice(0, room)
  }

  return {
    screenshots,
    page,
    setPage,
    pickFromGallery,
    add(files: readonly ScreenshotFile[]) {
      // Files that are in the list already, byte for byte, are left out silently.
      const added = files.filter((file) => !screenshots.some((picked) => isSameFile(picked.file, file)))
      if (added.length === 0) return
      setScreenshots((list) => [...list, ...added.map(asPicked)])
      // Shows the last one added: 2 before and 3 new give page 4.
      setPage(screenshots.length + added.length - 1)
    },
    remove(index: number) {
      setScreenshots(screenshots.filter((_, at) => at !== index))
      // `screenshots` is still the list before the removal, so its length minus 2 is the new last
      // index: of 3 with page 2 shown, page 1 remains. Removing the only one gives 0.
      setPage(Math.max(0, Math.min(page, screenshots.length - 2)))
    },
    replaceAll(files: readonly ScreenshotFile[]) {
      setScreenshots(files.map(asPicked))
      setPage(0)
    },
  }
}

export type PickedScreenshots = ReturnType<typeof usePickedScreenshots>
