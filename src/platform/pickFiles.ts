import type { PickedPicture } from './phone.ts'

/** Lets the user choose pictures; the camera takes one. Their bytes come as they are in the file. */
export function pickPictureFiles(options: { source: 'gallery' | 'camera'; multiple?: boolean }): Promise<PickedPicture[]> {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = 'image/*'
  input.multiple = options.multiple === true && options.source === 'gallery'
  if (options.source === 'camera') input.setAttribute('capture', 'environment')
  // Some browsers drop an input that isn't part of the page, and its answer with it.
  input.hidden = true
  document.body.append(input)
  const chosen = new Promise<File[]>((resolve) => {
    input.addEventListener('change', () => resolve([...(input.files ?? [])]))
    input.addEventListener('cancel', () => resolve([]))
  })
  input.click()
  return chosen.then(readPictures).finally(() => input.remove())
}

const readPictures = (files: readonly File[]): Promise<PickedPicture[]> =>
  Promise.all(files.map(async (file) => ({ name: file.name, bytes: new Uint8Array(await file.arrayBuffer()) })))
