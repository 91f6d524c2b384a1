import { escapeHtml, htmlPage, page } from './auth/pages.ts'
import type { Database, Identity } from './database.ts'
import { Refusal } from './http.ts'

interface Action {
  label: string
  call: string
  /** Those that are null are typed in. */
  values: Record<string, unknown>
}

interface Work {
  title: string
  detail: string | null
  /** A member's screenshot of a transfer. */
  proof: string | null
  actions: Action[]
}

type CallProcedure = (name: string, request: Request, identity: Identity) => Promise<Response>

const administrator: Identity = { role: 'service_role', claims: { role: 'service_role' }, language: 'en' }

const style = `<style>
  body { max-width: 44rem }
  section { margin: 1rem 0; padding: .75rem 1rem; border: 1px solid #c9c5d0; border-radius: .75rem }
  section p { margin: .25rem 0 }
  form { display: inline-flex; gap: .5rem; margin: .5rem .5rem 0 0 }
  button, input { font: inherit; padding: .35rem .75rem }
  section a { display: inline; border: 0; padding: 0; text-decoration: underline }
</style>`

/** Where the administrator of the local backend settles money: what waits, and what he can do, comes from the database. */
export function deskPage({ sql }: Database, callProcedure: CallProcedure, backendUrl: string) {
  const { port } = new URL(backendUrl)
  const origins = [`http://localhost:${port}`, `http://127.0.0.1:${port}`]

  async function show(message = ''): Promise<Response> {
    await sql('select settle_due()')
    const [row] = await sql<{ work: Work[] }>('select desk_work() as work')
    const work = row?.work ?? []
    const sentences = [message, work.length === 0 ? 'Nothing waits.' : ''].filter(Boolean)
    const response = htmlPage(page('Desk', sentences).replace('<h1>', `${style}\n<h1>`) + work.map(sectionOf).join('\n'))
    // Without a referrer a form doesn't say where it comes from.
    response.headers.set('referrer-policy', 'same-origin')
    return response
  }

  return async (request: Request): Promise<Response> => {
    if (request.method !== 'POST') return show()
    if (!origins.includes(request.headers.get('origin') ?? '')) throw new Refusal(403, { message: 'Only the desk itself may do this' })
    const { call, values, ...typed } = Object.fromEntries(await request.formData())
    const body = JSON.stringify({ ...JSON.parse(String(values)), ...typed })
    try {
      const answer = await callProcedure(String(call), new Request(request.url, { method: 'POST', body }), administrator)
      const text = await answer.text()
      return await show(text === '' || text === 'null' ? 'Done.' : `Done: ${text}`)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      return show(`Refused: ${(error.body as { message?: string }).message ?? ''}`)
    }
  }
}

const sectionOf = ({ title, detail, proof, actions }: Work): string => `<section>
<strong>${escapeHtml(title)}</strong>
<p>${escapeHtml(detail ?? '')}</p>
${proof === null ? '' : `<p><a href="/objects/${escapeHtml(proof)}" target="_blank">Screenshot</a></p>`}
${actions.map(formOf).join('\n')}
</section>`

function formOf({ label, call, values }: Action): string {
  const known = Object.fromEntries(Object.entries(values).filter(([, value]) => value !== null))
  const asked = Object.keys(values).filter((name) => values[name] === null)
  return `<form method="post">
<input type="hidden" name="call" value="${escapeHtml(call)}"><input type="hidden" name="values" value="${escapeHtml(JSON.stringify(known))}">
${asked.map((name) => `<input name="${escapeHtml(name)}" placeholder="${escapeHtml(name.replace('p_', '').replaceAll('_', ' '))}" required>`).join('')}
<button>${escapeHtml(label)}</button></form>`
}
