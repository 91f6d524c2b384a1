/*
 * Starts the backend from environment variables and ends the process on a signal or a failed
 * start, with a short message when the port or the data folder is in use.
 */
import { startBackend } from './backend.ts'
import { FolderInUse } from './lock.ts'

const port = Number(process.env.BACKEND_PORT ?? 54321)
try {
  const backend = await startBackend({
    port,
    dataFolder: process.env.DATA_FOLDER ?? '.data',
    fresh: process.argv.includes('--fresh'),
    applicationUrl: process.env.APPLICATION_URL,
    confirmEmail: process.env.CONFIRM_EMAIL === '1',
  })
  // A hosted project schedules this.
  setInterval(() => { backend.sql('select settle_due()').catch((error: unknown) => console.error(error)) }, 60_000).unref()
  // Holds the first close, so that a second signal waits for it instead of closing twice; the
  // process exits even if closing fails.
  let closing: Promise<void> | undefined
  // Ctrl+C reaches this process more than once, from the terminal and from whoever started it.
  const stop = () => { closing ??= backend.close().finally(() => process.exit()) }
  process.on('SIGINT', stop)
  process.on('SIGTERM', stop)
} catch (error) {
  const isTaken = error instanceof Error && 'code' in error && error.code === 'EADDRINUSE'
  console.error(isTaken ? `Port ${port} is taken. Choose another one with BACKEND_PORT.` : error instanceof FolderInUse ? error.message : error)
  process.exit(1)
}
