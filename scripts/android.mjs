// Builds the application's page for its Android host and puts it there: `npm run android`. Gradle makes the package.
import { spawnSync } from 'node:child_process'
import { ensureInstalled, root } from './installed.mjs'

const settings = {
  VITE_BACKEND_URL: 'the address of the backend, such as https://api.example.com',
  VITE_ANON_KEY: "the backend's public key",
}
const missing = Object.entries(settings).filter(([name]) => !process.env[name])
if (missing.length > 0) {
  console.error('The Android application needs to know its backend. Please set:')
  for (const [name, meaning] of missing) console.error(`  ${name}  ${meaning}`)
  process.exit(1)
}
ensureInstalled()

function run(command, parameters) {
  const { status } = spawnSync(process.execPath, [`node_modules/${command}`, ...parameters], {
    // The host takes the page from dist/android. CI keeps the tool from asking questions.
    cwd: root, stdio: 'inherit', env: { ...process.env, VITE_OUT: 'dist/android', CI: 'true' },
  })
  if (status !== 0) process.exit(status ?? 1)
}

run('vite/bin/vite.js', ['build', '--mode', 'android', '--logLevel', 'warn'])
run('@capacitor/cli/bin/capacitor', ['sync', 'android'])

if (process.env.VITE_BACKEND_URL.startsWith('http:')) console.log('\nPlain HTTP: only a debug package reaches this backend.')
console.log('\nReady. Make the package with Android Studio (open the folder "android") or "cd android && ./gradlew assembleDebug".')
