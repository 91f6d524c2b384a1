/*
 * Runs the page's `phone` module against the Android host's own Java classes, with the Capacitor
 * bridge between them replaced by a pipe to a Java process. The tests act from both ends: they
 * call `phone` as the page does, and through `java.tell` they play the user and the system, then
 * read with `opened` what the host did on the screen. One Java process serves the whole suite
 * while the page is loaded anew before each test, so a test that changes the version, the disk or
 * the memory puts it back.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import type { Phone } from '../phone.ts'
import { hasJava, startJavaHost } from './javaHost.ts'

type JavaHost = ReturnType<typeof startJavaHost>

/**
 * `vi.mock` is lifted above the imports, and what its factory uses must be there by then; hence
 * `vi.hoisted`. The Java process doesn't exist yet at that time, so `beforeAll` fills in
 * `state.java`, and it is looked up when a call is made. The proxy turns whatever method name the
 * page uses into a command for Java, so a new method of the host needs no change here.
 */
const bridge = vi.hoisted(() => {
  const listeners = new Map<string, (data: unknown) => void>()
  const state: { java?: JavaHost } = {}
  const plugin = new Proxy({}, {
    get: (_target, method: string) => method === 'addListener'
      ? (event: string, listener: (data: unknown) => void) => {
          // The map keeps one listener for an event, the latest. That is enough because
          // `hostEvent` subscribes once and spreads the event among its own listeners.
          listeners.set(event, listener)
          return state.java?.tell('listen', event)
        }
      : (value?: object) => state.java?.call(method, value),
  })
  return { listeners, state, plugin }
})
const http = vi.hoisted(() => ({ get: vi.fn() }))
vi.mock('@capacitor/core', () => ({ registerPlugin: () => bridge.plugin, CapacitorHttp: http }))

const main = { action: 'android.intent.action.MAIN' }
const view = (link: string) => ({ action: 'android.intent.action.VIEW', link })
/**
 * The type stays `image/png` even without a picture; a test that needs another type or a size
 * spreads it over the result.
 */
const share = (text: string, picture?: string) => ({
  action: 'android.intent.action.SEND', type: 'image/png', picture,
  extras: { 'android.intent.extra.TEXT': text, 'android.intent.extra.SUBJECT': 'Notes' },
})
const notes = { package: 'com.example.notes' }

if (!hasJava) console.warn('There is no javac 17: the Android host is neither compiled nor tested.')

describe.skipIf(!hasJava)('the Android host', () => {
  let java: JavaHost
  let phone: Phone

  /** The system starts the application, and its page loads. */
  async function start(intent: object = main): Promise<void> {
    await java.tell('start', intent)
    bridge.listeners.clear()
    // Without the reset, the import would return the module already loaded, whose `hostEvent`
    // believes itself connected and wouldn't subscribe again after the listeners were cleared. A
    // fresh module also forgets what the former page remembered, as a real page load does.
    vi.resetModules()
    phone = (await import('./phone.ts')).phone
  }
  /** What happened on the screen since it was last asked. */
  const opened = () => java.tell('opened')

  beforeAll(() => {
    java = startJavaHost()
    bridge.state.java = java
    // The listener is looked up when the event arrives, so this one connection serves the pages of
    // all tests. An event for which the current page has no listener is dropped here. The long
    // time limit covers the compilation.
    java.onEvent((event, data) => bridge.listeners.get(event)?.(data))
  }, 120_000)
  afterAll(() => java.stop())
  // Asking `opened` last empties the list, so that a test sees nothing of the start and the
  // installation.
  beforeEach(async () => {
    await start()
    await java.tell('install', { ...notes, label: 'Notes', version: '1.2' })
    await opened()
  }, 30_000)

  // Each row holds a method, its answer and the screens it opens. The version code 7 and the
  // update time aren't part of the `install` command above; they come from the Java side.
  test.each([
    ['isInstalled', true, []],
    ['installedVersion', { versionName: '1.2', versionCode: 7, lastUpdateTime: 1_700_000_000_000 }, []],
    ['installedApp', { label: 'Notes', icon: new TextEncoder().encode('icon') }, []],
    ['launchApp', true, ['android.intent.action.MAIN null in com.example.notes']],
    ['uninstallApp', true, ['android.intent.action.DELETE package:com.example.notes']],
    ['openAppDetails', true, ['android.settings.APPLICATION_DETAILS_SETTINGS package:com.example.notes']],
    ['openPlayStore', true, ['android.intent.action.VIEW market://details?id=com.example.notes in com.android.vending']],
    ['openChrome', false, []],
    ['phoneSoundOn', true, []],
    ['cronetInstall', false, []],
    ['androidId', '0123456789abcdef', []],
    ['takeSharedText', undefined, []],
  ] as const)('%s', async (method, answer, screens) => {
    expect(await phone.callDevice(method, notes)).toEqual(answer)
    // Checked even where nothing is expected, so a method that answers correctly but opens a
    // screen on the way fails.
    expect(await opened()).toEqual(screens)
  })

  test('what is not installed is told apart from what nobody can tell', async () => {
    const unknown = { package: 'com.example.unknown' }
    // An unknown package is an ordinary answer, false or undefined, while a missing argument or an
    // unknown method is an error. The page can thus tell "not there" from "couldn't ask".
    for (const method of ['isInstalled', 'launchApp', 'uninstallApp', 'openAppDetails'] as const) {
      expect(await phone.callDevice(method, unknown)).toBe(false)
      await expect(phone.callDevice(method)).rejects.toThrow('No argument package')
    }
    expect(await phone.callDevice('installedVersion', unknown)).toBeUndefined()
    expect(await phone.callDevice('installedApp', unknown)).toBeUndefined()
    await expect(phone.callDevice('selfDestruct' as 'androidId')).rejects.toThrow('no method selfDestruct')
    expect(await opened()).toEqual([])
  })

  test('a phone plays sounds unless its ringer or its media are silent', async () => {
    // Either silence is enough: ringer 1 is silent despite volume 5, and volume 0 is silent
    // despite ringer 2. The audible row stands last, which leaves the shared process with its
    // sound on.
    for (const [ringer, mediaVolume, isOn] of [[1, 5, false], [2, 0, false], [2, 1, true]]) {
      await java.tell('ringer', ringer)
      await java.tell('mediaVolume', mediaVolume)
      expect(await phone.callDevice('phoneSoundOn')).toBe(isOn)
    }
  })

  test('a picture reaches the gallery; only old versions ask for a permission first', async () => {
    // The first bytes decide what a picture is, not its name: 0x89 0x50 begins a PNG and 0xFF 0xD8
    // a JPEG. So `photo` is stored as `photo.jpg`, `again.png` becomes `again.jpg`, and the HTML
    // text is rejected although it is called `page.png`.
    const png = new Uint8Array([0x89, 0x50])
    const save = (name: string, bytes = png) => phone.callDevice('saveImage', { bytes, name })
    expect(await save('new.png')).toBe(true)
    expect(await save('photo', new Uint8Array([0xFF, 0xD8]))).toBe(true)
    await expect(save('page.png', new TextEncoder().encode('<html>'))).rejects.toThrow('no picture')
    expect(await opened()).toEqual([])

    // From here the phone is an old one. The first save asks and is refused, the second asks and
    // is granted, and the third finds the permission given. That makes two questions for three
    // saves.
    await java.tell('version', 28)
    expect(await save('refused.png')).toBe(false)
    await java.tell('willing', true)
    expect(await save('granted.png')).toBe(true)
    expect(await save('again.png', new Uint8Array([0xFF, 0xD8]))).toBe(true)
    expect(await opened()).toEqual(['permission gallery', 'permission gallery'])
    await java.tell('version', 36)

    // A full disk rejects, whereas a refused permission answers false. The list of files below
    // also shows that the failed save leaves no entry: `lost.png` is missing from it, like
    // `refused.png` and `page.png`.
    await java.tell('full', true)
    await expect(save('lost.png')).rejects.toThrow('No space left')
    await java.tell('full', false)
    expect(await java.tell('files')).toEqual(
      ['new.png image/png', 'photo.jpg image/jpeg', 'granted.png image/png', 'again.jpg image/jpeg']
        .map((file) => `content://media/images/Pictures/Quorvel/${file}`),
    )
    await expect(phone.callDevice('saveImage', { name: 'empty.png' })).rejects.toThrow('No argument bytes')
  })

  test('what the page keeps outlasts the application at once, and what the web view kept moves over once', async () => {
    const [session, theme, answer] = ['sb-host-auth-token', 'quorvel.theme_mode', 'quorvel.disk_cache.my_apps']
    // The session's text has quotes, a letter outside ASCII and a backslash, so it shows whether
    // texts cross the bridge and the disk unchanged.
    const former = { [session]: '{"name":"Ánh\\n"}', [theme]: '"dark"', [answer]: '{}' }
    const fillPage = () => Object.entries(former).forEach(([key, text]) => localStorage.setItem(key, text))
    fillPage()
    const first = await phone.openStorage()
    // `getItem` is handed over as a bare function, so it has to work without `this`. The cached
    // answer isn't taken over: the storage knows nothing of it, and it stays behind in
    // `localStorage`.
    expect([session, theme, answer].map(first.getItem)).toEqual([former[session], '"dark"', null])
    expect(Object.keys(localStorage)).toEqual([answer])

    await first.removeItem(session)
    await first.setItem(theme, '"light"')
    // The web view hadn't written yet that its texts are gone.
    fillPage()
    // The new start finds the old texts in `localStorage` once more. They must not win over what
    // was kept since: the removed session stays removed, the theme stays light, and the stale
    // copies are cleared away again.
    await start()
    const next = await phone.openStorage()
    expect([session, theme].map(next.getItem)).toEqual([null, '"light"'])
    expect(Object.keys(localStorage)).toEqual([answer])

    // A text that can't reach the disk has to reject, so that the page doesn't take it for kept.
    await java.tell('full', true)
    await expect(next.setItem(theme, '"dark"')).rejects.toThrow("can't keep")
    await java.tell('full', false)
  })

  test('each link is given once: the one of the start when the page asks, later ones as they come', async () => {
    await start(view('quorvel://hub'))
    // This link comes before the page has asked, and it replaces the one of the start, so `hub`
    // isn't given at all. Asking twice yields the same link.
    await java.tell('intent', view('quorvel://rules'))
    expect([await phone.launchLink(), await phone.launchLink()]).toEqual(['quorvel://rules', 'quorvel://rules'])

    // Nobody listens yet when this link arrives. It has to wait for `onLink` and come ahead of the
    // next one.
    await java.tell('intent', view('quorvel://app/1'))
    const links: string[] = []
    phone.onLink((link) => links.push(link))
    // The list is checked right after this without waiting, which works because the event reaches
    // the page before the answer to `tell` does.
    await java.tell('intent', view('quorvel://app/2'))
    expect(links).toEqual(['quorvel://app/1', 'quorvel://app/2'])

    // The system repeats the old intent when the application is reopened from the recent ones or
    // restored. Its link has been dealt with before and must not be followed again.
    for (const repeated of [{ isFromRecents: true }, { isRestored: true }]) {
      await start({ ...view('quorvel://hub'), ...repeated })
      expect(await phone.launchLink()).toBeUndefined()
    }
  })

  test('when the process of the page ends, the application starts anew, unless it would go on so', async () => {
    // The rows build on each other, as the time since the earlier end counts. The second end comes
    // 9,999 after the first, which is too soon for another new start; the third comes 55,001 after
    // the second and is recovered again.
    for (const [time, isRecovered] of [[5_000, true], [14_999, false], [70_000, true]]) {
      await java.tell('time', time)
      expect(await java.tell('pageEnds')).toBe(isRecovered)
      expect(await opened()).toEqual(isRecovered ? ['the application anew'] : [])
    }
  })

  test('a share waits for the page, and never hands out files of the application itself', async () => {
    const picture = new TextEncoder().encode('picture')
    await start(share('early', 'content://gallery/1'))
    expect(await phone.callDevice('takeSharedText')).toEqual({ text: 'early', subject: 'Notes', image: picture, mime: 'image/png' })
    // The share is handed over once; a second request must not repeat it.
    expect(await phone.callDevice('takeSharedText')).toBeUndefined()

    const shares: unknown[] = []
    phone.onSharedText((each) => shares.push(each))
    // Three ways to name a file of the application itself: by its path, by its own provider, and
    // by that provider with `10@` before the name, which a plain comparison of names would miss.
    // The text of such a share still arrives, without an `image`.
    const ownFiles = [
      'file:///data/data/com.pelnora.quorvel12/session', 'content://com.pelnora.quorvel12.fileprovider/session',
      'content://10@com.pelnora.quorvel12.fileprovider/session',
    ]
    for (const [index, address] of ownFiles.entries()) {
      await java.tell('intent', share('later', address))
      await vi.waitFor(() => expect(shares).toHaveLength(index + 1))
    }
    expect(shares).toEqual(ownFiles.map(() => ({ text: 'later', subject: 'Notes', mime: 'image/png' })))
  })

  test('only the text is left of a share whose picture is too large, or is none', async () => {
    const shares: unknown[] = []
    // Shares come as events after the page has asked for the first one, so the page asks before it
    // listens.
    await phone.callDevice('takeSharedText')
    phone.onSharedText((each) => shares.push(each))
    const picture = share('text', 'content://gallery/1')
    // Three reasons to drop the picture follow: 9 MiB is too large in itself, `text/plain` is no
    // picture, and 10,000 bytes are too many when the memory is down to 5,000. Each share is
    // awaited before the next is sent, which keeps their order certain.
    await java.tell('intent', { ...picture, size: 9 * 1024 * 1024 })
    await vi.waitFor(() => expect(shares).toHaveLength(1))
    await java.tell('intent', { ...picture, type: 'text/plain' })
    await vi.waitFor(() => expect(shares).toHaveLength(2))
    await java.tell('memory', 5_000)
    await java.tell('intent', { ...picture, size: 10_000 })
    await vi.waitFor(() => expect(shares).toHaveLength(3))
    await java.tell('memory', 2_000_000_000)
    expect(shares).toEqual(['image/png', 'text/plain', 'image/png'].map((mime) => ({ text: 'text', subject: 'Notes', mime })))
  })

  test('what another application fills with objects of its own is left alone', async () => {
    // Both ways in are tried, the start and a later intent. Neither may fail, and the text of the
    // unreadable share is given up too.
    await start({ ...main, isUnreadable: true })
    await java.tell('intent', { ...share('unreadable'), isUnreadable: true })
    expect(await phone.callDevice('takeSharedText')).toBeUndefined()
  })

  test('the back button belongs to the page, which may leave it to the system', async () => {
    await java.tell('back')
    expect(await opened()).toEqual(['another application'])
    let isHandled = true
    const stop = phone.onBackButton(() => isHandled)
    await java.tell('back')
    expect(await opened()).toEqual([])
    isHandled = false
    await java.tell('back')
    expect(await opened()).toEqual(['another application'])
    // The answer is set back to true before `stop`, so that leaving the application proves the
    // listener gone. With false, it would leave either way.
    isHandled = true
    stop()
    await java.tell('back')
    expect(await opened()).toEqual(['another application'])
  })

  test('the page fits the window, the text size and the colours of the phone', async () => {
    // The text size is kept between 100 and 130: 85 is raised to 100, 115 passes unchanged and 200
    // is cut to 130.
    for (const size of [85, 115, 200]) await java.tell('textSize', size)
    expect(await opened()).toEqual(['text 100', 'text 115', 'text 130'])

    const inset = (side: string) => document.documentElement.style.getPropertyValue(`--safe-area-inset-${side}`)
    await java.tell('keyboard', 0)
    expect([inset('top'), inset('bottom'), inset('left')]).toEqual(['24px', '24px', '0px'])
    // With the keyboard open the bottom inset falls from 24px to 0px, while the top one stays.
    await java.tell('keyboard', 600)
    expect([inset('top'), inset('bottom')]).toEqual(['24px', '0px'])
    expect(await opened()).toEqual(['keyboard 0', 'keyboard 600'])

    // Android 9 leaves it to the application that the buttons can be read on their bar.
    for (const [version, theme, bars] of [
      [36, 'dark', ['bars dark']],
      [28, 'light', ['bars light', 'navigation bar e6ffffff']],
      [28, 'dark', ['bars dark', 'navigation bar 801b1b1b']],
    ] as const) {
      await java.tell('version', version)
      document.documentElement.dataset.theme = theme
      // The pages of the earlier tests follow the theme as well.
      await vi.waitFor(async () => expect([...new Set(await opened() as string[])]).toEqual(bars))
    }
    await java.tell('version', 36)
    // Throws away what the pages may still have reported about the theme, so that the orientations
    // stand alone in the next check.
    await opened()
    await phone.allowLandscape(true)
    await phone.allowLandscape(false)
    expect(await opened()).toEqual(['orientation 13', 'orientation 12'])
  })

  test('the application is in the background while anything covers it', async () => {
    const changes: boolean[] = []
    phone.onForegroundChange((isForeground) => changes.push(isForeground))
    await java.tell('cover')
    expect(phone.isForeground()).toBe(false)
    await java.tell('uncover')
    expect(changes).toEqual([false, true])
  })

  test('a Google account is chosen, or the problem is told by its name', async () => {
    expect(await phone.pickGoogleAccount('client')).toBe('token for client')
    await expect(phone.pickGoogleAccount('')).rejects.toMatchObject({ problem: 'clientConfigurationError' })
    // The page sees stable names instead of the platform's class names. The general exception
    // stands for whatever has no name of its own and becomes `unknownError`.
    for (const [failure, problem] of [
      ['GetCredentialCancellationException', 'canceled'],
      ['GetCredentialInterruptedException', 'interrupted'],
      ['GetCredentialProviderConfigurationException', 'providerConfigurationError'],
      ['NoCredentialException', 'uiUnavailable'],
      ['GetCredentialException', 'unknownError'],
    ]) {
      await java.tell('accountFailure', failure)
      await expect(phone.pickGoogleAccount('client')).rejects.toMatchObject({ problem })
    }
    // The last failure hasn't been taken back, and forgetting the account has to succeed all the
    // same.
    await phone.forgetGoogleAccount()
  })

  test('push messages reach the page while it can be seen; a tapped notification brings its payload', async () => {
    const { push } = phone
    expect(await push.token()).toBeUndefined()
    await java.tell('pushToken', 'token')
    expect(await push.token()).toBe('token')
    // An earlier test made the user willing. Here the request is refused, and `requestPermission`
    // still resolves.
    await java.tell('willing', false)
    await push.requestPermission()
    expect(await opened()).toEqual(['permission notifications'])

    const received: unknown[] = []
    // One list for all four kinds of event shows their order and that none comes twice. Two pushes
    // yield two tokens but one message: a token gets through whether or not the page can be seen,
    // a message only while it can.
    for (const listen of [push.onMessage, push.onToken, push.onOpened, push.onTap]) listen((each: unknown) => received.push(each))
    await java.tell('push')
    await java.tell('show')
    await java.tell('push')
    expect(received).toEqual(['new token', { title: 'Title', data: { route: '/hub' } }, 'new token'])

    await push.show({ id: 5, channel: { id: 'silent', name: 'Silent' }, title: 'Hello', body: 'there', payload: 'route' })
    expect(await opened()).toEqual(['notification 5 Hello: there in [silent]'])
    await java.tell('tapNotification')
    expect(received.at(-1)).toBe('route')

    // The tap itself started the application, before its page could listen. The payload waits for
    // `onTap` and isn't mistaken for a push message.
    await start({ ...main, extras: { 'com.pelnora.quorvel12.PAYLOAD': 'started' } })
    const taps: string[] = []
    // `start` has loaded a new module, so the `push` taken at the top belongs to the former page
    // and can't be used here.
    phone.push.onTap((payload) => taps.push(payload))
    expect(await phone.push.launchMessage()).toBeUndefined()
    expect(taps).toEqual(['started'])

    // Here the system's own notification of a push message was tapped. It is recognised by its
    // extras and given once, as `launchMessage`.
    const tapped = { ...main, extras: { 'google.message_id': '1', route: '/rules' } }
    await start(tapped)
    expect(await phone.push.launchMessage()).toMatchObject({ data: { route: '/rules' } })
    expect(await phone.push.launchMessage()).toBeUndefined()
  })

  test('a notification is heard like those of the phone, one at a time, and haptics are felt', async () => {
    // The volume is a percentage: 50 is played as 0.5 and 100 as 1.0. The second sound cuts off
    // the first.
    expect(await phone.playNotificationSound('/assets/notification.m4a', 50)).toBe(true)
    expect(await phone.playNotificationSound('/assets/notification_en.m4a', 100)).toBe(true)
    await java.tell('ringer', 1)
    expect(await phone.playNotificationSound('/assets/notification.m4a', 50)).toBe(false)
    await java.tell('ringer', 2)
    // Sounds are looked up among the application's assets, so a path elsewhere on the disk isn't
    // found and rejects. Neither this call nor the silent one above leaves a trace in the list
    // below.
    await expect(phone.playNotificationSound('/etc/passwd', 50)).rejects.toThrow('FileNotFound')
    for (const haptic of ['selectionClick', 'lightImpact', 'heavyImpact'] as const) phone.giveHaptic(haptic)
    expect(await opened()).toEqual([
      'sound public/assets/notification.m4a 0.5', 'cut off', 'sound public/assets/notification_en.m4a 1.0',
      'haptic 4', 'haptic 1', 'haptic 0',
    ])
  })

  test('the host reads a picture that a web page may not read', async () => {
    // The HTTP plugin delivers the bytes as base64 text, which `readPicture` has to decode. With
    // status 404 the body is no picture, so the status must be checked first.
    http.get.mockResolvedValueOnce({ status: 200, data: btoa('picture') })
    expect(await phone.readPicture('https://example.com/qr.png')).toEqual(new TextEncoder().encode('picture'))
    http.get.mockResolvedValueOnce({ status: 404, data: 'Not found' })
    await expect(phone.readPicture('https://example.com/qr.png')).rejects.toThrow('HTTP 404')
  })

  test('the application knows its own version', async () => {
    await java.tell('install', { package: 'com.pelnora.quorvel12', label: 'Quorvel 12 testers', version: '1.0.0' })
    // The build number is the version code 7 again, but as text.
    expect(await phone.packageInfo()).toEqual({
      appName: 'Quorvel 12 testers', packageName: 'com.pelnora.quorvel12', version: '1.0.0', buildNumber: '7',
    })
  })

  test('addresses, the clipboard and the text in a picture', async () => {
    // The scheme is put into lower case, since Android compares schemes exactly, while the path
    // keeps its capital A. An address that no application opens answers false and leaves no
    // screen.
    expect(await phone.openExternally('HTTPS://example.com/A')).toBe(true)
    expect(await phone.openExternally('nobody://example.com')).toBe(false)
    expect(await opened()).toEqual(['android.intent.action.VIEW https://example.com/A'])

    await phone.copyText('copied')
    expect(await phone.copiedText()).toBe('copied')
    expect(await phone.recogniseText(new TextEncoder().encode('12 testers'))).toBe('12 testers')
    await expect(phone.recogniseText(new Uint8Array())).rejects.toThrow('Unreadable')
    // The reader is closed twice, so also after the picture that it couldn't read.
    expect(await opened()).toEqual(['text reader closed', 'text reader closed'])
  })
})
