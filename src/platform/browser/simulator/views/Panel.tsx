/*
 * Builds the side panel from four sections that act on the phone's shared state: apps, gallery,
 * messages and device. The sections hold almost no state of their own. They subscribe to the
 * shared observables and call the functions that change them, so a press here takes the same path
 * as the same event elsewhere in the simulator. Only the text fields keep what is typed.
 */
import { useEffect, useLayoutEffect, useRef, useState, type FormEvent } from 'react'
import { mapWithConcurrency } from '../../../../core/concurrency.ts'
import { takeAppScreenshot, turnAppPage, type ScreenshotOptions } from '../capture.ts'
import { penFor } from '../drawing/pen.ts'
import { drawIcon } from '../drawing/pictures.ts'
import { clearGallery, gallery } from '../gallery.ts'
import { listings, loadListing } from '../listing.ts'
import { openLinkInApplication } from '../messages.ts'
import { receivePush } from '../push.ts'
import {
  lastLaunch, launchPackage, phoneState, replacePhone, screen, setSoundOn, type InstalledPackage,
} from '../state.ts'
import { Thumbnail } from './Thumbnail.tsx'
import { useObservable } from './useObservable.ts'

/** The tools of whoever tries the application: nothing here belongs to the application. */
export function Panel({ onClose }: { onClose: () => void }) {
  return (
    <aside className="panel" aria-label="Phone tools">
      <header>
        <h1>Simulated phone</h1>
        <button aria-label="Hide the phone tools" onClick={onClose}>✕</button>
      </header>
      <p className="about">Stands in for what a browser lacks. Not part of Quorvel.</p>
      <Apps />
      <Gallery />
      <Messages />
      <Device />
    </aside>
  )
}

function Apps() {
  const apps = Object.values(useObservable(phoneState).packages).sort((a, b) => a.label.localeCompare(b.label))
  // Joined into one string because effects compare dependencies by identity, and the array is new
  // at each render. Sorted by name again, since the order by label shifts when a package is
  // renamed, which would start the effect for nothing.
  const names = apps.map(({ packageName }) => packageName).sort().join()
  useEffect(() => {
    // Names and icons are those that the application's lists show, too.
    const unknown = names.split(',').filter((name) => name !== '' && !Object.hasOwn(listings.get(), name))
    // At most four listings load at a time.
    void mapWithConcurrency(unknown, 4, loadListing)
  }, [names])
  return (
    <section>
      <h2>Installed apps</h2>
      {apps.length === 0 && <p>None yet. Quorvel opens the store for you, or open it here.</p>}
      <ul className="apps">
        {apps.map((app) => (
          <li key={app.packageName}>
            <AppIcon app={app} />
            <span>{app.label}<small>{app.versionName} ({app.versionCode})</small></span>
            <button aria-label={`Open ${app.label}`} onClick={() => launchPackage(app.packageName)}>Open</button>
            <button aria-label={`Store page of ${app.label}`} onClick={() => screen.set({ kind: 'store', packageName: app.packageName })}>Store</button>
          </li>
        ))}
      </ul>
      <EntryForm
        label="Package name" example="com.example.notes" action="Open store"
        onEnter={(packageName) => screen.set({ kind: 'store', packageName })}
      />
      <button className="wide" onClick={() => screen.set({ kind: 'home' })}>Home screen</button>
    </section>
  )
}

function AppIcon({ app }: { app: InstalledPackage }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const listing = useObservable(listings)[app.packageName]
  // The listing is not passed to the drawing but is a dependency all the same: when it arrives,
  // the icon is painted again. The canvas keeps its old pixels between runs, hence the clearing
  // first.
  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d')
    context?.clearRect(0, 0, 72, 72)
    if (context) drawIcon(penFor(context), app.packageName, app.label, 0, 0, 72)
  }, [app.packageName, app.label, listing])
  return <canvas ref={canvas} width={72} height={72} />
}

/**
 * In milliseconds. The picture from yesterday is 26 * 60 of these back, which is 26 hours: longer
 * than any day, even one of 25 hours when the clocks change, so its date is never today's.
 */
const minutes = 60_000

function Gallery() {
  const pictures = useObservable(gallery)
  const launch = useObservable(lastLaunch)

  // The page turns only after the screenshot has finished, so the picture shows the page as it was
  // when the button was pressed.
  async function make(options: ScreenshotOptions) {
    await takeAppScreenshot(options)
    turnAppPage()
  }

  // Worked out at the press, not at render. A launch at 12:00 gives 11:55; without any launch it
  // is five minutes before now.
  const beforeLaunch = () => new Date((launch?.launchedAt ?? Date.now()) - 5 * minutes)
  return (
    <section>
      <h2>Gallery</h2>
      {pictures.length === 0
        ? <p>Open an app and take a screenshot there. Test pictures show what Quorvel refuses:</p>
        : <ul className="strip">{pictures.slice(0, 8).map((picture) => <li key={picture.name}><Thumbnail picture={picture} /></li>)}</ul>}
      <div className="buttons">
        <button onClick={() => void make({ note: 'Yesterday', takenAt: new Date(Date.now() - 26 * 60 * minutes) })}>Taken yesterday</button>
        <button onClick={() => void make({ note: 'Edited', software: 'Photo Editor 3.1' })}>Edited picture</button>
        <button onClick={() => void make({ note: 'Too early', takenAt: beforeLaunch() })}>Taken before the launch</button>
        <button disabled={pictures.length === 0} onClick={() => void clearGallery()}>Clear</button>
      </div>
    </section>
  )
}

/**
 * A test push goes through the same entry as one from the backend. With the application in front
 * its listeners get it and no banner appears; with the home screen in front the banner comes
 * first.
 */
function Messages() {
  return (
    <section>
      <h2>Links and push messages</h2>
      <EntryForm label="Link" example="quorvel://council" action="Open link" onEnter={openLinkInApplication} />
      <EntryForm
        label="Page that the push message opens" example="/notifications" action="Send push"
        onEnter={(route) => receivePush({ title: 'Test message', body: `Opens ${route}`, data: { route } })}
      />
    </section>
  )
}

function EntryForm(props: { label: string; example: string; action: string; onEnter: (text: string) => void }) {
  const [text, setText] = useState('')
  function submit(event: FormEvent) {
    // Without this the browser would submit the form by loading a new document into the frame, and
    // the phone's views would be gone.
    event.preventDefault()
    // Blank input does nothing, and spaces around the text are cut off: " /notifications " is
    // passed on as "/notifications". The field keeps its text, so the same entry can be sent
    // again.
    if (text.trim() !== '') props.onEnter(text.trim())
  }
  return (
    <form onSubmit={submit}>
      <input aria-label={props.label} placeholder={props.example} value={text} onChange={(event) => setText(event.target.value)} />
      <button>{props.action}</button>
    </form>
  )
}

function Device() {
  const { androidId, soundOn } = useObservable(phoneState)

  // The new phone is set first, which also stores it, and the reload waits until the gallery is
  // cleared. This code runs in the application's window although its views are in a frame, so the
  // reload restarts the application too, now with the other identifier.
  async function startAnotherPhone() {
    replacePhone()
    await clearGallery()
    window.location.reload()
  }

  return (
    <section>
      <h2>Device</h2>
      <label className="setting">
        <input type="checkbox" checked={soundOn} onChange={(event) => setSoundOn(event.target.checked)} />
        Sound on
      </label>
      <p>Identifier <code>{androidId}</code></p>
      <button className="wide" onClick={() => void startAnotherPhone()}>Use another phone</button>
    </section>
  )
}
