/*
 * Lets an owner announce a new version to the app's testers. The hook opens a dialog, which
 * reports each change of its fields back; on confirmation the hook sends the latest draft and
 * shows how many testers were told. A draft that wasn't sent stays in a ref for the next opening,
 * as long as the page's component stays mounted.
 */
import { useEffect, useRef, useState } from 'react'
import { MdNewReleases } from 'react-icons/md'
import { callTwiceAtMost } from '../../backend/lostAnswer.ts'
import { trimToNull } from '../../core/formats.ts'
import { asObject, intOf, requiredText, textOf } from '../../core/json.ts'
import type { AppListing } from '../../records/appListing.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { TextField } from '../../ui/controls/TextField.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { type Translate, useText } from '../../ui/strings.ts'
import { useAppPage } from '../appPage.ts'
import styles from './dialogs.module.css'

/** Also gives the number of testers who were told. */
export async function announceRelease(appId: string, version: string, note: string) {
  // Trimming happens here, on the way out, so the draft keeps what was typed. An empty note is
  // sent as null.
  const answer = asObject(await callTwiceAtMost('announce_release', {
    p_app: appId, p_version: version.trim(), p_note: trimToNull(note),
  }), 'announce_release')
  // The id itself isn't used; the call is there to refuse an answer that has none.
  requiredText(answer, 'id')
  return { versionName: textOf(answer, 'version_name'), notified: intOf(answer, 'notified') }
}

/** How often a release may be announced; nothing where that isn't limited. */
export function releaseCooldownText(t: Translate, minutes = 0): string | undefined {
  // Has to come first: 0 is divisible by 1440 as well and would read as 0 days.
  if (minutes <= 0) return undefined
  // Picks the largest unit that divides evenly, so nothing is rounded: 2880 gives 2 days, 1500
  // gives 25 hours and 90 stays 90 minutes.
  const [count, vi, en] = minutes % 1440 === 0
    ? [minutes / 1440, 'ngày', 'days']
    : minutes % 60 === 0 ? [minutes / 60, 'giờ', 'hours'] : [minutes, 'phút', 'minutes']
  return t(`Chỉ khai được 1 lần mỗi ${count} ${vi}.`, `You can announce once every ${count} ${en}.`)
}

interface ReleaseDraft {
  version: string
  note: string
}

/** On an app's page: tells the testers about a new version. What couldn't be sent is there again the next time. */
export function useAnnounceRelease(app: AppListing): () => Promise<void> {
  const t = useText()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const { runAppPageAction } = useAppPage()
  // A ref, since keeping the draft needs no new render.
  const unsent = useRef<ReleaseDraft>(undefined)
  return async () => {
    // An unsent draft wins over the version in the listing. `onType` replaces this variable while
    // the dialog is open, because the dialog's own state is out of reach here.
    let typed = unsent.current ?? { version: app.releaseVersion ?? '', note: '' }
    const confirmed = await dialogs.open<boolean>((close) => (
      <ReleaseDialog
        initial={typed} cooldownMinutes={app.releaseCooldownMinutes} onType={(draft) => { typed = draft }} onClose={close}
      />
    ))
    // Nothing is sent unless the answer is exactly true. The message is part of the action, so a
    // failed call skips it.
    const isSent = confirmed === true && await runAppPageAction(async () => {
      const { versionName, notified } = await announceRelease(app.id, typed.version, typed.note)
      showToast(t(
        `Đã khai bản ${versionName} · báo ${notified} tester`,
        `Announced version ${versionName} · notified ${notified} testers`,
      ))
    })
    // Dropped once sent or when the owner pressed Cancel. It is kept after a failed call, and also
    // when the dialog ended without either button's answer.
    unsent.current = isSent || confirmed === false ? undefined : typed
  }
}

interface ReleaseDialogProps {
  initial: ReleaseDraft
  cooldownMinutes: number | undefined
  onType: (draft: ReleaseDraft) => void
  onClose: (confirmed: boolean) => void
}

function ReleaseDialog({ initial, cooldownMinutes, onType, onClose }: ReleaseDialogProps) {
  const t = useText()
  const [draft, setDraft] = useState(initial)
  const versionField = useRef<HTMLInputElement & HTMLTextAreaElement>(null)
  const versionEnd = initial.version.length
  // Puts the caret behind the prefilled version, at 5 for "1.2.0". It runs again only if that
  // length changes, so typing doesn't move the caret.
  useEffect(() => versionField.current?.setSelectionRange(versionEnd, versionEnd), [versionEnd])
  const change = (changes: Partial<ReleaseDraft>) => {
    // Merged first, so that a change to one field keeps the other. The same object then goes to
    // the state, which feeds the fields, and to the hook, which sends it.
    const changed = { ...draft, ...changes }
    setDraft(changed)
    onType(changed)
  }
  return (
    <DialogBody
      icon={<MdNewReleases />} title={t('Tôi vừa phát hành bản mới', 'I just released a new version')}
      actions={(
        <>
          <Button kind="text" onClick={() => onClose(false)}>{t('Hủy', 'Cancel')}</Button>
          <Button onClick={() => onClose(true)}>{t('Khai phát hành', 'Announce release')}</Button>
        </>
      )}
    >
      <div className={styles.lines}>
        <TextField
          ref={versionField} autoFocus label={t('Tên phiên bản (versionName)', 'Version name (versionName)')}
          hint={t('vd 1.2.0', 'e.g. 1.2.0')} value={draft.version} maxLength={40} enterKeyHint="next" autoComplete="off"
          onChange={(text) => change({ version: text })}
        />
        <TextField
          multiline label={t('Có gì mới (tùy chọn)', 'What’s new (optional)')}
          hint={t('Tester sẽ thấy ghi chú này', 'Testers will see this note')} value={draft.note} maxLength={500}
          onChange={(text) => change({ note: text })}
        />
        <p className="body-small">
          {t(
            'Tester đã cài sẽ được báo; ai cập nhật và nộp ảnh màn "Cập nhật" nhận +5.',
            'Installed testers get notified; whoever updates and submits an "Update" screenshot gets +5.',
          )}
          {' '}
          {releaseCooldownText(t, cooldownMinutes)}
        </p>
      </div>
    </DialogBody>
  )
}
