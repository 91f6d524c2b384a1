/*
 * Builds the application and a bare React page, then runs the benchmarks against both, in child
 * processes that share one environment. The exit statuses are chained with ||, so the first step
 * that fails stops the rest and its status becomes that of the whole run.
 */
import { spawnSync } from 'node:child_process'
import { requireBrowser } from './browser.mjs'
import { ensureInstalled, root } from './installed.mjs'
import { findPostgres } from './postgres.mjs'

ensureInstalled()
const env = {
  ...process.env, CHROMIUM_PATH: requireBrowser(), POSTGRES_PATH: findPostgres(),
  VITE_BACKEND_URL: 'http://backend.invalid', VITE_ANON_KEY: 'anon.key.placeholder', JOURNEYS_BUILD: 'dist/bench',
}
/**
 * A child ended by a signal has a null status, which counts as failure 1.
 */
const run = (parameters, settings = {}) =>
  spawnSync(process.execPath, parameters, { cwd: root, stdio: 'inherit', env: { ...env, ...settings } }).status ?? 1
const build = (settings) => run(['node_modules/vite/bin/vite.js', 'build', '--bypass-lock', '--logLevel', 'warn'], settings)

process.exit(
  build({ VITE_OUT: 'dist/bench', PAGES: 'index.html,scripts/bench/pictures.html,src/ui/gallery/index.html' }) ||
  // The yardstick is built alone, so that it shares nothing with the application.
  build({ VITE_OUT: 'dist/bench/bare', PAGES: 'scripts/bench/bare/index.html', BASE: '/bare/' }) ||
  run(['--import', 'tsx', 'scripts/bench.ts', ...process.argv.slice(2)]),
)
