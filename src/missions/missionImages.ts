import { type MemberPicture, storeProofScreenshot } from '../backend/memberFiles.ts'
import { quotaDayKeyOf } from '../core/formats.ts'
import type { Mission } from './mission.ts'

export type Picture = Uint8Array<ArrayBuffer>

/** One after the other, so that they arrive in their order. */
async function storeInOrder(pictures: readonly Picture[], nameOf: (index: number) => string): Promise<MemberPicture[]> {
  const stored: MemberPicture[] = []
  for (const [index, picture] of pictures.entries()) stored.push(await storeProofScreenshot(nameOf(index), picture))
  return stored
}

/** The two pictures of a vote. */
export async function uploadAbImages(a: Picture, b: Picture): Promise<[a: string, b: string]> {
  const now = Date.now()
  const [first, second] = await storeInOrder([a, b], (index) => `ab_${now}_${index === 0 ? 'a' : 'b'}.jpg`)
  return [first?.url ?? '', second?.url ?? '']
}

/**
 * Sent again after a failure, a picture takes the same place. A new attempt after a rejection must not: the owner and
 * the council still judge what was sent before.
 */
export function submissionImageName({ id, kind, reports }: Mission, now: Date): string {
  const name = `mission_${id}${kind === 'rating' ? '' : `_${quotaDayKeyOf(now).replaceAll('-', '')}`}`
  // Asked by the names that are taken: the phone's clock may be a day off.
  const isTaken = reports.some(({ images }) => images.some((url) => url.includes(`/${name}_`)))
  return isTaken ? `${name}_${now.getTime()}` : name
}

export function uploadSubmissionImages(mission: Mission, pictures: readonly Picture[]): Promise<MemberPicture[]> {
  const name = submissionImageName(mission, new Date())
  return storeInOrder(pictures, (index) => `${name}_${index}.jpg`)
}

export function uploadEditedImages(submissionId: string, pictures: readonly Picture[]): Promise<MemberPicture[]> {
  const now = Date.now()
  return storeInOrder(pictures, (index) => `mission_edit_${submissionId}_${now}_${index}.jpg`)
}
