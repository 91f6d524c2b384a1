/** What the edge functions share: the backend that they work for, and how a hosted project starts them. */
export interface BackendAccess {
  backendUrl: string
  /** Past all row-level security: for procedures that nobody else may call. */
  serviceKey: string
}

export async function callBackend({ backendUrl, serviceKey }: BackendAccess, procedure: string, values: object): Promise<unknown> {
  const response = await fetch(`${backendUrl}/rest/v1/rpc/${procedure}`, {
    method: 'POST',
    headers: { apikey: serviceKey, authorization: `Bearer ${serviceKey}`, 'content-type': 'application/json' },
    body: JSON.stringify(values),
  })
  if (!response.ok) throw new Error(`${procedure}: HTTP ${response.status}`)
  return response.status === 204 ? undefined : response.json()
}

interface EdgeRuntime {
  env: { get: (name: string) => string | undefined }
  serve: (handler: (request: Request) => Promise<Response>) => unknown
}

type EdgeHandler = (backend: BackendAccess, request: Request, secret: (name: string) => string) => Promise<Response>

/** Answers requests in a hosted project. Elsewhere it does nothing: the local backend calls the functions itself. */
export function serveInProject(handler: EdgeHandler): void {
  const edge = (globalThis as { Deno?: EdgeRuntime }).Deno
  const secret = (name: string) => edge?.env.get(name) ?? ''
  edge?.serve((request) => handler(
    { backendUrl: secret('SUPABASE_URL'), serviceKey: secret('SUPABASE_SERVICE_ROLE_KEY') }, request, secret))
}
