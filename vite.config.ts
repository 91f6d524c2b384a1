import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'

// `vite build --mode android` makes the files for the Android host: its own phone layer, no simulated phone.
export default defineConfig(({ mode }) => ({
  plugins: [react()],
  resolve: { conditions: [...(mode === 'android' ? ['android'] : []), 'module', 'browser', 'development|production'] },
  cacheDir: process.env.VITE_CACHE_DIR ?? 'node_modules/.vite',
  server: { port: Number(process.env.PORT) || 5173, strictPort: true },
  build: {
    target: 'es2022',
    outDir: process.env.VITE_OUT ?? (mode === 'android' ? 'dist/android' : 'dist/web'),
    emptyOutDir: true,
    manifest: true,
    // Pages beside the application, for tests and measurements.
    rolldownOptions: { input: ['index.html', ...(process.env.EXTRA_PAGES?.split(',') ?? [])] },
  },
  worker: { format: 'es' },
  test: {
    environment: 'happy-dom',
    include: ['src/**/*.test.{ts,tsx}', 'server/**/*.test.ts', 'scripts/**/*.test.ts'],
  },
}))
