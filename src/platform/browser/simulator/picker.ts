import type { PickedPicture } from '../../phone.ts'
import { returnToApplication, screen } from './state.ts'

let answer: ((pictures: PickedPicture[]) => void) | undefined

/** Opens the phone's gallery or camera; whoever leaves it without choosing has chosen nothing. */
export function pickPictures(options: { source: 'gallery' | 'camera'; multiple?: boolean }): Promise<PickedPicture[]> {
  answer?.([])
  return new Promise((resolve) => {
    answer = resolve
    screen.set(options.source === 'camera' ? { kind: 'camera' } : { kind: 'picker', multiple: options.multiple === true })
  })
}

export function answerPicker(pictures: PickedPicture[]): void {
  const resolve = answer
  answer = undefined
  returnToApplication()
  resolve?.(pictures)
}

screen.subscribe(({ kind }) => {
  if (kind !== 'picker' && kind !== 'camera') answer?.([])
})
