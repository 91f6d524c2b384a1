/*
 * Lets the user answer the application's request for pictures from the simulated gallery or from
 * the computer's own files. Gallery pictures are read into bytes first; files from the computer
 * are passed on as they come. Either way the answer goes through the shared picker module, and
 * cancelling answers with an empty list.
 */
import { useState } from 'react'
import { pickPictureFiles } from '../../../pickFiles.ts'
import { gallery, type GalleryPicture } from '../gallery.ts'
import { answerPicker } from '../picker.ts'
import { Thumbnail } from './Thumbnail.tsx'
import { useObservable } from './useObservable.ts'

/** The phone's gallery, opened by the application to choose from. */
export function Picker({ multiple }: { multiple: boolean }) {
  const pictures = useObservable(gallery)
  const [chosen, setChosen] = useState<readonly GalleryPicture[]>([])

  async function choose(selected: readonly GalleryPicture[]) {
    // Promise.all keeps the order of the selection, whichever file is read first.
    answerPicker(await Promise.all(selected.map(async ({ name, file }) => (
      { name, bytes: new Uint8Array(await file.arrayBuffer()) }))))
  }

  // A single choice is answered at the first press. With several, a press adds the picture at the
  // end or takes it out again, and the badges show the order: after A, B and C, pressing B once
  // more moves C from 3 to 2.
  function press(picture: GalleryPicture) {
    if (!multiple) void choose([picture])
    else setChosen(chosen.includes(picture) ? chosen.filter((other) => other !== picture) : [...chosen, picture])
  }

  async function chooseFile() {
    const files = await pickPictureFiles({ source: 'gallery', multiple })
    // Choosing no file leaves the picker open, so the gallery can still be used.
    if (files.length > 0) answerPicker(files)
  }

  return (
    <main className="stage gallery" aria-label="Gallery">
      <header>
        <h2>{multiple ? 'Choose pictures' : 'Choose a picture'}</h2>
        <button onClick={() => void chooseFile()}>File from this computer</button>
      </header>
      {pictures.length === 0 && (
        <p className="empty">No pictures yet. Open an app and take a screenshot, make a test picture with the tools, or choose a file.</p>
      )}
      <ul className="pictures">
        {pictures.map((picture) => (
          <li key={picture.name}>
            <button aria-pressed={chosen.includes(picture)} aria-label={describePicture(picture)} onClick={() => press(picture)}>
              <Thumbnail picture={picture} />
              {chosen.includes(picture) && <b>{chosen.indexOf(picture) + 1}</b>}
            </button>
          </li>
        ))}
      </ul>
      <nav className="bar">
        <button onClick={() => answerPicker([])}>Cancel</button>
        {multiple && <button disabled={chosen.length === 0} onClick={() => void choose(chosen)}>Add ({chosen.length})</button>}
      </nav>
    </main>
  )
}

/**
 * Spoken name of the picture's button, whose image has an empty alternative text.
 */
const describePicture = ({ name, note }: GalleryPicture): string => (note === '' ? name : `${name}, ${note}`)
