import type { PickedPicture, PictureOptions } from './phone.ts'

/** Lets the user choose pictures; the camera takes one. Their bytes come as they are in the file. */
export function pickPictureFiles(options: PictureOptions): Promise<PickedPicture[]> {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = 'image/*'
  input.multiple = options.multiple === true && options.source === 'gallery'
  if (options.source === 'camera') input.setAttribute('capture', 'environment')
  // Some browsers drop an input that isn't part of the page, and its answer with it.
  input.hidden = true
  document.body.append(input)
  const listening = new AbortController()
  const chosen = new Promise<File[]>((resolve) => {
    const once = { once: true, signal: listening.signal }
    const chooseNone = () => resolve([])
    input.addEventListener('change', () => resolve([...(input.files ?? [])]))
    input.addEventListener('cancel', chooseNone)
    // Older web views don't tell when nothing was chosen. Whoever touches the page again has closed the dialog.
    window.addEventListener('focus', () => window.addEventListener('pointerdown', chooseNone, { ...once, capture: true }), once)
  })
  input.click()
  return chosen.then((files) => {
    if (files.length > 0) options.onChosen?.()
    return readPictures(files)
  }).finally(() => {
    listening.abort()
    input.remove()
  })
}

const readPictures = (files: readonly File[]): Promise<PickedPicture[]> =>
  Promise.all(files.map(async (file) => ({ name: file.name, bytes: new Uint8Array(await file.arrayBuffer()) })))
