import { authService, type AuthOptions } from './auth/service.ts'
import { htmlPage, page } from './auth/pages.ts'
import { type Handler, json, Refusal } from './http.ts'
import { identify } from './keys.ts'
import type { Maintenance } from './maintenance.ts'
import { procedureCalls } from './rest/procedures.ts'
import { tableQueries } from './rest/tables.ts'

/** Leads each request to the service that answers it. */
export function createGateway(options: AuthOptions & { maintenance: Maintenance }): Handler {
  const { database, keys, maintenance } = options
  const auth = authService(options)
  const callProcedure = procedureCalls(database)
  const queryTable = tableQueries(database)

  return async (request, url) => {
    const closed = maintenance.answer()
    if (closed) return closed
    const [, service = '', version = '', ...rest] = url.pathname.split('/').map(decodeURIComponent)
    switch (`/${service}/${version}`) {
      case '/auth/v1':
        return auth(rest.join('/'), request, url)
      case '/rest/v1': {
        const identity = await identify(request, url, keys)
        const [first = '', name = ''] = rest
        return first === 'rpc' ? callProcedure(name, request, identity) : queryTable(first, request, url, identity)
      }
      case '/__gate.json/':
        return json({ server: 'local', mode: 'direct' })
      case '/config.json/':
        return json({ anon_key: keys.anon })
      case '/confirmed/':
        return htmlPage(page('Đã xác nhận email · E-mail confirmed', [
          'Bạn có thể quay lại app và đăng nhập.', 'You can go back to the app and sign in.']))
      default:
        throw new Refusal(404, { message: 'Not found' })
    }
  }
}
