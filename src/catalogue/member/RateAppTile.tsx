/*
 * Offers a tester the rating dialog, or explains when it will open, or shows nothing. Which of the
 * three applies is read from the app record in a fixed order: the right to review or an existing
 * review first, then the reasons for showing no tile, and last the waiting text. The work behind
 * the tap is done by the rating hook, which gets the page's action runner so that it shares the
 * page's busy state.
 */
import { MdChevronRight, MdOutlineRateReview, MdStar, MdStarBorder } from 'react-icons/md'
import type { AppListing } from '../../records/appListing.ts'
import { isInTestingGroup } from '../../records/appRules.ts'
import { Card } from '../../ui/controls/Card.tsx'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { useText } from '../../ui/strings.ts'
import { useAppPage } from '../appPage.ts'
import styles from './Reviews.module.css'
import { useRateApp } from './useRateApp.ts'

/** For a tester: the way to the rating dialog, or when it opens. */
export function RateAppTile({ app }: { app: AppListing }) {
  const t = useText()
  const { busy, runAppPageAction } = useAppPage()
  const rateApp = useRateApp()
  const { myReview, reviewPoints, reviewMinDays, myStreak } = app
  // Having a review is enough, even where `canReview` is false, so that its author can still open
  // and edit it. `myReview` also picks the icon, title and subtitle, and `rewarded` decides
  // whether the bonus is spoken of as received or still to be earned.
  if (app.canReview || myReview) {
    return (
      <Card flush>
        <ListTile
          icon={myReview ? <MdStar className={styles.star} /> : <MdStarBorder className={styles.open} />}
          title={myReview
            ? t(`Bạn đã đánh giá ${myReview.stars} sao`, `You rated ${myReview.stars} stars`)
            : t('Đánh giá app này', 'Rate this app')}
          subtitle={myReview
            ? myReview.rewarded
              ? t(
                `Đã nhận +${reviewPoints} đánh giá chi tiết. Bấm để sửa.`,
                `You received +${reviewPoints} for a detailed review. Tap to edit.`,
              )
              : t(
                `Bấm để sửa. Đánh giá chi tiết sẽ được thưởng +${reviewPoints}.`,
                `Tap to edit. A detailed review earns +${reviewPoints}.`,
              )
            : t(
              `Chấm 1–5 sao và viết nhận xét. Đánh giá chi tiết sẽ được thưởng +${reviewPoints}.`,
              `Give 1–5 stars and write a review. A detailed review earns +${reviewPoints}.`,
            )}
          trailing={<MdChevronRight />} disabled={busy} onClick={() => void rateApp(app, runAppPageAction)}
        />
      </Card>
    )
  }
  // Reached only without a review and without the right to write one. Someone on the owner's
  // device, or who hasn't installed the app, gets no promise of a later opening.
  if (app.sameDeviceAsOwner || !app.installedByMe) return null
  // This tile has no `onClick`, as it only informs. A testing group gets the fixed text about 15
  // days; anyone else sees their own numbers, so a minimum of 14 and a streak of 5 read "tested
  // for 14 days (currently 5)".
  return (
    <Card flush>
      <ListTile
        icon={<MdOutlineRateReview className={styles.later} />}
        title={t('Đánh giá app', 'Rate the app')}
        subtitle={isInTestingGroup(app)
          ? t('Mở sau khi nhóm hoàn thành 15 ngày.', 'Opens after the group completes 15 days.')
          : t(
            `Mở sau khi bạn test đủ ${reviewMinDays} ngày (đang ${myStreak}). Đánh giá chi tiết sẽ được thưởng +${reviewPoints}.`,
            `Opens after you’ve tested for ${reviewMinDays} days (currently ${myStreak}). A detailed review earns +${reviewPoints}.`,
          )}
      />
    </Card>
  )
}
