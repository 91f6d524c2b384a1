import { readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'

export interface MaintenanceNotice {
  /** Vietnamese */
  message?: string
  /** English */
  message_en?: string
}

export interface Maintenance {
  /** The answer that every request gets while the backend is closed. */
  answer: () => Response | undefined
  set: (notice: MaintenanceNotice | undefined) => void
}

/** A file in the data folder closes a running backend too: `npm run maintenance -- on` writes it, `off` removes it. */
export function watchMaintenance(dataFolder: string): Maintenance {
  const path = join(dataFolder, 'maintenance.json')
  let set: string | undefined
  let file: { changedAt: number; text: string } | undefined

  const written = (): string | undefined => {
    const changedAt = statSync(path, { throwIfNoEntry: false })?.mtimeMs
    if (changedAt === undefined) return undefined
    if (file?.changedAt !== changedAt) file = { changedAt, text: readFileSync(path, 'utf8') }
    return file.text
  }

  return {
    answer: () => {
      const notice = set ?? written()
      if (notice === undefined) return undefined
      return new Response(notice, { status: 503, headers: {
        'content-type': 'application/json; charset=utf-8', 'x-quorvel-maintenance': '1', 'cache-control': 'no-store',
      } })
    },
    set: (notice) => { set = notice && JSON.stringify(notice) },
  }
}
