import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'

const set = 'react-icons/md'
const imports = /import\s*\{([^}]+)\}\s*from\s*["']react-icons\/md["'];?/g
const prefix = 'virtual:icon/'
const drawing = fileURLToPath(new URL('../src/ui/icon.ts', import.meta.url))

interface Shape {
  tag: string
  attr: Record<string, string>
  child: Shape[]
}

/** Nearly every icon also has an invisible square. */
const shapesOf = ({ child }: Shape): string[] => child.filter(({ attr }) => attr.fill !== 'none').map((shape) =>
  `createElement(${[JSON.stringify(shape.tag), JSON.stringify(shape.attr), ...shapesOf(shape)].join(', ')})`)

/**
 * The icons stand in one module, so the first view would load those of every screen. In a build each icon becomes
 * a module of its own, which goes where it is used, and is drawn by `src/ui/icon.ts`.
 */
export function splitIcons(): Plugin {
  const path = fileURLToPath(import.meta.resolve(set).replace(/index\.js$/, 'index.mjs'))
  const functions = readFileSync(path, 'utf8').matchAll(/^export function (\w+) .*\n.*GenIcon\((.*)\)\(props\)/gm)
  const icons = new Map(Array.from(functions, ([, name, data]) => [name, data]))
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
      const name = id.slice(prefix.length + 1)
      const data = icons.get(name)
      if (data === undefined) this.error(`There is no icon of this name: ${name}`)
      const code = `import { createElement } from 'react'
import { icon } from ${JSON.stringify(drawing)}
export const ${name} = (props) => icon(${['props', ...shapesOf(JSON.parse(data) as Shape)].join(', ')})`
      return { code, moduleSideEffects: false }
    },
  }
}
