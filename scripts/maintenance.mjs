// Closes and opens a running local backend: npm run maintenance -- on ["Vietnamese message" "English message"] | off
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { root } from './installed.mjs'

const folder = process.env.DATA_FOLDER || join(root, '.data')
const path = join(folder, 'maintenance.json')
const [state, message, messageEn] = process.argv.slice(2)

if (state === 'on') {
  mkdirSync(folder, { recursive: true })
  writeFileSync(path, JSON.stringify({ message, message_en: messageEn }))
  console.log('The backend now answers that it is closed for maintenance.')
} else if (state === 'off') {
  rmSync(path, { force: true })
  console.log('The backend is open again.')
} else {
  console.error('Say on or off: npm run maintenance -- on "Bảo trì đến 9 giờ" "Back at 9"')
  process.exit(1)
}
