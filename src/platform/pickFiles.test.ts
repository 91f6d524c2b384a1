import { expect, it, vi } from 'vitest'
import { pickPictureFiles } from './pickFiles.ts'

it('ends without a picture when the page is touched again, where closing the dialog tells nothing', async () => {
  const ended = vi.fn()
  void pickPictureFiles({ source: 'gallery' }).then(ended)
  const happens = async (event: string) => {
    window.dispatchEvent(new Event(event))
    await new Promise((resolve) => { setTimeout(resolve) })
  }
  await happens('pointerdown')
  await happens('focus')
  expect(ended, 'a second tap before the dialog is there').not.toHaveBeenCalled()
  await happens('pointerdown')
  expect(ended).toHaveBeenCalledWith([])
})
