import { spawnSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const packagesIn = (path) => {
  try {
    return JSON.parse(readFileSync(`${root}${path}`, 'utf8')).packages
  } catch {
    return {}
  }
}

/** Installs the packages when one is missing or of another version than the lock file wants. */
export function ensureInstalled() {
  const present = packagesIn('node_modules/.package-lock.json')
  const isComplete = Object.entries(packagesIn('package-lock.json')).every(([path, { version, optional }]) =>
    path === '' || optional || present[path]?.version === version)
  if (isComplete) return
  console.log('Installing packages …')
  const { status } = spawnSync('npm', ['ci', '--no-audit', '--no-fund'], {
    cwd: root, stdio: 'inherit', shell: process.platform === 'win32',
  })
  if (status === 0) return
  console.error('The packages could not be installed.')
  process.exit(1)
}
