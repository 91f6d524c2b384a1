import { useState } from 'react'
import { ScreenLayer } from '../../ui/controls/ScreenLayer.tsx'
import { RiseAndDropNotice } from '../../ui/effects/RiseAndDropNotice.tsx'
import { useAppStrings, useText } from '../../ui/strings.ts'
import styles from './GiftSongNotes.module.css'

export interface PlayedSong {
  charged: number
  playNumber: number
  /** That of the button's face. */
  place: DOMRect
}

/** What the pill takes above the face. Near the top of the screen it rises less, or nobody could read it. */
const pillReach = 44

/** Of the phone's own bar, which covers what rises into it. */
const statusBarHeight = () => Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue('--safe-top')) || 0

/** Thanks under the button for a while, and above it for a moment what the play has cost. */
export function GiftSongNotes({ song: { charged, playNumber, place } }: { song: PlayedSong }) {
  const strings = useAppStrings()
  const [shown, setShown] = useState({ banner: true, pill: charged > 0 })
  return (
    <ScreenLayer>
      {shown.banner && (
        <RiseAndDropNotice
          duration={10_400} drop place={{ left: 16, right: 16, top: place.bottom + 10 }}
          onDone={() => setShown({ banner: false, pill: false })}
        >
          <GiftBannerCard />
        </RiseAndDropNotice>
      )}
      {shown.pill && (
        <RiseAndDropNotice
          duration={2_200} rise={Math.min(56, Math.max(0, place.top - pillReach - statusBarHeight()))}
          place={{ left: place.left + place.width / 2 - document.body.getBoundingClientRect().left, top: place.top - 6 }}
          onDone={() => setShown({ banner: true, pill: false })}
        >
          <RedPillToast>{strings.giftSongPlayLine(charged, playNumber)}</RedPillToast>
        </RiseAndDropNotice>
      )}
    </ScreenLayer>
  )
}

function GiftBannerCard() {
  const t = useText()
  return (
    <div className={styles.banner}>
      <span>🎁</span>
      <p>
        {t(
          'Món quà do 1 bạn nữ trong Cộng đồng Quorvel gởi tặng và cám ơn các bạn đã Quorvel, đặc biệt là 10 bạn top 10 ❤️',
          'A gift from one of the girls in the Quorvel community — thank you all for Quorveling, especially the top 10 ❤️',
        )}
      </p>
    </div>
  )
}

const RedPillToast = ({ children }: { children: string }) => <p className={styles.pill}>{children}</p>
