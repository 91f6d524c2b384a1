import { spawnSync } from 'node:child_process'
import { installDebianPackage } from './debian.mjs'

/** What an Android phone has: without these fonts pictures show other letters, and empty boxes in the place of emoji. */
const fonts = [[':charset=1f389', 'fonts-noto-color-emoji'], ['Roboto', 'fonts-roboto']]

export function requireFonts() {
  for (const [pattern, name] of fonts) {
    const isThere = spawnSync('fc-list', [pattern], { encoding: 'utf8' }).stdout?.trim()
    if (!isThere && !installDebianPackage(name, 'the pictures')) console.warn(`The pictures want the fonts of Debian's ${name}.`)
  }
}
