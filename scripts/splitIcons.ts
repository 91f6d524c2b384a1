import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'

const set = 'react-icons/md'
const imports = /import\s*\{([^}]+)\}\s*from\s*["']react-icons\/md["'];?/g
const prefix = 'virtual:icon/'

/**
 * The icons stand in one module, so the first view would load those of every screen. In a build each icon becomes
 * a module of its own, which goes where it is used.
 */
export function splitIcons(): Plugin {
  const path = fileURLToPath(import.meta.resolve(set).replace(/index\.js$/, 'index.mjs'))
  const icons = new Map(readFileSync(path, 'utf8').split(/(?=^export function )/m).map((text) => [
    /^export function (\w+)/.exec(text)?.[1], text,
  ]))
  return {
    name: 'split-icons',
    apply: 'build',
    transform: {
      filter: { code: set },
      handler: (code) => code.replace(imports, (_, names: string) => names.split(',').map((name) => name.trim()).filter(Boolean)
        .map((name) => `import { ${name} } from '${prefix}${name.split(' ')[0]}';`).join(' ')),
    },
    resolveId: (id) => (id.startsWith(prefix) ? `\0${id}` : undefined),
    load(id) {
      if (!id.startsWith(`\0${prefix}`)) return undefined
      const icon = icons.get(id.slice(prefix.length + 1))
      if (icon === undefined) this.error(`There is no icon of this name: ${id}`)
      return { code: `import { GenIcon } from 'react-icons/lib';\n${icon}`, moduleSideEffects: false }
    },
  }
}
