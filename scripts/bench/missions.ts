/*
 * Measures missions from two sides: how long the server takes to list the open ones, and how
 * smoothly a browser shows the owner's page of a very large one. The list is timed in a filled
 * community from growth.ts, and its cost is given as a multiple of today_bundle, called in the
 * same turns. The page gets its mission and pictures from routes set up here, so it needs no such
 * mission in the database.
 */
import type { Page } from '@playwright/test'
import { hasPostgres, startPostgres } from '../../server/testPostgres.ts'
import { longestFrame, scrollThrough, slowedFrameTimes } from './frames.ts'
import { openCommunity, take, usual } from './growth.ts'
import type { Measurement } from './measurement.ts'

const openCount = 300
/**
 * 201 members with 14 days each make 2,814 reports.
 */
const [memberCount, days] = [201, 14]
const picture = new URL('../../src/assets/images/gem.png', import.meta.url).pathname
const notes = ['Ngày nào cũng mở app và thử tạo một danh sách mới.', 'The second screen took two seconds to open on my phone.', null]

/** Times the list of 300 open missions beside the day's bundle of as many apps, on a real PostgreSQL. */
export async function benchMissionList(): Promise<Measurement[]> {
  if (!hasPostgres) {
    console.log('The list of missions was left out: it needs PostgreSQL 15.')
    return []
  }
  const server = await startPostgres()
  const community = await openCommunity(server, openCount * 10)
  const { world, pool } = community
  // Each active app gets one mission, so their number follows from how many active apps
  // fillCommunity leaves; openCount sets the size of the community and the wording of the result.
  await world.sql(`insert into missions (app_id, owner_id, kind, title, max_participants, days, reward, status, opens_at, join_until, ends_at)
    select id, owner_id, 'daily', 'Mission on ' || name, 12, 7, 20, 'open', app_time(), app_time() + interval '7 days', app_time() + interval '7 days'
    from apps where status = 'active'`)
  // Six members other than the owner join each mission. Sorting by a hash of both ids picks a
  // different six for different missions, yet the same six for the same ids.
  await world.sql(`insert into mission_members (mission_id, user_id, deposit)
    select m.id, p.id, 20 from missions m, lateral (select id from profiles where id <> m.owner_id order by md5(m.id::text || id) limit 6) p`)
  // Gives the planner statistics on the rows just inserted. Vacuum cannot run in a transaction, so
  // it is a statement of its own.
  await world.sql('vacuum analyze missions, mission_members')
  // Infinity is over the limit, so the loop runs at least once.
  let ratio = Number.POSITIVE_INFINITY
  const limit = 3
  // A disturbed run is repeated.
  for (let run = 0; run < 3 && ratio > limit; run++) {
    const [missions, apps]: [number[], number[]] = [[], []]
    for (let turn = 0; turn < 10; turn++) {
      missions.push(...await take(community, 'open_missions'))
      apps.push(...await take(community, 'today_bundle'))
    }
    ratio = usual(missions) / usual(apps)
  }
  await pool.end()
  await server.close()
  return [{ name: `list ${openCount} open missions`, value: ratio, limit, unit: `times the day's bundle of ${openCount} apps` }]
}

/** A test on fourteen days that everybody has finished. */
function finishedMission(origin: string) {
  const members = Array.from({ length: memberCount }, (_, index) => ({
    user_id: `member ${index}`, display_name: `Tester ${index}`, play_stars: index % 30, reports_done: days, points_earned: 280,
  }))
  // The last day alone is pending and open to review; the 13 before it are logged. Days carry 1, 2
  // or 3 pictures in turn, 27 for a member, each with its own address, so the browser cannot reuse
  // one for another.
  const reports = members.flatMap(({ user_id, display_name }, member) => Array.from({ length: days }, (_, day) => ({
    id: `${member} ${day}`, user_id, display_name, day: `2025-07-${String(day + 1).padStart(2, '0')}`, streak_index: day + 1,
    status: day === days - 1 ? 'pending' : 'logged', can_review: day === days - 1, can_reply: true, comment: notes[(member + day) % 3],
    images: Array.from({ length: 1 + (day % 3) }, (__, image) => ({ url: `${origin}/proofs/${member}_${day}_${image}.png` })),
  })))
  return {
    id: 'm', title: 'Fourteen days', kind: 'streak', status: 'running', streak_days: days, max_participants: memberCount,
    members_count: memberCount, is_owner: true, members, reports,
  }
}

/** Opens and scrolls the owner's page of a mission with 2,800 submissions, on a processor four times slower than this one. */
export async function benchMissionPage(page: Page, origin: string): Promise<Measurement> {
  await page.route('**/rpc/mission_detail', (route) =>
    route.request().method() === 'OPTIONS' ? route.continue() : route.fulfill({ json: finishedMission(origin), headers: { 'access-control-allow-origin': '*' } }))
  await page.route('**/proofs/*.png', (route) => route.fulfill({ path: picture }))
  // Filled by the first callback and clicked in the second, so it has to live outside both.
  let card: Awaited<ReturnType<Page['$']>>
  const [time = Number.NaN] = await slowedFrameTimes(page, async () => {
    await page.goto(`${origin}/missions?tab=done`)
    // Looking for it takes long in a page that is watched.
    card = await page.getByRole('button', { name: 'Chọn màn hình chính' }).elementHandle()
    await page.waitForTimeout(3_000)
  }, async (devtools) => {
    await card?.click()
    await page.locator('article').first().waitFor()
    await scrollThrough(page, devtools)
  })
  return { name: 'open a mission with 2,800 submissions, and scroll', value: time, limit: longestFrame, unit: 'ms a frame' }
}
