/*
 * Keeps the pictures in an observable list and mirrors them in IndexedDB. Adding and clearing
 * change the list first and the database after, so the gallery also works, until a reload, where
 * no database opens.
 */
import { observable } from '../../../core/observable.ts'

/** The pictures on the simulated phone. They outlive a reload, as they would on a phone. */
export interface GalleryPicture {
  name: string
  takenAt: number
  addedAt: number
  /** What makes the picture special, for the person who tests with it. */
  note: string
  file: Blob
}

/**
 * Limits the list, and the stored pictures that drop out of it are deleted.
 */
const kept = 30

export const gallery = observable<readonly GalleryPicture[]>([])

/**
 * Keeps the promise, not the database, so calls made while it opens share one request.
 */
let database: Promise<IDBDatabase | undefined> | undefined

function openDatabase(): Promise<IDBDatabase | undefined> {
  database ??= new Promise((resolve) => {
    if (typeof indexedDB === 'undefined') return resolve(undefined)
    const request = indexedDB.open('simulated-phone', 1)
    request.onupgradeneeded = () => request.result.createObjectStore('gallery', { keyPath: 'name' })
    request.onsuccess = () => resolve(request.result)
    // Failure gives undefined instead of an error, and callers then skip storage.
    request.onerror = () => resolve(undefined)
  })
  return database
}

export async function loadGallery(): Promise<void> {
  const store = (await openDatabase())?.transaction('gallery').objectStore('gallery')
  if (!store) return
  const stored = await new Promise<GalleryPicture[]>((resolve) => {
    const request = store.getAll()
    request.onsuccess = () => resolve(request.result as GalleryPicture[])
    request.onerror = () => resolve([])
  })
  // Read only after the waiting, so pictures added meanwhile stay and win over stored ones of the
  // same name.
  const added = gallery.get()
  const earlier = stored.filter(({ name }) => !added.some((picture) => picture.name === name))
  gallery.set([...added, ...earlier.sort((a, b) => b.addedAt - a.addedAt)])
}

export async function addToGallery(picture: GalleryPicture): Promise<void> {
  const others = gallery.get().filter(({ name }) => name !== picture.name)
  gallery.set([picture, ...others].slice(0, kept))
  const store = (await openDatabase())?.transaction('gallery', 'readwrite').objectStore('gallery')
  store?.put(picture)
  // The new picture takes one place, so the others keep 29.
  for (const { name } of others.slice(kept - 1)) store?.delete(name)
}

export async function clearGallery(): Promise<void> {
  gallery.set([])
  ;(await openDatabase())?.transaction('gallery', 'readwrite').objectStore('gallery').clear()
}
