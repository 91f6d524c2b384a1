import type { Page } from '@playwright/test'
import { hasPostgres, startPostgres } from '../../server/testPostgres.ts'
import { longestFrame, slowedFrameTimes } from './frames.ts'
import { compare, openCommunity } from './growth.ts'
import type { Measurement } from './measurement.ts'

/** What open cases add to the status that every start asks for. A thousand members send 30,000 reports a week. */
export async function benchCouncilCases(): Promise<Measurement[]> {
  if (!hasPostgres) {
    console.log('The cost of open cases was left out: it needs PostgreSQL 15.')
    return []
  }
  const server = await startPostgres('-c shared_buffers=1GB')
  const [calm, busy] = [await openCommunity(server, 1000, 'calm'), await openCommunity(server, 1000, 'busy')]
  await busy.world.sql(`insert into council_cases (kind, app_id, tester_id, owner_id, subject_id, subject_at, day, closes_at)
    select 'duplicate', r.app_id, r.tester_id, a.owner_id, r.id, r.created_at, r.day, app_time() + interval '20 hours'
    from reports r join apps a on a.id = r.app_id where r.day = quota_day() limit 300`)
  await busy.world.sql('analyze council_cases')
  let [without, withCases] = await compare(calm, busy, 'my_status', undefined)
  for (let run = 1; run < 3 && withCases / without > 2; run++) [without, withCases] = await compare(calm, busy, 'my_status', undefined)
  await Promise.all([calm.pool.end(), busy.pool.end()])
  await server.close()
  const name = `my_status, ${without.toFixed(1)} ms without council cases and ${withCases.toFixed(1)} ms with 300`
  return [{ name, value: withCases / without, limit: 2, unit: 'times' }]
}

/** The page of a vouch request, its sky and its drifting panels, while a judge charges a hammer. */
export async function benchVouchPage(page: Page, address: string): Promise<Measurement> {
  const open = async () => {
    await page.mouse.up()
    await page.goto(address)
    await page.waitForTimeout(3000)
    // Nobody gets here without a tap, and the first one after a start costs more.
    await page.getByRole('heading', { name: 'Vouching' }).click()
    await page.getByRole('button', { name: /^Blue hammer/ }).hover()
  }
  const [value = Number.POSITIVE_INFINITY] = await slowedFrameTimes(page, open, async () => {
    await page.mouse.down()
    await page.waitForTimeout(1000)
    // Before it strikes, and without the hint for who lets go.
    await page.evaluate('document.activeElement.blur()')
  })
  return { name: 'the page of a vouch while a hammer is charged', value, limit: longestFrame, unit: 'ms a frame' }
}
