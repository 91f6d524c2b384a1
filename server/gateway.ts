/*
 * Builds the services of the local backend once, over one database and one set of keys, and
 * returns a single handler that picks among them by the first parts of the path. Each request
 * first passes the maintenance check, then has its path split and decoded, and then goes to one
 * service, mostly with the remaining parts. Calls under /rest/v1 are given an identity first,
 * because procedures and tables take it as an argument. An address that nothing here answers ends
 * in a Refusal with 404.
 */
import { join } from 'node:path'
import { authService, type AuthOptions } from './auth/service.ts'
import { htmlPage, page } from './auth/pages.ts'
import { type Database, demoPassword } from './database.ts'
import { deskPage } from './desk.ts'
import { placeDemoTransfers } from './demoTransfers.ts'
import { casePicture } from './functions/case-picture/index.ts'
import { type Handler, json, Refusal } from './http.ts'
import { identify } from './keys.ts'
import type { Maintenance } from './maintenance.ts'
import { objectStore, type ObjectStoreOptions } from './objectStore.ts'
import { qrImage } from './qrImage.ts'
import { procedureCalls } from './rest/procedures.ts'
import { tableQueries } from './rest/tables.ts'
import { storageService } from './storage.ts'
import { pushService } from './pushService.ts'
import { storePages } from './store.ts'

export type GatewayOptions = AuthOptions & Omit<ObjectStoreOptions, 'folder'> & {
  maintenance: Maintenance
  fileFolder: string
}

/** Leads each request to the service that answers it. */
export async function createGateway(options: GatewayOptions): Promise<Handler> {
  const { database, keys, maintenance, fileFolder } = options
  const auth = authService(options)
  const callProcedure = procedureCalls(database)
  const queryTable = tableQueries(database)
  const storage = await storageService(database, keys, join(fileFolder, 'storage'))
  const objects = await objectStore({ ...options, folder: join(fileFolder, 'objects') })
  await placeDemoTransfers(database, join(fileFolder, 'objects'))
  const store = storePages(database, options.url)
  const desk = deskPage(database, callProcedure, options.url)
  const push = await pushService(database, keys, options.url)

  return async (request, url) => {
    // Comes before the path is even read, so that a closed backend answers alike for every
    // address.
    const closed = maintenance.answer()
    if (closed) return closed
    // The path begins with a slash, so the first piece is empty and skipped:
    // /rest/v1/rpc/my_status gives service "rest", version "v1" and rest ["rpc", "my_status"].
    const [, service = '', ...below] = url.pathname.split('/').map(decodePart)
    const [version = '', ...rest] = below
    // These three have no version in second place, so they must be dealt with before the switch,
    // which matches on both parts.
    if (service === 'objects') return objects.serveObject(below.join('/'), request, url)
    if (service === 'store') return store(version, rest[0])
    if (service === 'push') return push(below, request)
    // An address of one part leaves the version empty, hence the closing slash in cases such as
    // /config.json/.
    switch (`/${service}/${version}`) {
      case '/desk/':
        return desk(request)
      case '/img/':
        return qrImage(url)
      case '/auth/v1':
        return auth(rest.join('/'), request, url)
      case '/rest/v1': {
        const identity = await identify(request, url, keys)
        const [first = '', name = ''] = rest
        return first === 'rpc' ? callProcedure(name, request, identity) : queryTable(first, request, url, identity)
      }
      case '/storage/v1':
        return storage(rest, request, url)
      case '/functions/v1':
        // The edge function asks for its file by a request of its own to /rest/v1/rpc under
        // options.url, with the service key. It reads the case and the picture from the end of the
        // undecoded path.
        if (rest[0] === 'case-picture') return casePicture({ backendUrl: options.url, serviceKey: keys.service }, url)
        if (rest.join('/') !== 'r2-upload-url') throw new Refusal(404, { message: 'Function not found' })
        return objects.answer(request, url)
      case '/__gate.json/':
        return json({ server: 'local', mode: 'direct' })
      case '/config.json/':
        return json({ anon_key: keys.anon, demo_password: demoPassword, demo_apps: await demoApps(database) })
      case '/confirmed/':
        return htmlPage(page('Đã xác nhận email · E-mail confirmed', [
          'Bạn có thể quay lại app và đăng nhập.', 'You can go back to the app and sign in.']))
      default:
        throw new Refusal(404, { message: 'Not found' })
    }
  }
}

/** What the demo's main tester has installed, for a simulated phone to begin with. */
async function demoApps(database: Database): Promise<string[]> {
  const rows = await database.sql<{ package_name: string }>(`select a.package_name from apps a
    join app_installs i on i.app_id = a.id and i.removed_at is null
    join profiles p on p.id = i.tester_id and p.email = 'linh@demo.example'`)
  return rows.map((row) => row.package_name)
}

function decodePart(part: string): string {
  try {
    return decodeURIComponent(part)
  } catch {
    // A broken escape such as a lone % makes decodeURIComponent throw; the caller gets a 400 for
    // it.
    throw new Refusal(400, { message: 'Malformed address' })
  }
}
