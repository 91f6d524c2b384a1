/*
 * Adds screenshots or a new note to a report that was already sent. `addImagesInfoProvider`
 * fetches the limits and `remainingExtraImages` turns them into the room that is left.
 * `addReportImages` prepares the files first, then submits them with the note in one call and
 * parses the answer. It doesn't check that room itself, so its caller has to.
 */
import { callProcedure } from '../../backend/client.ts'
import { sourceFamily } from '../../backend/source.ts'
import { asObject, flagOf, intOf, type JsonObject, optionalText, requiredText } from '../../core/json.ts'
import { type OnProgress, prepareReportImages, type ScreenshotFile } from './reportUpload.ts'

/** What may still be added to a report that awaits its review. */
export type AddImagesInfo = ReturnType<typeof parseAddImagesInfo>

const parseAddImagesInfo = (json: JsonObject) => ({
  imageCount: intOf(json, 'image_count'),
  /** Added since the report was sent, and how many may be. */
  extraImages: intOf(json, 'extra_images'),
  maxExtra: intOf(json, 'max_extra'),
  comment: optionalText(json, 'comment'),
})

/**
 * With `maxExtra` 3 and `extraImages` 1 there is room for 2; with 5 added already the result is 0,
 * not -2. A negative count of added images can't raise it above `maxExtra`.
 */
export const remainingExtraImages = ({ maxExtra, extraImages }: AddImagesInfo): number =>
  Math.max(0, Math.min(maxExtra, maxExtra - extraImages))

export const addImagesInfoProvider = sourceFamily((reportId: string) => ({
  name: 'add_images_info',
  fetch: async () => parseAddImagesInfo(asObject(await callProcedure('add_images_info', { p_report: reportId }), 'add_images_info')),
}))

export type AddImagesResult = ReturnType<typeof parseAddImagesResult>

const parseAddImagesResult = (json: JsonObject) => ({
  id: requiredText(json, 'id'),
  added: intOf(json, 'added'),
  imageCount: intOf(json, 'image_count'),
  suspect: flagOf(json, 'suspect'),
  similarity: intOf(json, 'similarity'),
  commentChanged: flagOf(json, 'comment_changed'),
})

interface Additions {
  readonly images: readonly ScreenshotFile[]
  /** Takes the place of the report's note, also when it is empty. */
  readonly note: string | undefined
}

export async function addReportImages(reportId: string, { images, note }: Additions, onProgress: OnProgress): Promise<AddImagesResult> {
  // An empty note passes, since it replaces the old one; only `undefined` means that the note
  // stays. As the function is async, the caller sees this as a rejected promise.
  if (images.length === 0 && note === undefined) throw new RangeError('originals: cần ít nhất 1 ảnh hoặc ghi chú')
  // If preparation fails, the report is left as it was, because the backend procedure hasn't been
  // called yet.
  const items = await prepareReportImages(images, onProgress)
  onProgress({ stage: 'submitting', done: items.length, total: items.length })
  // Without a note `p_comment` is left out altogether. A note of spaces is sent as an empty text.
  const answer = await callProcedure('add_report_images', {
    p_report: reportId, p_images: items, ...(note !== undefined && { p_comment: note.trim() }),
  })
  return parseAddImagesResult(asObject(answer, 'add_report_images'))
}
