import { useState } from 'react'
import { quotaDayKeyOf } from '../core/formats.ts'
import { dropFeedbackDraft, loadFeedbackDraft, useKeptFeedback } from '../testing/send/feedbackDrafts.ts'
import type { Translate } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import { usePickForForm } from '../ui/usePickForForm.ts'
import type { Mission } from './mission.ts'
import type { SubmissionContent } from './missionCalls.ts'
import type { Picture } from './missionImages.ts'

/** Days of tests need proof; with reviews and votes pictures only help. */
export const imageLimit = ({ kind }: Mission): number => (kind === 'daily' || kind === 'streak' ? 10 : 5)

/** A review may have to be longer than usual: its owner asks for words, not for letters. */
export const noteLimit = ({ kind, minWords }: Mission): number => (kind === 'rating' ? Math.max(500, 10 * minWords) : 2000)

export const countNoteWords = (note: string): number => (note.trim() === '' ? 0 : note.trim().split(/\s+/).length)

/** Longer than any mission takes work, with pauses whose length nobody knows before. */
const noteIsKeptFor = 180 * 86_400_000

export type SubmissionForm = ReturnType<typeof useSubmissionForm>

/** What a member is about to send. The note stays on the phone until it has arrived. */
export function useSubmissionForm(mission: Mission) {
  const draft = `mission ${mission.id}`
  const [images, setImages] = useState<readonly Picture[]>([])
  const [note, setNote] = useState(() => loadFeedbackDraft(draft)?.comment ?? '')
  const [choice, setChoice] = useState<string>()
  const { isPreparing, pickForForm } = usePickForForm()
  useKeptFeedback(draft, () => ({ comment: note, day: quotaDayKeyOf(new Date(Date.now() + noteIsKeptFor)) }))
  const most = imageLimit(mission)
  return {
    images, isPreparing, note, setNote, choice, setChoice, most,
    content: { images, note: note.trim(), choice } satisfies SubmissionContent,
    addImages: () => pickForForm({ source: 'gallery', multiple: true, most: most - images.length },
      (added) => setImages((shown) => [...shown, ...added])),
    removeImage: (image: Picture) => setImages((shown) => shown.filter((other) => other !== image)),
    /** It has arrived: the next one begins empty. */
    clear() {
      setImages([])
      setNote('')
      setChoice(undefined)
      dropFeedbackDraft(draft)
    },
  }
}

/** What a submission still lacks. */
function missingPartsOf({ kind, minScreens, minWords }: Mission, { images, note, choice }: SubmissionContent) {
  const needsProof = kind === 'daily' || kind === 'streak'
  return {
    choice: !needsProof && choice === undefined,
    images: needsProof ? Math.max(0, minScreens - images.length) : 0,
    words: Math.max(0, minWords - countNoteWords(note)),
  }
}

/** A vote needs nothing but the choice. */
export function canSend(mission: Mission, content: SubmissionContent): boolean {
  const missing = missingPartsOf(mission, content)
  return !missing.choice && (mission.kind === 'ab' || (missing.images === 0 && missing.words === 0))
}

export function missingSubmissionItems(t: Translate, mission: Mission, content: SubmissionContent): string[] {
  const { choice, images, words } = missingPartsOf(mission, content)
  const items: string[] = []
  if (choice) items.push(mission.kind === 'ab' ? t('chọn A hoặc B', 'pick A or B') : t('số sao', 'your star rating'))
  if (images > 0) items.push(t(`${images} ảnh nữa`, `${images} more ${plural(images, 'image', 'images')}`))
  if (words > 0) items.push(t(`${words} từ ghi chú nữa`, `${words} more ${plural(words, 'word', 'words')} in the note`))
  return items
}

export const missingText = (t: Translate, items: readonly string[]): string =>
  t(`Chưa gửi được — còn thiếu: ${items.join(', ')}.`, `Can't send yet — still missing: ${items.join(', ')}.`)
