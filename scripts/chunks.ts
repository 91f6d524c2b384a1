interface ModuleGraph {
  getModuleInfo: (id: string) => { importedIds: readonly string[] } | null
}

/** Everything that the first view needs comes in one file instead of a hundred; the rest stays split by screen. */
export function chunkOf(entry: string) {
  let needed: Set<string> | undefined
  return (id: string, graph: ModuleGraph): string | null => {
    needed ??= reachableFrom(entry, graph)
    // The entry runs the application, so it stays apart from what other pages share with it.
    return needed.has(id) && id !== entry ? 'start' : null
  }
}

function reachableFrom(entry: string, graph: ModuleGraph): Set<string> {
  const reached = new Set([entry])
  for (const id of reached) graph.getModuleInfo(id)?.importedIds.forEach((imported) => reached.add(imported))
  return reached
}
