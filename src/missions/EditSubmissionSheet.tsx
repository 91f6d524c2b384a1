/*
 * Lets a tester change the note, the choice and the pictures of a submission in a sheet. The sheet
 * starts from the values of the submission and keeps all edits in local state, so closing it
 * without saving changes nothing outside. Saving hands one change object to the caller's onSave,
 * and the answer decides whether the sheet closes. Two buttons lead to the same save, one in the
 * title and one at the end of the form, and both follow the same conditions.
 */
import { useState } from 'react'
import { MdAddPhotoAlternate, MdSave } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import { NetworkPhoto } from '../ui/controls/NetworkPhoto.tsx'
import { PickedPicture } from '../ui/controls/PickedPicture.tsx'
import { SegmentedButtons } from '../ui/controls/SegmentedButtons.tsx'
import { SendIconButton } from '../ui/controls/SendIconButton.tsx'
import { Stars } from '../ui/controls/Stars.tsx'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { usePickForForm } from '../ui/usePickForForm.ts'
import type { Mission, MissionSubmission } from './mission.ts'
import type { SubmissionChange } from './missionCalls.ts'
import type { Picture } from './missionImages.ts'
import { countNoteWords, imageLimit } from './submissionForm.ts'
import { NoteField } from './SubmissionForms.tsx'
import styles from './SubmissionForms.module.css'

interface EditOptions {
  mission: Mission
  submission: MissionSubmission
  /** Answers whether it succeeded. */
  onSave: (change: SubmissionChange) => Promise<boolean>
}

/**
 * Opens the sheet through the dialogs passed in, so plain event handlers can call it. The close
 * function that openSheet supplies becomes onClose, which the sheet calls after a successful save.
 */
export const showEditSubmissionSheet = (dialogs: Dialogs, options: EditOptions): Promise<unknown> =>
  dialogs.openSheet((close) => <EditSubmissionSheet {...options} onClose={close} />)

/** Changes what still waits for the owner. */
function EditSubmissionSheet({ mission, submission, onSave, onClose }: EditOptions & { onClose: () => void }) {
  const t = useText()
  const { isPreparing, pickForForm } = usePickForForm()
  const [note, setNote] = useState(submission.comment ?? '')
  // One string serves two kinds: 'a' or 'b' for a vote, the number of stars as text for a rating.
  // Four stars are kept as '4', and a missing choice shows as 0 stars, because Number(undefined)
  // is NaN.
  const [choice, setChoice] = useState(submission.choice)
  // Stays undefined until new pictures are picked. Until then the strip shows the stored pictures
  // of the submission; afterwards it shows only the picked ones.
  const [images, setImages] = useState<readonly Picture[]>()
  const { run, isBusy } = useBusyAction()
  const isSaving = isBusy()
  const { kind, minWords } = mission
  const label = t('Lưu thay đổi', 'Save changes')

  const addEditSheetImages = () => pickForForm({ source: 'gallery', multiple: true, most: imageLimit(mission) }, setImages)

  const save = () => run(async () => {
    // The trimmed note goes along even if it did not change. An unchanged choice and unpicked
    // images are sent as undefined, which sets them apart from real edits.
    const isSaved = await onSave({ images, note: note.trim(), choice: choice === submission.choice ? undefined : choice })
    // After a failure the sheet stays open with everything that was entered, so the user can try
    // again.
    if (isSaved) onClose()
  })

  // With minWords at 5, a note of four words blocks saving. Pictures still being prepared block it
  // too, since they are not in images yet and would be left out of the change.
  const canSave = countNoteWords(note) >= minWords && !isPreparing
  return (
    <DialogBody
      title={(
        <span className={styles.sheetTitle}>
          {t('Chỉnh sửa bài nộp', 'Edit submission')}
          <SendIconButton label={label} busy={isSaving} onSend={canSave ? () => void save() : undefined} />
        </span>
      )}
    >
      <div className={styles.form}>
        {kind === 'ab' && (
          <SegmentedButtons
            label={t('Phương án', 'Option')} value={choice} disabled={isSaving} onChange={setChoice}
            options={[{ value: 'a', label: t('Phương án A', 'Option A') }, { value: 'b', label: t('Phương án B', 'Option B') }]}
          />
        )}
        {kind === 'rating' && (
          <Stars value={Number(choice) || 0} disabled={isSaving} onChange={(stars) => setChoice(String(stars))} />
        )}
        <div className={styles.strip}>
          {images
            // The same picture may be picked twice.
            // oxlint-disable-next-line react/no-array-index-key
            ? images.map((image, index) => <PickedPicture key={index} file={image} className={styles.kept} />)
            : submission.images.map((address) => (
              <span key={address} className={styles.kept}><NetworkPhoto address={address} width={80} height={100} /></span>
            ))}
        </div>
        <Button kind="text" icon={<MdAddPhotoAlternate />} disabled={isSaving} onClick={() => void addEditSheetImages()}>
          {t('Chọn ảnh khác (thay toàn bộ ảnh cũ)', 'Choose different photos (replaces all old ones)')}
        </Button>
        <NoteField mission={mission} value={note} onChange={setNote} rows={3} disabled={isSaving} label={t('Ghi chú', 'Notes')} />
        <Button icon={<MdSave />} busy={isSaving} disabled={!canSave} onClick={() => void save()}>{label}</Button>
      </div>
    </DialogBody>
  )
}
