import { startBackend } from './backend.ts'

const port = Number(process.env.BACKEND_PORT ?? 54321)
try {
  const backend = await startBackend({
    port,
    dataFolder: process.env.DATA_FOLDER ?? '.data',
    fresh: process.argv.includes('--fresh'),
    applicationUrl: process.env.APPLICATION_URL,
    confirmEmail: process.env.CONFIRM_EMAIL === '1',
  })
  console.log(`Backend: ${backend.url}`)
  const stop = () => { void backend.close().finally(() => process.exit()) }
  process.once('SIGINT', stop)
  process.once('SIGTERM', stop)
} catch (error) {
  const isTaken = error instanceof Error && 'code' in error && error.code === 'EADDRINUSE'
  console.error(isTaken ? `Port ${port} is taken. Choose another one with BACKEND_PORT.` : error)
  process.exit(1)
}
