import type { ReactNode } from 'react'
import { MdInfoOutline } from 'react-icons/md'
import coin from '../../assets/images/coin.webp'
import gold from '../../assets/images/gold_bar.png'
import { Button } from '../../ui/controls/Button.tsx'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { useText } from '../../ui/strings.ts'
import styles from './leaderboardTitle.module.css'

/** In the app bar above the rankings. */
export function LeaderboardTitleRow() {
  const t = useText()
  const dialogs = useDialogs()
  return (
    <span className={styles.title}>
      <h1 className="title-large two-lines">{t('Xếp hạng Tester', 'Tester Ranking')}</h1>
      <IconButton
        icon={<MdInfoOutline />} label={t('Bảng xếp hạng\nthông tin hướng dẫn', 'Leaderboard\nguide and info')}
        onClick={() => void dialogs.open((close) => <LeaderboardGuide onClose={close} />)}
      />
    </span>
  )
}

function LeaderboardGuide({ onClose }: { onClose: () => void }) {
  const t = useText()
  return (
    <DialogBody
      icon={<MdInfoOutline />}
      title={<span className={styles.lines}>{t('Bảng xếp hạng\nthông tin hướng dẫn', 'Leaderboard\nguide and info')}</span>}
      actions={<Button onClick={() => onClose()}>OK</Button>}
    >
      <ul className={styles.guide}>
        <LeaderboardGuideItem picture="🏆">
          {t(
            'Hạng càng cao trên bảng xếp hạng, app của bạn càng hiện sớm trong danh sách app cần test của mọi người.',
            'The higher you rank on the leaderboard, the earlier your app shows up in everyone’s list of apps to test.',
          )}
        </LeaderboardGuideItem>
        <LeaderboardGuideItem picture={<img src={gold} alt="" width={24} height={24} />}>
          {t(
            'Thỏi vàng: test liên tục dài ngày được thỏi vàng.',
            'Gold bars: test many days in a row to earn gold bars.',
          )}
        </LeaderboardGuideItem>
        <LeaderboardGuideItem picture="🔥">
          {t(
            'Số ngày: chuỗi dài nhất bạn test đủ quota mỗi ngày, không đứt ngày nào.',
            'Days: your longest run of days meeting the daily quota without a break.',
          )}
        </LeaderboardGuideItem>
        <LeaderboardGuideItem picture={<img src={coin} alt="" width={22} height={22} />}>
          {t('Chip ủng hộ app', 'Chips donated to the app')}
        </LeaderboardGuideItem>
        <LeaderboardGuideItem picture="⭐">
          {t(
            'Số ⭐: Mỗi lần nhận xét và đánh giá 5⭐ được chủ app xác nhận.',
            '⭐: each time you review an app and give it 5⭐, confirmed by the app owner.',
          )}
        </LeaderboardGuideItem>
        <LeaderboardGuideItem picture="❤️">
          {t(
            'Số lần bạn được chủ app cám ơn khi đóng góp ý kiến rất giá trị để hoàn thiện app.',
            'How many times app owners thanked you for valuable feedback that helped improve their app.',
          )}
        </LeaderboardGuideItem>
      </ul>
    </DialogBody>
  )
}

const LeaderboardGuideItem = ({ picture, children }: { picture: ReactNode; children: ReactNode }) => (
  <li><span>{picture}</span><p>{children}</p></li>
)
