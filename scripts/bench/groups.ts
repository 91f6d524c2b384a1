/*
 * Measures two costs of groups: the time of settle_due in a community of 5,000 before and after
 * running groups are added, and the frame times of the page of a group of fifty. The first needs a
 * real PostgreSQL server and gives a ratio of two medians from the same database. The second
 * answers two procedures of the page with made-up data, so the group is alike in every run.
 */
import type { Page } from '@playwright/test'
import { applyRules, hasPostgres, startPostgres, withClient } from '../../server/testPostgres.ts'
import { fillCommunity } from './community.ts'
import { longestFrame, scrollThrough, slowedFrameTimes } from './frames.ts'
import type { Measurement } from './measurement.ts'

/**
 * The insert below fills groups by integer division: app 15 gives (15 - 1) / 15 + 1 = 1, app 16
 * gives 2. Apps past 100 * 15 = 1,500 find no group in the join and stay as they are.
 */
const [groupCount, groupSize] = [100, 15]

/** A hundred groups in the middle of their days. */
const runningGroups = `
  insert into test_groups (kind, status, size, started_at, install_deadline, start_day, end_day, next_step)
  select 'std', 'active', ${groupSize}, app_time(), app_time(), quota_day() - 3, quota_day() + 11, app_time() + interval '12 days'
  from generate_series(1, ${groupCount});
  insert into group_members (group_id, user_id, app_id)
  select g.id, a.owner_id, a.id
  from (select id, row_number() over (order by seq) as n from test_groups) g
  join (select id, owner_id, row_number() over (order by id) as n from apps) a on (a.n - 1) / ${groupSize} + 1 = g.n;
  update apps a set mode = 'group', group_id = m.group_id, status = 'active' from group_members m where m.app_id = a.id;
  analyze`

/** What settling costs when nothing is due, with groups and without. It runs before most answers. */
export async function benchGroupSettling(): Promise<Measurement[]> {
  if (!hasPostgres) return []
  const server = await startPostgres()
  const times = await withClient(server.reach('postgres'), async (client) => {
    await applyRules(client)
    await fillCommunity(client, 5000)
    const settle = async () => {
      const start = performance.now()
      await client.query('select settle_due()')
      return performance.now() - start
    }
    // Sixty sorted samples always have an index 30, the upper of the two middle ones, so a few
    // disturbed calls hardly move the result.
    const usual = async () => {
      const samples: number[] = []
      while (samples.length < 60) samples.push(await settle())
      return samples.toSorted((a, b) => a - b)[30] ?? Number.POSITIVE_INFINITY
    }
    // The first calls settle what the new members bring.
    for (let call = 0; call < 30; call++) await settle()
    // Has to be taken before the groups are inserted, since both figures come from one database.
    const without = await usual()
    await client.query(runningGroups)
    await settle()
    return { without, with: await usual() }
  })
  await server.close()
  const name = `settle_due, ${times.without.toFixed(1)} ms without groups and ${times.with.toFixed(1)} ms with ${groupCount}`
  return [{ name, value: times.with / times.without, limit: 2, unit: 'times' }]
}

/**
 * Number 48 has done 48 and number 49 has done 49 % 49 = 0, so nobody reaches the 49 required.
 */
const member = (number: number) => ({
  user_id: `member${number}`, display_name: `Member ${number}`, is_me: number === 0, joined_at: '2025-07-01T08:00:00Z',
  installed_all_at: '2025-07-02T08:00:00Z', penalized: number % 9 === 0, done_today: number % 49, required_today: 49,
  installed_by_me: true, tested_by_me_today: number % 2 === 0, my_streak: 3, app: { id: `app${number}`, name: `App ${number}` },
})

/** Opens and scrolls the page of a group of fifty, on a processor four times slower than this one. */
export async function benchGroupPage(page: Page, origin: string): Promise<Measurement> {
  const group = { id: 'g', seq: 1, status: 'active', size: 50, member_count: 50, day_index: 3, total_days: 15 }
  const members = Array.from({ length: 50 }, (_, number) => member(number))
  const answers = { my_group_status: { current: group }, group_detail: { group, members, votes: [], can_open_vote: true } }
  for (const [procedure, json] of Object.entries(answers)) {
    // Preflight requests go on to the server. The made-up answers need the header themselves, or
    // the browser would refuse them to a page of another origin.
    await page.route(`**/rpc/${procedure}`, (route) => (route.request().method() === 'OPTIONS'
      ? route.continue()
      : route.fulfill({ headers: { 'access-control-allow-origin': '*' }, json })))
  }
  const view = page.getByRole('button', { name: 'View group' })
  // The first callback gets the page ready, the second does the opening and scrolling. An empty
  // list of times gives NaN, which is not below any limit.
  const [slowest = Number.NaN] = await slowedFrameTimes(page, async () => {
    await page.goto(origin)
    await page.getByRole('navigation', { name: 'Home' }).getByRole('button', { name: /Group test/ }).click()
    await view.waitFor()
    await page.waitForTimeout(2_000)
  }, async (devtools) => {
    await view.click()
    await page.getByText('Members (50)').waitFor()
    await scrollThrough(page, devtools)
  })
  return { name: 'open and scroll a group of 50', value: slowest, limit: longestFrame, unit: 'ms a frame' }
}
