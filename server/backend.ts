import { mkdtempSync, rmSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { openDatabase, openMemoryDatabase, type Query } from './database.ts'
import { createGateway } from './gateway.ts'
import { type Handler, serve } from './http.ts'
import { createKeys, readSecret } from './keys.ts'
import { lockFolder } from './lock.ts'
import { realtimeService } from './realtime.ts'
import { type MaintenanceNotice, watchMaintenance } from './maintenance.ts'

export interface BackendOptions {
  /** 0 takes a free port. */
  port?: number
  /** Where everything is kept; without one the backend lives in memory and leaves nothing behind. */
  dataFolder?: string
  /** Begin anew: what the folder holds is deleted. */
  fresh?: boolean
  /** In memory only: start with the demo community. */
  demo?: boolean
  /** Where the application runs; sign-in links lead back there. */
  applicationUrl?: string
  googleClientId?: string
  /** New members must open a link in a mail first. */
  confirmEmail?: boolean
  /** Pictures that one member may upload in a day. */
  dailyUploads?: number
}

export interface Backend {
  url: string
  anonKey: string
  /** Past all row-level security; with it `set_app_clock` moves the time. */
  serviceKey: string
  /** Where mails and files are. */
  dataFolder: string
  sql: Query
  setMaintenance: (notice: MaintenanceNotice | undefined) => void
  close: () => Promise<void>
}

export async function startBackend(options: BackendOptions = {}): Promise<Backend> {
  const inMemory = options.dataFolder === undefined
  const dataFolder = inMemory ? mkdtempSync(join(tmpdir(), 'quorvel-')) : resolve(options.dataFolder ?? '')
  if (!inMemory) lockFolder(dataFolder)
  if (options.fresh === true) {
    for (const part of ['database', 'rules', 'files', 'mails']) rmSync(join(dataFolder, part), { recursive: true, force: true })
  }
  const keys = await createKeys(readSecret(dataFolder))

  // The port comes first: a taken one must be known before a database is made, and links need the address.
  // Requests that arrive in between wait.
  let open: (gateway: Handler) => void = () => undefined
  const gateway = new Promise<Handler>((done) => { open = done })
  const server = serve(async (request, url) => (await gateway)(request, url))
  await new Promise<void>((done, fail) => {
    server.once('error', fail)
    server.listen(options.port ?? 0, '127.0.0.1', done)
  })
  const url = `http://localhost:${(server.address() as AddressInfo).port}`

  const database = await (inMemory ? openMemoryDatabase({ demo: options.demo === true }) : openDatabase(dataFolder))
    .catch((error: unknown) => {
      server.close()
      throw error
    })
  await database.sql('update app_settings set image_stores = $1, case_pictures = $2', [
    [`${url}/storage/v1/object/public/`, `${url}/objects/`], `${url}/functions/v1/case-picture/`])
  const maintenance = watchMaintenance(dataFolder)
  const realtime = await realtimeService(server, database, keys, maintenance)
  open(await createGateway({
    database,
    keys,
    maintenance,
    url,
    applicationUrl: options.applicationUrl ?? 'http://localhost:5173',
    googleClientId: options.googleClientId ?? 'local-google-client',
    confirmEmail: options.confirmEmail === true,
    mailFolder: join(dataFolder, 'mails'),
    quiet: inMemory,
    fileFolder: join(dataFolder, 'files'),
    dailyUploads: options.dailyUploads ?? 400,
  }))

  return {
    url,
    anonKey: keys.anon,
    serviceKey: keys.service,
    dataFolder,
    sql: database.sql,
    setMaintenance: maintenance.set,
    close: async () => {
      realtime.close()
      server.closeAllConnections()
      await new Promise((done) => { server.close(done) })
      await database.close()
      if (inMemory) rmSync(dataFolder, { recursive: true, force: true })
    },
  }
}
