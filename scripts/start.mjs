// Starts the local backend and the application: `npm start`, or `npm start -- --fresh` to begin with new data.
import { spawn } from 'node:child_process'
import { connect } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { ensureInstalled, root } from './installed.mjs'

const port = Number(process.env.PORT || 5173)
const backendPort = Number(process.env.BACKEND_PORT || 54321)
const applicationUrl = `http://localhost:${port}`
const backendUrl = `http://localhost:${backendPort}`

const demoAccounts = [
  ['linh', 'tests every day, has one app of her own'],
  ['minh', 'has three apps, reports to review, and special missions'],
  ['an', 'has just signed up'],
  ['ha', 'administrator'],
  ['khoa', 'locked out by five strikes; asks others to vouch'],
  ['vy', 'may only look on: the phone belongs to somebody else'],
]

const isTaken = (number) => new Promise((resolve) => {
  const socket = connect({ port: number, host: 'localhost' })
  socket.once('connect', () => { socket.destroy(); resolve(true) })
  socket.once('error', () => resolve(false))
})

for (const [name, number] of [['PORT', port], ['BACKEND_PORT', backendPort]]) {
  if (!(await isTaken(number))) continue
  console.error(`Port ${number} is taken. Choose another one: ${name}=${number + 1} npm start`)
  process.exit(1)
}
ensureInstalled()

const running = new Set()
let exitCode

/** Ends both programs; the backend closes its data first. */
function stop(code) {
  exitCode ??= code
  for (const child of running) child.kill()
  if (running.size === 0) process.exit(exitCode)
}
process.on('SIGINT', () => stop(0))
process.on('SIGTERM', () => stop(0))

function run(parameters, environment) {
  const child = spawn(process.execPath, parameters, { cwd: root, stdio: 'inherit', env: { ...process.env, ...environment } })
  running.add(child)
  child.once('exit', (code) => {
    running.delete(child)
    stop(code || 1)
  })
}

/** The first answer of a program that is starting. */
async function answerOf(address) {
  while (exitCode === undefined) {
    const response = await fetch(address).catch(() => undefined)
    if (response) return response
    await wait(100)
  }
  return new Promise(() => undefined)
}

run(['--import', 'tsx', 'server/main.ts', ...process.argv.slice(2)], { BACKEND_PORT: backendPort, APPLICATION_URL: applicationUrl })
const configUrl = `${backendUrl}/config.json`
const config = await (await answerOf(configUrl)).json()

run(['node_modules/vite/bin/vite.js', '--bypass-lock', '--clearScreen', 'false', '--logLevel', 'warn'], {
  PORT: port, VITE_BACKEND_URL: backendUrl, VITE_ANON_KEY: config.anon_key, VITE_REMOTE_CONFIG_URL: configUrl,
  VITE_PREINSTALLED_APPS: config.demo_apps.join(),
})
await answerOf(applicationUrl)

console.log(`
Quorvel 12 testers: ${applicationUrl}

Demo accounts, all with the password ${config.demo_password}:
${demoAccounts.map(([name, who]) => `  ${`${name}@demo.example`.padEnd(20)} ${who}`).join('\n')}

Transfers to play, and payments to decide: ${backendUrl}/desk

Data is kept in ${process.env.DATA_FOLDER ?? '.data'}; "npm start -- --fresh" begins anew. Ctrl+C ends both programs.
`)
