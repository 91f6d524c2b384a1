import { startBackend } from '../server/backend.ts'
import { serveApplication } from './application.ts'

/** A backend of its own with the demo community, and the application that talks to it. */
export type World = Awaited<ReturnType<typeof createWorld>>

export async function createWorld() {
  let backend: Awaited<ReturnType<typeof startBackend>> | undefined
  const application = await serveApplication(() => {
    if (!backend) throw new Error('The backend is not up yet')
    return backend
  })
  const started = backend = await startBackend({ demo: true, applicationUrl: application.url })
  return {
    url: application.url,
    backend: started,
    /** An interval such as '1 day'; everything that is due by time becomes due. */
    moveClock: (interval: string) => started.sql(`select set_app_clock(app_time() - now() + $1::interval)`, [interval]),
    async close() {
      application.close()
      await started.close()
    },
  }
}
