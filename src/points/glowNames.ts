import { source } from '../backend/source.ts'

/** Last week's ranks of the members whose names glow, by user id. At worst nobody glows. */
export const glowNamesProvider = source<ReadonlyMap<string, number>>({
  name: 'glow_names',
  sections: ['everything'],
  lifetime: 'scope',
  fetch: () => new Map(),
})
