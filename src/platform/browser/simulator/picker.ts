/*
 * Opens the gallery or camera screen and promises its pictures; `answer` holds the one open
 * request.
 */
import type { PickedPicture, PictureOptions } from '../../phone.ts'
import { returnToApplication, screen } from './state.ts'

let answer: ((pictures: PickedPicture[]) => void) | undefined

/** Opens the phone's gallery or camera; whoever leaves it without choosing has chosen nothing. */
export function pickPictures(options: PictureOptions): Promise<PickedPicture[]> {
  // An earlier request ends empty before its answer is replaced.
  answer?.([])
  return new Promise((resolve) => {
    answer = (pictures) => {
      if (pictures.length > 0) options.onChosen?.()
      resolve(pictures)
    }
    screen.set(options.source === 'camera' ? { kind: 'camera' } : { kind: 'picker', multiple: options.multiple === true })
  })
}

export function answerPicker(pictures: PickedPicture[]): void {
  // Cleared before returning, so that a change of screen doesn't make the subscriber below answer
  // with nothing first.
  const resolve = answer
  answer = undefined
  returnToApplication()
  resolve?.(pictures)
}

screen.subscribe(({ kind }) => {
  if (kind !== 'picker' && kind !== 'camera') answer?.([])
})
