/*
 * Shows the effects side by side under titles, in several sizes, levels or states, so that they
 * can be compared by eye. The examples that react to a tap are components of their own and keep
 * their own state, so a tap renders that example again and not the whole page. Looping progress is
 * made here and handed down as an object that the painters read while they draw; React state
 * decides what is mounted and which variant is shown.
 */
import { type ReactNode, useState } from 'react'
import chestClosed from '../../assets/images/chest_closed.webp'
import chestOpened from '../../assets/images/chest_opened.webp'
import hammerBlue from '../../assets/images/hammer_blue.webp'
import { observable } from '../../core/observable.ts'
import { Button } from '../controls/Button.tsx'
import { AnimatedProgressBar } from './AnimatedProgressBar.tsx'
import { AspectCroppedImage } from './AspectCroppedImage.tsx'
import { CandleLightView } from './CandleLightView.tsx'
import { ChestHalo, ChestRays } from './ChestLights.tsx'
import { ChipInBackground } from './ChipInBackground.tsx'
import { ChipInBorder } from './ChipInBorder.tsx'
import { FlameView } from './FlameView.tsx'
import styles from './Gallery.module.css'
import { GiftSongFace } from './GiftSongFace.tsx'
import { GlowingNameText } from './GlowingNameText.tsx'
import { GlowPhaseScope } from './GlowPhaseScope.tsx'
import { GoldBarCountBadge } from './GoldBarCountBadge.tsx'
import { HammerGlow } from './HammerGlow.tsx'
import { ChipFlipScope, IceCreamChipIcon } from './IceCreamChipIcon.tsx'
import { LoopingAnimation, PulsingFade } from './LoopingAnimation.tsx'
import { PointsSparkle } from './PointsSparkle.tsx'
import { playProgress, useLoopingProgress } from './progress.ts'
import { PulsingDot } from './PulsingDot.tsx'
import { RandomGlitch } from './RandomGlitch.tsx'
import { ReviewFirstToggle } from './ReviewFirstToggle.tsx'
import { ShimmerSweep } from './ShimmerSweep.tsx'
import { TagShapeBorder } from './TagShapeBorder.tsx'
import { CircuitTraces, EdgeTraces } from './Traces.tsx'
import { VolumeRing } from './VolumeRing.tsx'
import { VouchAmbient } from './VouchAmbient.tsx'

/**
 * Gives an example its heading and a row; what stands in the row is up to the caller.
 */
const Example = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.example}>
    <h3>{title}</h3>
    <div className={styles.row}>{children}</div>
  </section>
)

/**
 * Combines two clocks: a loop of 8 seconds that runs all the time, and an opening of 2.8 seconds
 * that a tap starts. These are the lengths that the chest lights are made for.
 */
function GiftChest() {
  const loop = useLoopingProgress(8000, { smooth: true })
  // Created in the initialiser so that the same observable lasts through all renders. The lights
  // hold on to it, and playProgress writes to it without a render.
  const [opening] = useState(() => observable(0))
  const [isOpen, setIsOpen] = useState(false)
  const size = 200
  function toggle(): void {
    // The constant isOpen keeps its value from this render, so the next line still sees the state
    // before the tap.
    setIsOpen(!isOpen)
    // Played on opening only. Closing takes the lights off the page but doesn't stop a run in
    // progress, as no signal is passed.
    if (!isOpen) void playProgress(opening, 2800)
  }
  // The order of the children matters: the rays come before the picture and the halo after it,
  // which puts them behind and in front of the chest. Both need the size of the picture, because
  // they derive their centre and their margins from it.
  return (
    <button type="button" className={styles.night} style={{ height: 420, placeItems: 'end center' }} onClick={toggle}>
      <span className={styles.stage} style={{ width: size, height: size }}>
        {isOpen && <ChestRays size={size} loop={loop} opening={opening} />}
        <img src={isOpen ? chestOpened : chestClosed} alt="Gift chest" width={size} height={size} />
        {isOpen && <ChestHalo size={size} loop={loop} opening={opening} />}
      </span>
    </button>
  )
}

/**
 * Defined outside the component, so that every render hands the glow the same two objects.
 */
const pivot = { x: 0.185, y: 0.76 }
const head = { x: 0.8, y: 0.84 }

function Hammer() {
  // Counts the taps, and the count serves as the key of the glow. A new key makes React discard
  // the old glow and mount a fresh one, so a tap in the middle of a strike starts over. At 0 there
  // is no glow yet.
  const [strikes, setStrikes] = useState(0)
  return (
    <button type="button" className={styles.night} onClick={() => setStrikes(strikes + 1)}>
      <span className={styles.stage}>
        <img src={hammerBlue} alt="Hammer" width={160} height={88} />
        {strikes > 0 && <HammerGlow key={strikes} pivot={pivot} head={head} colour="77 163 255" direction={1} />}
      </span>
    </button>
  )
}

function Switches() {
  // One switch drives all the examples here, so that their changes can be seen at the same moment.
  // The button and the toggle both flip it, and the bar moves between 0.7 and 0.2.
  const [isOn, setIsOn] = useState(true)
  return (
    <>
      <Button onClick={() => setIsOn(!isOn)}>Turn {isOn ? 'off' : 'on'}</Button>
      <ReviewFirstToggle isOn={isOn} onToggle={() => setIsOn(!isOn)} />
      <GiftSongFace isPlaying={isOn} />
      <PulsingDot isOn={isOn} colour="var(--primary)" />
      <PulsingDot isOn={isOn} colour="var(--primary)" offColour="rgb(35 197 82)" />
      <div style={{ flex: '1 0 100%' }}><AnimatedProgressBar value={isOn ? 0.7 : 0.2} label="Progress" /></div>
    </>
  )
}

/**
 * The first keyframe is the place at rest, the second 5 pixels to the left. Kept outside the
 * component so that the array stays the same object from render to render.
 */
const hand = { transform: ['none', 'translateX(-5px)'] }

/** Every effect in its states, for the people who build screens. */
export function EffectsGallery() {
  // Loops live up here because hooks can't be called inside the examples' markup. The names
  // further down get ranks 1, 5 and 9 from 1 + 4 * index; the last one stands outside the scope,
  // where the glow phase is undefined.
  const sparkle = useLoopingProgress(8000, { smooth: true })
  // A minute for one turn, the pace that the night sky is laid out for.
  const night = useLoopingProgress(60_000)
  return (
    <>
      <Example title="Shaders: flame, candlelight">
        <FlameView width={20} height={24} level={1} />
        <FlameView width={28} height={34} level={1} />
        <FlameView width={58} height={50} level={1.4} />
        <FlameView width={116} height={100} level={1.4} />
        <div style={{ flex: '1 0 100%' }}><CandleLightView /></div>
      </Example>
      <Example title="Glowing names">
        <GlowPhaseScope>
          {['Nguyễn Văn An', 'Trần Thị Bích', 'Hoàng'].map((name, index) =>
            <GlowingNameText key={name} name={name} rank={1 + 4 * index} suffix=" (you)" tooltip={`Top ${1 + 4 * index}`} />)}
        </GlowPhaseScope>
        <GlowingNameText name="At rest" rank={1} />
      </Example>
      <Example title="Chips and gold bars">
        <ChipFlipScope>{[16, 22, 44].map((size) => <IceCreamChipIcon key={size} size={size} animate />)}</ChipFlipScope>
        <IceCreamChipIcon size={100} animate />
        {[1, 2, 7].map((count) => <GoldBarCountBadge key={count} count={count} />)}
      </Example>
      <Example title="Card with shimmer, glitch and traces">
        <div style={{ flex: 1 }}>
          <RandomGlitch minGap={1} maxGap={3}>
            <ShimmerSweep><div className={styles.card}><EdgeTraces /><span>Buy the admin an ice cream 🍦</span></div></ShimmerSweep>
          </RandomGlitch>
        </div>
        <div className={styles.night}><CircuitTraces /></div>
      </Example>
      <Example title="Switches"><Switches /></Example>
      <Example title="Small ones">
        <TagShapeBorder>15 points</TagShapeBorder>
        {[0.1, 0.5, 1].map((volume) => <VolumeRing key={volume} volume={volume} />)}
        <PulsingFade><span className={styles.notice}>Rejected</span></PulsingFade>
        <span><LoopingAnimation period={600} keyframes={hand} easing="ease-in-out">👈</LoopingAnimation> Tap here</span>
        <AspectCroppedImage src={hammerBlue} crop={{ width: 1, height: 0.5, isFraction: true }} width="80px" height="40px" />
      </Example>
      <Example title="Gift chest (tap)"><GiftChest /></Example>
      <Example title="Hammer (tap)"><Hammer /></Example>
      <Example title="Chip in">
        <div className={styles.night} style={{ flexBasis: 'calc(100% - 40px)', height: 260, borderRadius: 22, margin: 20, overflow: 'visible' }}>
          <ChipInBackground loop={night} />
          <ChipInBorder />
          <span className={styles.points}>+50<PointsSparkle progress={sparkle} /></span>
        </div>
      </Example>
      <Example title="Locked panel">
        <div className={styles.panel}><VouchAmbient animate /></div>
        <div className={styles.panel}><VouchAmbient faint /></div>
      </Example>
    </>
  )
}
