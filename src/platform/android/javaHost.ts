import { spawn, spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'

/**
 * A relative path, so the tests must run from the folder that contains `android`.
 */
const android = 'android'
const hostSources = `${android}/app/src/main/java/com/pelnora/quorvel12`

/** The host's language needs a compiler of at least version 17. */
const [, javaVersion] = /^javac (\d+)/.exec(spawnSync('javac', ['-version'], { encoding: 'utf8' }).stdout ?? '') ?? []
/**
 * Without a compiler there is no version, and `Number(undefined)` is NaN, which makes the
 * comparison false.
 */
export const hasJava = Number(javaVersion) >= 17

/** A file of stand-ins holds the classes of one package; the compiler wants a file for each. */
function writeStandIns(folder: string): string[] {
  return readdirSync(`${android}/checks/platform`).flatMap((file) => {
    // Cuts before each line that begins with `public`, or with an annotation and `public`. What
    // precedes the first cut, such as the package and the imports, is repeated in each class's
    // file.
    const [head = '', ...classes] = readFileSync(`${android}/checks/platform/${file}`, 'utf8').split(/^(?=(?:@\S+ )?public )/m)
    const target = join(folder, file.replace(/\.java$/, ''))
    mkdirSync(target)
    return classes.map((text) => {
      const name = /(?:class|interface|enum) (\w+)/.exec(text)?.[1]
      const path = join(target, `${name}.java`)
      writeFileSync(path, head + text)
      return path
    })
  })
}

const sourcesIn = (folder: string) => readdirSync(folder).map((file) => join(folder, file))

type Message =
  | { id: number; outcome: 'resolved' | 'rejected'; data: { value?: unknown; message?: string; code?: string } }
  | { event: string; data: { value?: unknown } }

/** The host's own classes, compiled and running against stand-ins for the platform. */
export function startJavaHost() {
  const folder = mkdtempSync(join(tmpdir(), 'quorvel-host-'))
  const sources = [...writeStandIns(folder), ...sourcesIn(`${android}/checks/driver`), ...sourcesIn(hostSources)]
  const { status, stderr } = spawnSync('javac', ['-Xlint:-options', '-encoding', 'UTF-8', '-d', join(folder, 'classes'), ...sources])
  if (status !== 0) throw new Error(`The Android host doesn't compile:\n${stderr}`)

  const options = ['-Xshare:auto', '-XX:TieredStopAtLevel=1', `-Djava.io.tmpdir=${folder}`]
  const java = spawn('java', [...options, '-cp', join(folder, 'classes'), 'checks.Page'])
  const said: string[] = []
  java.stderr.on('data', (part) => said.push(String(part)))
  // Calls that await their answer, by id, so answers may come in any order.
  const waiting = new Map<number, { resolve: (data: unknown) => void; reject: (error: unknown) => void }>()
  const listeners: ((event: string, data: { value?: unknown }) => void)[] = []
  let lastId = 0

  createInterface(java.stdout).on('line', (line) => {
    const message = JSON.parse(line) as Message
    if ('event' in message) return listeners.forEach((listener) => listener(message.event, message.data))
    const call = waiting.get(message.id)
    waiting.delete(message.id)
    if (message.outcome === 'resolved') call?.resolve(message.data)
    else call?.reject(Object.assign(new Error(message.data.message), { code: message.data.code }))
  })
  // Without this, calls still waiting when Java ends would hang until the test's time limit, and
  // its error output would be lost.
  java.once('exit', () => waiting.forEach(({ reject }) => reject(new Error(`The Android host ended:\n${said.join('')}`))))

  const send = (command: object) => new Promise<unknown>((resolve, reject) => {
    lastId += 1
    waiting.set(lastId, { resolve, reject })
    java.stdin.write(`${JSON.stringify({ id: lastId, ...command })}\n`)
  })

  return {
    /** What the page calls over the bridge. */
    call: (method: string, value?: object) => send({ name: 'call', method, value }),
    /** What the user or the system does. */
    tell: async (name: string, value?: unknown) => ((await send({ name, value })) as { value?: unknown }).value,
    onEvent: (listener: (event: string, data: { value?: unknown }) => void) => void listeners.push(listener),
    stop() {
      // Must come before `kill`, else the intended end would reject the waiting calls as a crash.
      java.removeAllListeners('exit')
      java.kill()
      rmSync(folder, { recursive: true })
    },
  }
}
