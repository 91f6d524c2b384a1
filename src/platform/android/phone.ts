/*
 * Gives the application its Android phone: an object whose members mostly pass their arguments to
 * the host and unwrap the `value` of its answer. Loading the module already acts: it fits the page
 * into the window and subscribes to the host's foreground and back events. Foreground state and
 * back listeners are kept here and shared by whoever subscribes later. Pictures and other bytes
 * cross the bridge as base64 text, so they are converted on their way out and back.
 */
import { CapacitorHttp } from '@capacitor/core'
import { isObject } from '../../core/json.ts'
import { observable } from '../../core/observable.ts'
import { googleAccountErrorOf } from '../googleAccount.ts'
import type { Phone } from '../phone.ts'
import { pickPictureFiles } from '../pickFiles.ts'
import { bytesFromBase64, bytesToBase64 } from './base64.ts'
import { host, hostEvent } from './host.ts'
import { push } from './push.ts'
import { openStorage } from './storage.ts'
import { fitIntoWindow } from './window.ts'

fitIntoWindow()

const onSharedText = hostEvent('sharedText')

const foreground = observable(true)
hostEvent('foreground')(foreground.set)

/** Screens that stand in the place of all pages don't listen: there the button leaves the application. */
const backListeners = new Set<() => boolean>()
// Listeners are asked in the order they were added, and the first to return true ends the round.
// The copy keeps the round steady when a listener removes itself meanwhile.
hostEvent('back')(() => {
  if (![...backListeners].some((listener) => listener())) void host.leave()
})

/**
 * Holds the promise rather than the link: callers that come before the answer share one request,
 * and a start without a link isn't asked about again.
 */
let launchLink: Promise<string | undefined> | undefined

/** The members of the device channel's maps that hold bytes. */
const byteMembers = ['bytes', 'icon', 'image']

/**
 * Looks at the top level only: bytes in a nested object or an array pass unconverted.
 */
const withMembers = (value: unknown, convert: (member: unknown) => unknown): unknown => isObject(value)
  ? Object.fromEntries(Object.entries(value).map(([key, member]) => [key, byteMembers.includes(key) ? convert(member) : member]))
  : value

const toBridge = (args: Record<string, unknown>) =>
  withMembers(args, (member) => (member instanceof Uint8Array ? bytesToBase64(member) : member)) as Record<string, unknown>
/**
 * Goes by the member's name alone, so the host must not answer with ordinary text under one of
 * these names.
 */
const fromBridge = (value: unknown) =>
  withMembers(value, (member) => (typeof member === 'string' ? bytesFromBase64(member) : member))

export const phone: Phone = {
  platform: 'android',

  callDevice: async (method, args = {}) => fromBridge((await host.callDevice({ method, args: toBridge(args) })).value),
  onSharedText: (listener) => onSharedText((share) => listener(fromBridge(share))),

  openStorage,

  packageInfo: async () => (await host.packageInfo()).value,
  buildInfo: async () => (await host.buildInfo()).value,
  languages: () => navigator.languages,

  isForeground: foreground.get,
  onForegroundChange: foreground.subscribe,

  // More than one part of the application looks at it; the host gives it once.
  launchLink: () => launchLink ??= host.launchLink().then(({ value }) => value),
  onLink: hostEvent('link'),
  // A set keeps the same function once, however often it is added, and the first removal takes it
  // out.
  onBackButton: (listener) => {
    backListeners.add(listener)
    return () => void backListeners.delete(listener)
  },
  allowLandscape: (isAllowed) => host.allowLandscape({ value: isAllowed }),

  // The file dialog of the web view hands over the files themselves, EXIF included.
  pickPictures: pickPictureFiles,
  push,
  pickGoogleAccount: (clientId) => host.pickGoogleAccount({ clientId }).then(
    ({ value }) => value,
    (rejection: unknown) => { throw googleAccountErrorOf(rejection) },
  ),
  forgetGoogleAccount: () => host.forgetGoogleAccount(),
  openExternally: async (address) => (await host.openExternally({ address })).value,
  copyText: (text) => host.copyText({ text }),
  copiedText: async () => (await host.copiedText()).value ?? '',

  recogniseText: async (picture) => (await host.recogniseText({ picture: bytesToBase64(picture) })).value,

  async readStorePage({ address, headers }) {
    const { status, data } = await CapacitorHttp.get({
      url: address, headers, responseType: 'text', connectTimeout: 12_000, readTimeout: 12_000,
    })
    // The status is handed on for the caller to judge; a body that isn't text counts as an empty
    // page.
    return { status, html: typeof data === 'string' ? data : '' }
  },
  async readPicture(address) {
    const { status, data } = await CapacitorHttp.get({
      url: address, responseType: 'arraybuffer', connectTimeout: 20_000, readTimeout: 20_000,
    })
    // Thrown here, so that the body of an error answer isn't decoded as a picture.
    if (status !== 200) throw new Error(`HTTP ${status}`)
    // On a phone, Capacitor delivers an `arraybuffer` answer as base64 text.
    return bytesFromBase64(String(data))
  },

  giveHaptic: (kind) => void host.giveHaptic({ kind }),
  playNotificationSound: async (address, volume) => (await host.playNotificationSound({ address, volume })).value,
}
