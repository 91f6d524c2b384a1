import { execFileSync, spawnSync } from 'node:child_process'

/** Installs a package where that is possible, and tells whether it did. */
export function installDebianPackage(name, purpose) {
  if (process.getuid?.() !== 0 || spawnSync('apt-get', ['--version']).status !== 0) return false
  console.log(`Installing ${name} for ${purpose} …`)
  const quiet = { stdio: ['ignore', 'ignore', 'inherit'], env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
  try {
    execFileSync('apt-get', ['update', '-qq'], quiet)
    execFileSync('apt-get', ['install', '-y', '-qq', name], quiet)
    return true
  } catch {
    return false
  }
}
