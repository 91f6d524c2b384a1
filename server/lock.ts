import { linkSync, mkdirSync, readdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

export class FolderInUse extends Error {
  override name = 'FolderInUse'
}

/**
 * Keeps a data folder for this process until it ends: of two backends on one folder, one would lose its data.
 *
 * Locks have numbers, and only the highest counts. A dead one is followed by the next number, which only one process can
 * create; the highest is never removed, so whoever was slow to look can't take an old number for a new one.
 */
export function lockFolder(folder: string): void {
  mkdirSync(folder, { recursive: true })
  const claim = join(folder, `lock.claim-${process.pid}`)
  writeFileSync(claim, String(process.pid))
  try {
    for (;;) {
      const last = numbersIn(folder).at(-1) ?? 0
      const holder = holderOf(pathOf(folder, last))
      if (holder !== undefined) {
        throw new FolderInUse(`The data in ${folder} is in use by process ${holder}. End that one, or keep other data with DATA_FOLDER. `
          + `If it is no backend, delete ${pathOf(folder, last)}.`)
      }
      if (follow(claim, folder, last + 1)) return
    }
  } finally {
    rmSync(claim, { force: true })
  }
}

const pathOf = (folder: string, number: number) => join(folder, number === 0 ? 'lock' : `lock.${number}`)

const numbersIn = (folder: string): number[] => readdirSync(folder)
  .filter((name) => /^lock(\.\d+)?$/.test(name))
  .map((name) => Number(name.slice('lock.'.length))).sort((a, b) => a - b)

/** Whether this process now has the highest lock. */
function follow(claim: string, folder: string, number: number): boolean {
  const path = pathOf(folder, number)
  try {
    // A link appears with its content: nobody reads an empty lock.
    linkSync(claim, path)
  } catch (error) {
    if (error instanceof Error && 'code' in error && error.code === 'EEXIST') return false
    throw error
  }
  const numbers = numbersIn(folder)
  if (numbers.at(-1) !== number) {
    rmSync(path, { force: true })
    return false
  }
  for (const earlier of numbers.slice(0, -1)) rmSync(pathOf(folder, earlier), { force: true })
  process.once('exit', () => {
    try {
      truncateSync(path)
    } catch {
      // The folder has gone.
    }
  })
  return true
}

/** The running process that a lock names. One that was killed left its name behind. */
function holderOf(path: string): number | undefined {
  try {
    const holder = Number(readFileSync(path, 'utf8'))
    if (holder === 0 || holder === process.pid) return undefined
    process.kill(holder, 0)
    return holder
  } catch {
    return undefined
  }
}
