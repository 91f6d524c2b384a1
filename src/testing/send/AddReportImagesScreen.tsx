/*
 * Lets a tester add screenshots to a report already sent, change its note, or do both in one go.
 * What the opener passed in fills the screen until the report's own figures arrive, and those then
 * take over. The note has three layers: what was typed or kept as a draft, what the report has,
 * and empty text. Sending passes the picked files along with the note only if it differs from the
 * report's, and a successful send forgets the draft. If the report can't be read, the retry panel
 * replaces the form.
 */
import { useState } from 'react'
import { MdAddAPhoto, MdAddPhotoAlternate, MdSave } from 'react-icons/md'
import { useSource } from '../../backend/source.ts'
import { appDetailProvider } from '../../records/appSources.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { ErrorRetryPanel } from '../../ui/controls/ErrorRetryPanel.tsx'
import { Content, Page } from '../../ui/controls/Page.tsx'
import { ProgressRing } from '../../ui/controls/Progress.tsx'
import { SendIconButton } from '../../ui/controls/SendIconButton.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useBackHandler } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { plural } from '../../ui/strings/english.ts'
import { addImagesInfoProvider, remainingExtraImages } from './addImages.ts'
import styles from './AddReportImagesScreen.module.css'
import { loadFeedbackDraft, useKeptFeedback } from './feedbackDrafts.ts'
import { usePickedScreenshots } from './pickedScreenshots.ts'
import { ScreenshotHint } from './ReportScreenshots.tsx'
import { AddScreenshotTile, ScreenshotPager } from './ScreenshotPager.tsx'
import { useSendExtraImages } from './sendExtraImages.ts'

interface AddReportImagesScreenProps {
  reportId: string
  appId: string
  /** Empty when the opener didn't know it. */
  appName: string
  /** Screenshots that the report has, as far as the opener knows. */
  have: number
}

const LONGEST_NOTE = 2000

/** More screenshots and another note for a report of today that still awaits its review. */
export function AddReportImagesScreen({ reportId, appId, appName, have }: AddReportImagesScreenProps) {
  const t = useText()
  const { data: info, error, retry } = useSource(addImagesInfoProvider(reportId))
  // Six stands in until the app's detail is loaded, or when it names no limit. It counts only as
  // long as info is missing or leaves out maxExtra.
  const maxImages = useSource(appDetailProvider(appId)).data?.maxReportImages ?? 6
  const picked = usePickedScreenshots()
  // Undefined means that nothing was typed, which is not the same as '', a note the tester has
  // emptied. The draft is read once, on the first render.
  const [typedNote, setTypedNote] = useState(() => loadFeedbackDraft(reportId)?.comment)
  // Stays undefined until the report is loaded and becomes '' for a report without a note. The
  // next lines need that difference.
  const earlierNote = info && (info.comment ?? '')
  // Uses ?? and not ||, so a note emptied on purpose stays empty instead of bringing the earlier
  // one back.
  const note = typedNote ?? earlierNote ?? ''
  // False until the earlier note is known, since there is nothing to compare with. Surrounding
  // spaces don't count: 'Slow start ' against 'Slow start' is no change.
  const isNoteChanged = earlierNote !== undefined && note.trim() !== earlierNote.trim()
  // Before the report is loaded the note is kept as it stands, so a draft isn't lost while
  // waiting. After that a note equal to the earlier one is kept as '', because it holds nothing
  // new.
  const forgetNote = useKeptFeedback(reportId, () => ({ comment: isNoteChanged || !info ? note : '' }))
  const { busy, statusText, sendExtraImages } = useSendExtraImages({ reportId, appId, onSent: forgetNote })
  // The empty handler applies only while busy, so that going back doesn't leave the screen in the
  // middle of a send.
  useBackHandler(busy, () => undefined)

  // An error alone doesn't hide the form: with info from an earlier answer the tester can go on.
  const isInfoMissing = !info && error !== undefined
  const imageCount = info?.imageCount ?? have
  // The opener's count may exceed the limit. With 8 screenshots and a limit of 6 this gives 0 and
  // not -2.
  const remaining = info ? remainingExtraImages(info) : Math.max(0, maxImages - have)
  const count = picked.screenshots.length
  // Only changes the label and icon. Both send buttons call the same function, whatever they are
  // called at the moment.
  const savesNoteOnly = count === 0 && isNoteChanged
  const actionLabel = savesNoteOnly ? t('Lưu ghi chú', 'Save note') : t('Nộp thêm ảnh', 'Add images')
  // An undefined note stands for an unchanged one, while '' is sent when the tester has cleared an
  // earlier note. With no screenshots picked the file list is empty and only the note goes out.
  const send = () => void sendExtraImages(picked.screenshots.map(({ file }) => file), isNoteChanged ? note : undefined)

  return (
    <Page
      title={t('Nộp thêm ảnh', 'Add images')}
      actions={<SendIconButton label={actionLabel} busy={busy} onSend={isInfoMissing ? undefined : send} />}
    >
      <Content gap={12}>
        <ReportSummary appName={appName} imageCount={imageCount} remaining={isInfoMissing ? undefined : remaining} />
        {isInfoMissing ? <ErrorRetryPanel scrollable error={error} onRetry={retry} /> : (
          <>
            <ExtraScreenshots picked={picked} remaining={remaining} maxExtra={info?.maxExtra ?? maxImages} busy={busy} />
            {info && (
              <TextField
                multiline rows={4} maxLength={LONGEST_NOTE} disabled={busy} value={note} onChange={setTypedNote}
                label={t('Ghi chú (thêm mới hoặc sửa ghi chú cũ)', 'Note (add to or edit your earlier note)')}
                hint={t(
                  'Lỗi gặp phải, chỗ khó dùng, đề xuất… Góp ý hữu ích có thể được chủ app tặng thêm điểm.',
                  'Bugs, confusing parts, suggestions… Useful feedback may earn extra points from the owner.',
                )}
              />
            )}
            <Button
              icon={busy ? <ProgressRing size={18} stroke={2} /> : savesNoteOnly ? <MdSave /> : <MdAddAPhoto />}
              disabled={busy || (count === 0 && !isNoteChanged)} onClick={send}
            >
              {busy ? statusText : actionLabel}
            </Button>
          </>
        )}
        <p className={styles.footnote}>
          {t(
            'Ảnh và ghi chú bổ sung vào báo cáo đang chờ duyệt, không đổi điểm hay chuỗi ngày. Mỗi báo cáo bổ sung tối đa 5 ảnh; ảnh mới vẫn bị kiểm tra tuổi ảnh và dò trùng như khi nộp báo cáo.',
            "Extra images and the note go to a report still awaiting review; points and streak don't change. Up to 5 extra images per report; new images are still checked for age and duplicates like a normal report.",
          )}
        </p>
      </Content>
    </Page>
  )
}

interface ReportSummaryProps {
  appName: string
  imageCount: number
  /** Unknown when the report couldn't be read. */
  remaining: number | undefined
}

/**
 * An empty appName selects the general title. Remaining is compared with undefined, so a report
 * with no room left still shows its line with 0.
 */
function ReportSummary({ appName, imageCount, remaining }: ReportSummaryProps) {
  const t = useText()
  return (
    <Card className={styles.report}>
      <MdAddPhotoAlternate />
      <div>
        <p className="title-small">
          {appName === ''
            ? t('Thêm ảnh vào báo cáo hôm nay', "Add images to today's report")
            : t(`Thêm ảnh: ${appName}`, `Add images: ${appName}`)}
        </p>
        {remaining !== undefined && (
          <p className="body-small muted">
            {t(
              `Báo cáo đang có ${imageCount} ảnh · bổ sung thêm được ${remaining} ảnh nữa.`,
              `This report has ${imageCount} ${plural(imageCount, 'image', 'images')} · you can add ${remaining} more.`,
            )}
          </p>
        )}
      </div>
    </Card>
  )
}

interface ExtraScreenshotsProps {
  /**
   * The state belongs to the screen, which reads the files when sending; this section only shows
   * and changes it.
   */
  picked: ReturnType<typeof usePickedScreenshots>
  remaining: number
  maxExtra: number
  busy: boolean
}

/**
 * With nothing remaining the pager and its add tile give way to a text, and maxExtra is used only
 * there.
 */
function ExtraScreenshots({ picked, remaining, maxExtra, busy }: ExtraScreenshotsProps) {
  const t = useText()
  // Counts the new picks only, not those the report already has: '2/3' means two picked where
  // three may still be added.
  const count = picked.screenshots.length
  const pickExtraImages = async () => picked.add(await picked.pickFromGallery(remaining))
  return (
    <section className={styles.screenshots}>
      <h2 className="title-small">{t(`Ảnh chụp màn hình (${count}/${remaining})`, `Screenshots (${count}/${remaining})`)}</h2>
      <ScreenshotHint />
      {remaining > 0
        ? (
          <ScreenshotPager
            picked={picked} most={remaining} busy={busy}
            addTile={<AddScreenshotTile busy={busy} onAdd={() => void pickExtraImages()} />}
          />
        )
        : (
          <p className={styles.full}>
            {t(
              `Đã bổ sung đủ ${maxExtra} ảnh, giờ chỉ sửa được ghi chú.`,
              `You've already added ${maxExtra} extra images; you can still edit the note.`,
            )}
          </p>
        )}
    </section>
  )
}
