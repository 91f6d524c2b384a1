import type { PushMessage } from '../../phone.ts'
import type { ScreenshotOptions } from './capture.ts'
import { openLinkInApplication, shareWithApplication, type Share } from './messages.ts'
import { receivePush } from './push.ts'
import {
  installPackage, launchPackage, replacePhone, returnToApplication, setSoundOn, uninstallPackage,
} from './state.ts'

/** What journeys do with the phone without looking at it: `window.simulatedPhone`. */
export interface SimulatedPhone {
  install(packageName: string, versionCode?: number): void
  uninstall(packageName: string): void
  /** False when the package isn't installed. The application is in the background until `back`. */
  launch(packageName: string): boolean
  back(): void
  /** Puts a screenshot of the launched app into the gallery and gives its name. Each one looks different. */
  screenshot(options?: ScreenshotOptions): Promise<string>
  share(share: Share): void
  openLink(link: string): void
  push(message: PushMessage): void
  setSoundOn(on: boolean): void
  /** Another device identifier and nothing installed, from the next start of the application on. */
  replace(): void
}

declare global {
  interface Window {
    simulatedPhone?: SimulatedPhone
  }
}

export const simulatedPhone: SimulatedPhone = {
  install: (packageName, versionCode) =>
    installPackage(packageName, versionCode === undefined ? {} : { versionCode }),
  uninstall: uninstallPackage,
  launch: launchPackage,
  back: returnToApplication,
  async screenshot(options) {
    const { takeAppScreenshot, turnAppPage } = await import('./capture.ts')
    const { name } = await takeAppScreenshot(options)
    turnAppPage()
    return name
  },
  share: shareWithApplication,
  openLink: openLinkInApplication,
  push: receivePush,
  setSoundOn,
  replace: replacePhone,
}
