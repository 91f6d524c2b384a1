interface ModuleGraph {
  getModuleInfo: (id: string) => { importedIds: readonly string[] } | null
}

/**
 * Everything that the first view needs comes in two files instead of hundreds, which are read side by side; an update
 * leaves that of the libraries as it was. The rest stays split by screen.
 */
export function chunkOf(entry: string) {
  let needed: Set<string> | undefined
  return (id: string, graph: ModuleGraph): string | null => {
    needed ??= reachableFrom(entry, graph)
    // The entry runs the application, so it stays apart from what other pages share with it.
    if (!needed.has(id) || id === entry) return null
    return id.includes('/node_modules/') ? 'libraries' : 'start'
  }
}

function reachableFrom(entry: string, graph: ModuleGraph): Set<string> {
  const reached = new Set([entry])
  for (const id of reached) graph.getModuleInfo(id)?.importedIds.forEach((imported) => reached.add(imported))
  return reached
}
