import { spawnSync } from 'node:child_process'
import { requireBrowser } from './browser.mjs'
import { requireFonts } from './fonts.mjs'
import { ensureInstalled, root } from './installed.mjs'

ensureInstalled()
requireFonts()
const env = {
  ...process.env, CHROMIUM_PATH: requireBrowser(),
  VITE_BACKEND_URL: 'http://backend.invalid', VITE_ANON_KEY: 'anon.key.placeholder', VITE_OUT: 'dist/screens', PAGES: 'index.html,src/ui/gallery/index.html', JOURNEYS_BUILD: 'dist/screens',
}
const run = (...parameters) => spawnSync(process.execPath, parameters, { cwd: root, stdio: 'inherit', env }).status ?? 1
process.exit(run('node_modules/vite/bin/vite.js', 'build', '--bypass-lock', '--logLevel', 'warn') || run('--import', 'tsx', 'scripts/screens.ts', ...process.argv.slice(2)))
