import { phone } from '#phone'
import { callProcedure } from '../../backend/client.ts'
import { callTwiceAtMost } from '../../backend/lostAnswer.ts'
import { communityGroupName } from '../../backend/config.ts'
import { storeProofScreenshot } from '../../backend/memberFiles.ts'
import { logFailure } from '../../core/backendErrors.ts'
import type { GroupShotResult } from '../../core/kinds.ts'

type Bytes = Uint8Array<ArrayBuffer>

/** Each proof has one file, which a new picture replaces. */
export const proofNames = (appId: string) => ({ group: `${appId}.jpg`, completion: `completion_${appId}.jpg` })

async function uploadProof(appId: string, kind: 'group' | 'completion', picture: Bytes) {
  const { path, url } = await storeProofScreenshot(proofNames(appId)[kind], picture)
  return { p_app: appId, p_image_url: url, p_public_id: path }
}

/** Google's message that the closed test is complete. */
export async function submitCompletionProof(appId: string, picture: Bytes): Promise<void> {
  await callTwiceAtMost('submit_completion_proof', await uploadProof(appId, 'completion', picture))
}

export interface GroupProofReading {
  /** The owner asks an administrator to look at it. */
  manual: boolean
  /** The group's name was found in the picture. */
  ocrOk: boolean
}

/** The store's list of testers with the community's group in it. */
export async function submitGroupProof(appId: string, picture: Bytes, { manual, ocrOk }: GroupProofReading): Promise<void> {
  const proof = await uploadProof(appId, 'group', picture)
  await callProcedure('submit_app_group_proof', { ...proof, p_manual: manual, p_ocr_ok: ocrOk })
}

const dropped = new Set('-–—‐‑−_. \n\r\t')
const lookalikes = new Map([
  ['0', 'o'], ['1', 'l'], ['i', 'l'], ['|', 'l'], ['!', 'l'], ['í', 'l'], ['ì', 'l'], ['©', '@'], ['®', '@'],
])

/** Texts that recognition is apt to confuse become the same. */
export const normaliseOcrText = (text: string): string =>
  [...text.toLowerCase()].map((letter) => (dropped.has(letter) ? '' : lookalikes.get(letter) ?? letter)).join('')

const groupNameKey = normaliseOcrText(communityGroupName)

/** Every text contains an empty name, so an empty one is never found. */
export const containsGroupName = (text: string, key = groupNameKey): boolean =>
  key !== '' && normaliseOcrText(text).includes(key)

export async function checkGroupShot(picture: Bytes): Promise<GroupShotResult> {
  try {
    return containsGroupName(await phone.recogniseText(picture)) ? 'ok' : 'missing'
  } catch (error) {
    logFailure('GroupShotCheck', error)
    return 'unavailable'
  }
}
