import { existsSync } from 'node:fs'
import { copyFile, mkdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Database } from './database.ts'

const screenshot = fileURLToPath(new URL('demo/transfer.jpg', import.meta.url))

/** The demo community tells of transfers with screenshots: here are their files. */
export async function placeDemoTransfers({ sql }: Database, folder: string): Promise<void> {
  const rows = await sql<{ key: string }>(`
    select key from (
      select unnest(array[owner_proof_key, admin_proof_key]) from payouts union select proof_key from paid_missions) keys (key)
    join profiles on key like 'payments/' || id || '/%' and email like '%@demo.example'`)
  for (const path of rows.map(({ key }) => join(folder, key)).filter((file) => !existsSync(file))) {
    await mkdir(dirname(path), { recursive: true })
    await copyFile(screenshot, path)
  }
}
