import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

export class FolderInUse extends Error {
  override name = 'FolderInUse'
}

/** Keeps a data folder for this process until it ends: of two backends on one folder, one would lose its data. */
export function lockFolder(folder: string): void {
  const path = join(folder, 'lock')
  mkdirSync(folder, { recursive: true })
  const holder = holderOf(path)
  if (holder !== undefined) {
    throw new FolderInUse(`The data in ${folder} is in use by process ${holder}. End that one, or keep other data with DATA_FOLDER. `
      + `If it is no backend, delete ${path}.`)
  }
  rmSync(path, { force: true })
  writeFileSync(path, String(process.pid), { flag: 'wx' })
  process.once('exit', () => rmSync(path, { force: true }))
}

/** The running process that a lock names. One that was killed left its lock behind. */
function holderOf(path: string): number | undefined {
  try {
    const holder = Number(readFileSync(path, 'utf8'))
    if (holder === process.pid) return undefined
    process.kill(holder, 0)
    return holder
  } catch {
    return undefined
  }
}
