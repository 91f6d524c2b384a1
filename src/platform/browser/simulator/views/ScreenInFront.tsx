/*
 * Puts the right view over the application for the current screen. Dialogs and pickers are
 * ordinary elements, while the other screens are painted on a canvas with transparent buttons laid
 * over it. The painting returns the places that can be pressed, and these become the buttons, so
 * picture and controls come from the same call. Screenshots render the same kind of drawing again
 * instead of copying the canvas.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { keepScreenshot } from '../capture.ts'
import { penFor, screenSize, type Hotspot } from '../drawing/pen.ts'
import { appPage } from '../drawing/runningApp.ts'
import { listings, loadListing } from '../listing.ts'
import { drawingOf } from '../screenDrawing.ts'
import { findPackage, phoneState, returnToApplication, screen, uninstallPackage, type Screen } from '../state.ts'
import { AccountPicker } from './AccountPicker.tsx'
import { Picker } from './Picker.tsx'
import { useObservable } from './useObservable.ts'

/** What covers the application: another app, the store, the system's screens. */
export function ScreenInFront({ onShowTools }: { onShowTools: (() => void) | undefined }) {
  const current = useObservable(screen)
  if (current.kind === 'uninstall') return <UninstallDialog packageName={current.packageName} />
  if (current.kind === 'picker') return <Picker multiple={current.multiple} />
  if (current.kind === 'accounts') return <AccountPicker />
  return <DrawnScreen current={current} onShowTools={onShowTools} />
}

const titleOf = (current: Screen): string => {
  switch (current.kind) {
    case 'app': return findPackage(current.packageName)?.label ?? current.packageName
    case 'store': return 'App store'
    case 'settings': return 'App info'
    case 'camera': return 'Camera'
    default: return 'Home screen'
  }
}

function DrawnScreen({ current, onShowTools }: { current: Screen; onShowTools: (() => void) | undefined }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const [hotspots, setHotspots] = useState<readonly Hotspot[]>([])
  // Counts screenshots instead of noting that there was one: the number is part of the keys below,
  // so each screenshot mounts a new flash and a new notice.
  const [saved, setSaved] = useState(0)
  // These three values are only dependencies of the painting below. The drawing reads the state
  // itself, but the canvas would stay as it was if nothing here subscribed to the changes.
  const packages = useObservable(phoneState)
  const page = useObservable(appPage)
  const listing = useObservable(listings)

  useEffect(() => {
    // The page is painted at once with what is known; the listing, when it arrives, causes another
    // painting.
    if (current.kind === 'store') void loadListing(current.packageName)
  }, [current])

  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d')
    const draw = drawingOf(current)
    if (!context || !draw) return
    // Sets the scale outright. Calling scale() here would multiply it again at each repaint, as
    // the context keeps its transform.
    context.setTransform(screenSize.scale, 0, 0, screenSize.scale, 0, 0)
    // A drawing that returns no places to press clears those of the screen before.
    setHotspots(draw(penFor(context)) ?? [])
  }, [current, packages, page, listing])

  async function takeScreenshot() {
    // Made anew at the press, so that the picture shows the state and time of that moment.
    const draw = drawingOf(current)
    if (!draw) return
    await keepScreenshot(draw)
    setSaved((count) => count + 1)
  }

  // Drawings use unscaled units, and only the canvas has the scaled number of pixels. The buttons
  // are placed in percent, so they stay on their spots at whatever size the display is shown: with
  // a width of 360, an x of 90 becomes 25%.
  const { width, height, scale } = screenSize
  return (
    <main className="stage" aria-label={titleOf(current)}>
      <div className="display">
        <canvas ref={canvas} width={width * scale} height={height * scale} />
        {hotspots.map(({ label, x, y, width: w, height: h, press }) => (
          <button
            key={`${label} ${x} ${y}`}
            className="hotspot"
            aria-label={label}
            style={{
              left: `${x / width * 100}%`, top: `${y / height * 100}%`,
              width: `${w / width * 100}%`, height: `${h / height * 100}%`,
            }}
            onClick={press}
          />
        ))}
        {saved > 0 && <div key={saved} className="flash" />}
      </div>
      <nav className="bar">
        <button onClick={returnToApplication}>‹ Back to Quorvel</button>
        {current.kind !== 'camera' && <button onClick={() => void takeScreenshot()}>Take screenshot</button>}
        {onShowTools && <button onClick={onShowTools}>Tools</button>}
      </nav>
      <p className="notice" role="status" key={`notice ${saved}`}>{saved > 0 && 'Screenshot saved to the gallery'}</p>
    </main>
  )
}

function UninstallDialog({ packageName }: { packageName: string }) {
  // A package that is not installed is shown by its name, and removing it leaves the others as
  // they are.
  const label = findPackage(packageName)?.label ?? packageName
  return (
    <main className="stage dimmed">
      <div className="dialog" role="alertdialog" aria-label={`Uninstall ${label}`}>
        <h2>{label}</h2>
        <p>Do you want to uninstall this app?</p>
        <div className="choices">
          <button onClick={returnToApplication}>Cancel</button>
          <button onClick={() => { uninstallPackage(packageName); returnToApplication() }}>OK</button>
        </div>
      </div>
    </main>
  )
}
