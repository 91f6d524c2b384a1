// @vitest-environment node
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, it } from 'vitest'

const folder = mkdtempSync(join(tmpdir(), 'lock-'))
afterAll(() => rmSync(folder, { recursive: true }))

/** Locks each folder that it reads of at the given moment, and tells whether it got it. */
const program = `
  import { createInterface } from 'node:readline'
  import { lockFolder } from ${JSON.stringify(new URL('lock.ts', import.meta.url).href)}
  console.log('ready')
  for await (const line of createInterface({ input: process.stdin })) {
    const { folder, at } = JSON.parse(line)
    while (Date.now() < at);
    try { lockFolder(folder); console.log('got') } catch (error) { console.log(error.name) }
  }`

it('gives a dead backend’s data to one of those that start in the same instant', async () => {
  const backends = Array.from({ length: 6 }, () => {
    const backend = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', program], { stdio: ['pipe', 'pipe', 'inherit'] })
    // One iterator is kept for the child's whole life, and an answer takes the next piece of
    // output from it: 'ready' first, then one line per round.
    const lines = backend.stdout.setEncoding('utf8')[Symbol.asyncIterator]()
    const answer = async () => String((await lines.next()).value).trim()
    return { answer, send: (order: object) => backend.stdin.write(`${JSON.stringify(order)}\n`), end: () => backend.stdin.end() }
  })
  await Promise.all(backends.map(({ answer }) => answer()))
  for (let round = 0; round < 40; round++) {
    // Every round needs a new folder: the children live on, so a lock won in an earlier round
    // would still name a running process.
    const data = mkdtempSync(join(folder, 'data-'))
    // No running process is expected to have this number, so lockFolder finds the lock dead and
    // the six compete to create lock.1.
    writeFileSync(join(data, 'lock'), '999999999')
    const at = Date.now() + 10
    for (const { send } of backends) send({ folder: data, at })
    const answers = await Promise.all(backends.map(({ answer }) => answer()))
    // Capitals sort before small letters, so the single 'got' comes last, after five refusals.
    expect(answers.toSorted()).toEqual([...Array.from({ length: 5 }, () => 'FolderInUse'), 'got'])
  }
  for (const { end } of backends) end()
}, 60_000)
