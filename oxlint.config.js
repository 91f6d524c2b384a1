/*
 * Sets the lint rules, above all the layering of src/. The order of the folders array drives it:
 * each folder except the last gets an override that forbids imports from the folders behind it. A
 * new folder therefore has to be put in its right place in that list.
 */
import { defineConfig } from 'oxlint'

/**
 * The order counts here too: quota may import from records, but not the other way round.
 */
const features = [
  'records', 'quota', 'feedback', 'catalogue', 'points', 'accounts', 'testing', 'missions', 'groups', 'council', 'payments',
  'notifications', 'admin',
]
/** A folder of `src/` imports from those before it, never from those behind it. */
const folders = ['core', 'platform', 'backend', 'ui', ...features, 'app']

/**
 * For ['ui', 'app'] the pattern matches '../ui/x.ts' and '../../app/x.ts'. The end narrows it,
 * here to screens, which features may not import even from features before them.
 */
const imports = (of, end = '') => `^(\\.\\./)+(${of.join('|')})/${end}`

/** Too new for the oldest web view that `capacitor.config.json` lets in. */
const tooNew = {
  files: ['src/**'],
  rules: {
    'no-restricted-properties': ['error',
      { object: 'URL', property: 'canParse', message: 'Use `parseUrl` of `core/url.ts`.' },
      { object: 'AbortSignal', property: 'any' },
    ],
  },
}

export default defineConfig({
  plugins: ['typescript', 'react', 'unicorn', 'import'],
  categories: { correctness: 'error' },
  rules: {
    'eqeqeq': 'error',
    'no-var': 'error',
    'prefer-const': 'error',
    'react/rules-of-hooks': 'error',
    'react/exhaustive-deps': 'error',
    'react/no-danger': 'error',
    'import/no-cycle': 'error',
  },
  overrides: [tooNew].concat(folders.slice(0, -1).map((folder, place) => ({
    files: [`src/${folder}/**`],
    rules: {
      'no-restricted-imports': ['error', {
        patterns: [
          { regex: imports(folders.slice(place + 1)), message: `"${folder}" stands before it in the order of folders.` },
          ...(folder === 'core' ? [{ regex: '^(\\.\\./|#)', message: 'The core stands alone.' }] : []),
          ...(features.includes(folder)
            ? [{ regex: imports(features.filter((other) => other !== folder), '.*Screen\\.tsx$'), message: "Open another feature's screen by its route path." }]
            : []),
        ],
      }],
    },
  }))),
  ignorePatterns: ['dist', 'android/app/src/main/assets'],
})
