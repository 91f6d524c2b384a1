import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'
import { installDebianPackage } from './debian.mjs'

const names = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome']

function findBrowser() {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of names) {
      const path = join(folder, name)
      try {
        accessSync(path, constants.X_OK)
        return path
      } catch {
        // Not here.
      }
    }
  }
  return undefined
}

/** The path of a Chromium. Where Debian's package can be installed, it is. */
export function requireBrowser() {
  let path = findBrowser()
  if (!path && installDebianPackage('chromium', 'the browser tests')) path = findBrowser()
  if (path) return path
  console.error('No Chromium found. Install it, or set CHROMIUM_PATH to the program of a Chromium or Chrome.')
  process.exit(1)
}
