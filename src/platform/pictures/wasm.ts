/** Compiles a codec that the build ships as a file. Tests read it from the project's folder, as they have no server. */
export async function compileWasm(address: string): Promise<WebAssembly.Module> {
  if (import.meta.env.MODE === 'test') {
    const { readFile } = await import('node:fs/promises')
    return WebAssembly.compile(await readFile(`.${address}`))
  }
  const answer = await fetch(address)
  if (!answer.ok) throw new Error(`${address}: HTTP ${answer.status}`)
  // Not compiled while streaming: an application's own files may come without the type that this asks for.
  return WebAssembly.compile(await answer.arrayBuffer())
}
