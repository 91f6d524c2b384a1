import { fileURLToPath } from 'node:url'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'
import { chunkOf } from './scripts/chunks.ts'
import { splitIcons } from './scripts/splitIcons.ts'

const races = 'server/races.test.ts'

// `vite build --mode android` makes the files for the Android host: its own phone layer, no simulated phone.
export default defineConfig(({ mode }) => ({
  plugins: [react(), splitIcons()],
  resolve: { conditions: [...(mode === 'android' ? ['android'] : []), 'module', 'browser', 'development|production'] },
  base: process.env.BASE,
  publicDir: mode === 'android' && 'src/platform/android/files',
  cacheDir: process.env.VITE_CACHE_DIR ?? 'node_modules/.vite',
  server: { port: Number(process.env.PORT) || 5173, strictPort: true },
  build: {
    target: 'es2022',
    outDir: process.env.VITE_OUT ?? (mode === 'android' ? 'dist/android' : 'dist/web'),
    emptyOutDir: true,
    chunkSizeWarningLimit: 800,
    rolldownOptions: {
      // Other pages, for tests and measurements.
      input: process.env.PAGES?.split(',') ?? 'index.html',
      output: { codeSplitting: { groups: [{ debugName: 'start', name: chunkOf(fileURLToPath(new URL('src/app/main.tsx', import.meta.url))) }] } },
    },
  },
  worker: { format: 'es' },
  test: {
    environment: 'happy-dom',
    // For a busy machine, and for the first test of a file, which waits for its code.
    testTimeout: 20_000,
    projects: [
      // With many others beside it a test may be late once; what fails twice is a fault.
      { extends: true, test: { name: 'unit', include: ['{src,server,scripts}/**/*.test.{ts,tsx}'], exclude: [races], retry: process.env.CI ? 1 : 0 } },
      // After all others: they judge how long calls wait for one another. The application repeats what a rare deadlock undid.
      { extends: true, test: { name: 'races', include: [races], sequence: { groupOrder: 1 }, retry: process.env.CI ? 1 : 0 } },
    ],
  },
}))
