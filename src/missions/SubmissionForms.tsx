/*
 * Renders the form through which a member sends work for a mission: a vote between two pictures, a
 * star rating, or pictures with a note for the other kinds. What is filled in lives in the shared
 * form object, and the inputs write to it through its setters, so the components here hold no
 * state of their own. All three forms end in the same send button, which works out from
 * form.content what is still lacking and whether sending is possible. The note field is exported
 * and needs just a mission and a value, so it can also stand outside these forms.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { MdAddPhotoAlternate, MdClose, MdHowToVote, MdInfoOutline, MdRadioButtonChecked, MdRadioButtonUnchecked, MdSend } from 'react-icons/md'
import { Button } from '../ui/controls/Button.tsx'
import { NetworkPhoto } from '../ui/controls/NetworkPhoto.tsx'
import { PickedPicture } from '../ui/controls/PickedPicture.tsx'
import { Stars } from '../ui/controls/Stars.tsx'
import { TextField, type TextFieldProps } from '../ui/controls/TextField.tsx'
import { useText } from '../ui/strings.ts'
import type { Mission } from './mission.ts'
import { canSend, countNoteWords, missingSubmissionItems, missingText, noteLimit, type SubmissionForm } from './submissionForm.ts'
import styles from './SubmissionForms.module.css'

interface FormProps {
  mission: Mission
  form: SubmissionForm
  /**
   * While true, it locks the choices, the picture buttons and the send button.
   */
  busy: boolean
  /** None while nothing can be sent. */
  onSend: (() => void) | undefined
}

/** Where a member does what the mission asks for. */
export function SubmissionForms(props: FormProps) {
  // Any kind besides these two gets the proof form, so a new kind lands there without a type
  // error.
  const { kind } = props.mission
  if (kind === 'ab') return <AbVoteForm {...props} />
  return kind === 'rating' ? <RatingForm {...props} /> : <DayProofForm {...props} />
}

function DayProofForm(props: FormProps) {
  const { mission, form, busy } = props
  const t = useText()
  // A mission without a streak has streakDays undefined; the 0 keeps the title and the last-day
  // comparison below numeric.
  const { kind, minScreens, minWords, streakDays = 0, openDays, days, myReportsDone } = mission
  const isStreak = kind === 'streak'
  // This just colours the counter, and with minScreens 0 an empty strip already counts as enough.
  // Whether the form may be sent is decided by canSend in SendButton.
  const isEnough = form.images.length >= minScreens
  // The day being sent comes after those already done, hence the + 1: with 2 of 7 done the title
  // says day 3/7, and with 6 done 7 >= 7 switches the button to its final-day text. Outside
  // streaks, a mission of 5 days without openDays asks for today's work; one with openDays, or of
  // a single day, asks for the thorough test.
  const title = isStreak
    ? t(`Nộp ngày ${myReportsDone + 1}/${streakDays}`, `Submit day ${myReportsDone + 1}/${streakDays}`)
    : openDays === undefined && days > 1 ? t('Nộp hôm nay', 'Submit today') : t('Nộp bài test kỹ', 'Submit your thorough test')
  return (
    <div className={styles.form}>
      <h3 className="title-medium">{title}</h3>
      <p className="muted">
        {t(`Cần ít nhất ${minScreens} ảnh và ${minWords} từ ghi chú.`, `Needs at least ${minScreens} images and ${minWords} words of notes.`)}
      </p>
      <PickedImages form={form} busy={busy}>
        <b className={isEnough ? 'accent' : 'danger'}>
          {t(`${form.images.length}/${minScreens} ảnh`, `${form.images.length}/${minScreens} images`)}
        </b>
      </PickedImages>
      <NoteField
        mission={mission} value={form.note} onChange={form.setNote} rows={2}
        label={t('Ghi chú', 'Notes')} hint={t('Bạn đã làm gì, thấy gì?', 'What did you do, what did you see?')}
      />
      <SendButton {...props} icon={<MdSend />}>
        {isStreak && myReportsDone + 1 >= streakDays
          ? t('Nộp ngày cuối — gửi chủ app đánh giá', 'Submit final day — send for review')
          : t('Nộp cho nhiệm vụ', 'Submit for the mission')}
      </SendButton>
    </div>
  )
}

function AbVoteForm(props: FormProps) {
  const { mission, form, busy } = props
  const t = useText()
  // The values are what setChoice stores, in the "a" or "b" form that SubmissionContent describes.
  // The labels are translated and must not be used as the choice.
  const options = [
    { value: 'a', image: mission.abImageA, label: t('Phương án A', 'Option A') },
    { value: 'b', image: mission.abImageB, label: t('Phương án B', 'Option B') },
  ]
  return (
    <div className={styles.form}>
      <h3 className="title-medium">{t('Chạm vào phương án bạn thấy tốt hơn', 'Tap the option you think is better')}</h3>
      <div role="radiogroup" className={styles.options}>
        {options.map(({ value, image, label }) => {
          // Before the first tap the choice matches neither value, so both options are drawn
          // unchecked. A later tap replaces the choice, which keeps at most one checked.
          const isChosen = form.choice === value
          // An option whose picture is undefined still shows its label and can be chosen.
          return (
            <button
              key={value} type="button" role="radio" aria-checked={isChosen} disabled={busy}
              className={clsx('pressable', styles.option, isChosen && styles.chosen)} onClick={() => form.setChoice(value)}
            >
              {image !== undefined && <NetworkPhoto address={image} width={Infinity} height={120} fit="contain" />}
              <span className={styles.optionLabel}>
                {isChosen ? <MdRadioButtonChecked /> : <MdRadioButtonUnchecked />}
                <span className="ellipsis">{label}</span>
              </span>
            </button>
          )
        })}
      </div>
      <NoteField
        mission={mission} value={form.note} onChange={form.setNote} rows={2} countsWords={false}
        label={t('Ghi chú', 'Notes')} hint={t('Vì sao bạn chọn phương án này? (không bắt buộc)', 'Why this option? (optional)')}
      />
      <PickedImages form={form} busy={busy}><span className="muted">{form.images.length}/{form.most}</span></PickedImages>
      <SendButton {...props} icon={<MdHowToVote />}>{t('Gửi bình chọn', 'Send vote')}</SendButton>
    </div>
  )
}

/**
 * The picture counter here runs up to form.most, while DayProofForm counts towards minScreens.
 */
function RatingForm(props: FormProps) {
  const { mission, form, busy } = props
  const t = useText()
  // Stars works with numbers, but the form keeps one text choice for stars and votes alike. Four
  // stars are stored as "4" and read back as 4; no choice yet is shown as 0.
  return (
    <div className={styles.form}>
      <h3 className="title-medium">{t('Bạn chấm app mấy sao?', 'How many stars do you give the app?')}</h3>
      <Stars value={Number(form.choice ?? 0)} disabled={busy} onChange={(stars) => form.setChoice(String(stars))} />
      <NoteField
        mission={mission} value={form.note} onChange={form.setNote} rows={5}
        label={t('Nhận xét, góp ý cho chủ app', 'Review and feedback for the owner')}
        hint={t('Bạn thích chức năng nào? Bạn không thích gì ở app?', "What do you like? What don't you like about the app?")}
      />
      <p className="muted">{t('Ảnh gửi chủ app (tùy chọn)', 'Images for the owner (optional)')}</p>
      <PickedImages form={form} busy={busy}><span className="muted">{form.images.length}/{form.most}</span></PickedImages>
      <p className="muted">
        {t(
          `Chấm sao đúng cảm nhận, sao thấp không bị từ chối. Ảnh gửi chủ app là tùy chọn (tối đa 5). Nhận xét cần ít nhất ${mission.minWords} từ.`,
          `Rate honestly, low scores are never rejected. Images for the owner are optional (up to 5). The review needs at least ${mission.minWords} words.`,
        )}
      </p>
      <SendButton {...props} icon={<MdSend />}>{t('Gửi nhận xét', 'Send review')}</SendButton>
    </div>
  )
}

interface PickedImagesProps {
  form: SubmissionForm
  busy: boolean
  /** How many there are. */
  children: ReactNode
}

/**
 * Adding stops once form.most pictures are picked, and the button shows itself busy while the form
 * prepares new ones. Removal hands over the picture itself, not its index. The counter comes from
 * the caller, since the forms count against different limits.
 */
function PickedImages({ form, busy, children }: PickedImagesProps) {
  const t = useText()
  return (
    <>
      {form.images.length > 0 && (
        <div className={styles.strip}>
          {form.images.map((image, index) => (
            // A picture may be picked twice.
            // oxlint-disable-next-line react/no-array-index-key
            <span key={index} className={styles.thumbnail}>
              <PickedPicture file={image} />
              <button type="button" aria-label={t('Bỏ ảnh này', 'Remove this image')} disabled={busy} onClick={() => form.removeImage(image)}>
                <MdClose />
              </button>
            </span>
          ))}
        </div>
      )}
      <div className={styles.add}>
        <Button
          kind="tonal" icon={<MdAddPhotoAlternate />} busy={form.isPreparing} disabled={busy || form.images.length >= form.most}
          onClick={() => void form.addImages()}
        >
          {t('Thêm ảnh', 'Add images')}
        </Button>
        {children}
      </div>
    </>
  )
}

/**
 * Callers can set just these props of TextField; the length limit, the counter and the helper line
 * are decided below.
 */
interface NoteFieldProps extends Pick<TextFieldProps, 'value' | 'onChange' | 'label' | 'hint' | 'rows' | 'disabled'> {
  mission: Mission
  /**
   * False hides the word count where a note is optional, as in a vote.
   */
  countsWords?: boolean
}

/** The note, with the words that it has and needs. */
export function NoteField({ mission, countsWords = true, ...field }: NoteFieldProps) {
  const t = useText()
  const { minWords } = mission
  // With minWords 20 and a note of 12 words the helper reads 12/20 in the danger style, and it
  // changes to accent at 20. With minWords 0 there is no helper.
  const words = countNoteWords(field.value)
  // The caller's props are spread before maxLength, counter and helper, so these three win.
  return (
    <TextField
      multiline {...field} maxLength={noteLimit(mission)} counter={false}
      helper={countsWords && minWords >= 1
        ? <b className={words >= minWords ? 'accent' : 'danger'}>{t(`${words}/${minWords} từ`, `${words}/${minWords} words`)}</b>
        : undefined}
    />
  )
}

/** With what the submission still lacks. */
function SendButton({ mission, form, busy, onSend, icon, children }: FormProps & { icon: ReactNode; children: ReactNode }) {
  const t = useText()
  // The list and canSend below judge the same form.content, computed anew on each render, so the
  // hint follows what is typed or picked.
  const items = missingSubmissionItems(t, mission, form.content)
  // Two conditions must hold: the caller gave onSend, and the content is complete. The hint about
  // lacking items shows even when onSend is undefined.
  return (
    <>
      {items.length > 0 && <p className={styles.missing}><MdInfoOutline />{missingText(t, items)}</p>}
      <Button icon={icon} busy={busy} disabled={!onSend || !canSend(mission, form.content)} onClick={onSend}>{children}</Button>
    </>
  )
}
