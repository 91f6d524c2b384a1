import { type BackendAccess, callBackend, serveInProject } from '../edge.ts'

/**
 * The edge function `case-picture`: shows a picture that the council judges, under an address that names only the case and
 * the picture's place in it. A trap shows a file that also stands beside it, by which everybody would know it.
 */
export async function casePicture(backend: BackendAccess, address: URL): Promise<Response> {
  const [p_case, p_picture] = address.pathname.split('/').slice(-2)
  const file = await callBackend(backend, 'case_picture_file', { p_case, p_picture }) as string | null
  if (file === null) return new Response(null, { status: 404 })
  const picture = await fetch(file)
  return new Response(picture.body, { status: picture.status, headers: {
    'content-type': picture.headers.get('content-type') ?? 'image/jpeg', 'x-content-type-options': 'nosniff',
    'cache-control': picture.ok ? 'public, max-age=31536000, immutable' : 'no-store', 'access-control-allow-origin': '*',
  } })
}

serveInProject((backend, request) => casePicture(backend, new URL(request.url)))
