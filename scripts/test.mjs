// Everything that must hold, on a machine with nothing but Node.js: types, lint, unit tests, build, races, journeys.
import { spawn } from 'node:child_process'
import { requireBrowser } from './browser.mjs'
import { ensureInstalled, root } from './installed.mjs'
import { findPostgres } from './postgres.mjs'

ensureInstalled()
const env = { ...process.env, CHROMIUM_PATH: requireBrowser(), POSTGRES_PATH: findPostgres() }

/** Runs a step and prints what it said in one piece, so that steps can run side by side. */
function run(name, command, parameters, environment = {}) {
  const start = Date.now()
  return new Promise((resolve) => {
    const child = spawn(process.execPath, [`node_modules/${command}`, ...parameters], { cwd: root, env: { ...env, ...environment } })
    const said = []
    child.stdout.on('data', (part) => said.push(part))
    child.stderr.on('data', (part) => said.push(part))
    child.once('close', (code) => {
      console.log(`\n── ${name}: ${code === 0 ? 'passed' : 'FAILED'} (${Math.round((Date.now() - start) / 1000)} s)`)
      process.stdout.write(Buffer.concat(said))
      resolve({ name, isGood: code === 0 })
    })
  })
}

const results = await Promise.all([
  run('Types', 'typescript/bin/tsc', ['--noEmit']),
  run('Lint', 'oxlint/bin/oxlint', ['-c', 'oxlint.config.js']),
  run('Unit tests', 'vitest/vitest.mjs', ['run', '--project', 'unit']),
  run('Build', 'vite/bin/vite.js', ['build', '--bypass-lock', '--logLevel', 'warn'], {
    // The journeys put the address and the key of their own backend in these places.
    VITE_BACKEND_URL: 'http://backend.invalid', VITE_ANON_KEY: 'anon.key.placeholder', VITE_OUT: 'dist/journeys',
    PAGES: 'index.html,e2e/pictures.html',
  }),
])
// Alone, since they judge how long calls wait for one another.
if (env.POSTGRES_PATH) results.push(await run('Races', 'vitest/vitest.mjs', ['run', '--project', 'races']))
if (results.every(({ isGood }) => isGood)) results.push(await run('Journeys', '@playwright/test/cli.js', ['test']))

const failed = results.filter(({ isGood }) => !isGood).map(({ name }) => name)
if (!env.POSTGRES_PATH) console.log('\nThe races between calls were left out: they need PostgreSQL 15 (README.md tells more).')
console.log(failed.length === 0 ? '\nAll passed.' : `\nFailed: ${failed.join(', ')}`)
process.exit(failed.length === 0 ? 0 : 1)
