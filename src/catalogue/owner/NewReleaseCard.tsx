/*
 * Shows the last release an owner announced, or an explanation if there has been none, and below
 * it either the button to announce another or the reason it is not yet possible. Whether
 * announcing is allowed is not worked out here: canAnnounceRelease on the listing decides, and
 * NextRelease only words the refusal. The announcement itself runs in the useAnnounceRelease hook.
 */
import { MdNewReleases, MdSystemUpdate } from 'react-icons/md'
import { formatDayMonthTime } from '../../core/formats.ts'
import type { AppListing } from '../../records/appListing.ts'
import { Button } from '../../ui/controls/Button.tsx'
import { Card } from '../../ui/controls/Card.tsx'
import { useText } from '../../ui/strings.ts'
import { useAppPage } from '../appPage.ts'
import styles from './owner.module.css'
import { releaseCooldownText, useAnnounceRelease } from './useAnnounceRelease.tsx'

/** The latest version that the owner announced, and the way to announce the next. */
export function NewReleaseCard({ app }: { app: AppListing }) {
  const t = useText()
  const { busy } = useAppPage()
  const announceRelease = useAnnounceRelease(app)
  // releaseId alone tells whether there is a release to show; it switches both the icon colour and
  // the text.
  const hasRelease = app.releaseId !== undefined
  return (
    <Card>
      <div className={styles.heading}>
        <span className={styles.headingIcon}><MdSystemUpdate className={hasRelease ? 'accent' : undefined} /></span>
        <h2 className="title-medium">{t('Phát hành bản mới', 'New release')}</h2>
      </div>
      <p className={styles.text}>{hasRelease ? <LatestRelease app={app} /> : t(
        'Khi bạn đẩy bản cập nhật lên Play, khai ở đây: tester đã cài sẽ được báo, cập nhật rồi nộp ảnh màn "Cập nhật" để nhận +5.',
        'When you push an update to Play, announce it here: installed testers get notified, update, then submit an "Update" screenshot for +5.',
      )}</p>
      {app.canAnnounceRelease
        ? (
          <Button
            kind="tonal" wide icon={<MdNewReleases />} disabled={busy} className={styles.action}
            onClick={() => void announceRelease()}
          >
            {t('Tôi vừa phát hành bản mới', 'I just released a new version')}
          </Button>
        )
        : <p className={styles.small}><NextRelease app={app} /></p>}
    </Card>
  )
}

/**
 * A missing version becomes an empty string, so that the word "undefined" never reaches the
 * sentence. The owner's note follows on a new line, and an absent or empty note adds no line at
 * all.
 */
function LatestRelease({ app: { releaseVersion = '', releasedAt, releaseConfirms, releasePoints, releaseNote } }: { app: AppListing }) {
  const t = useText()
  const time = formatDayMonthTime(releasedAt)
  return (
    <>
      {t(
        `Bản ${releaseVersion} · ${time} · ${releaseConfirms} tester đã xác nhận cập nhật (+${releasePoints}/người).`,
        `Version ${releaseVersion} · ${time} · ${releaseConfirms} testers confirmed the update (+${releasePoints} each).`,
      )}
      {releaseNote !== undefined && releaseNote !== '' && `\n${releaseNote}`}
    </>
  )
}

function NextRelease({ app: { status, nextReleaseAt, releaseCooldownMinutes } }: { app: AppListing }) {
  const t = useText()
  // Checked before the time, because waiting would not help an app that is not active: it has to
  // accept testers first.
  if (status !== 'active') {
    return t('Chỉ khai được khi app đang nhận tester.', 'You can only announce while the app is accepting testers.')
  }
  const time = formatDayMonthTime(nextReleaseAt)
  const next = t(`Khai lần tới từ ${time}.`, `Next announcement from ${time}.`)
  // The cooldown text can be undefined. Filtering it out first keeps join from leaving a stray
  // space after the sentence.
  return [next, releaseCooldownText(t, releaseCooldownMinutes)].filter((text) => text !== undefined).join(' ')
}
