/*
 * Lets administrators act at the same moment as each other, as members and as the settlement of
 * time. The races get their administrators from one helper, prepare rows through `world` and
 * return the calls to be made. Where only certain outcomes are right, a `check` looks at the
 * answers or at the database afterwards. The queries in `sums` cover what must hold no matter
 * which calls were made.
 */
import { expect } from 'vitest'
import { done, oneOf, repeat, type Call, type Race, type Subsystem } from './runner/race.ts'
import type { World } from './runner/world.ts'

/**
 * Gold bonuses are added up per member: given, taken and given again is 1 - 1 + 1 = 1 and passes,
 * while given twice is 2 and shows up. For phones, `distinct on` with the descending id keeps the
 * latest log entry of each device. It's compared with the owner only if that entry is an
 * assignment, and a phone without an owner drops out in the join.
 */
export const sums = {
  'a gold bar of the administrator was given twice': `
    select user_id from gold_ledger where reason = 'gold_bonus' group by 1 having sum(delta) not in (0, 1)`,
  'a phone belongs to somebody else than the log says': `
    select d.device_id from devices d join profiles p on p.id = d.owner_id join (
      select distinct on (target_id) target_id, action, target_name from admin_actions where target_table = 'devices' order by target_id, id desc
    ) latest on latest.target_id = d.device_id where action = 'assign_device' and target_name <> p.display_name`,
}

/**
 * The role is written straight into the table, because `admin_set_role` is itself called by an
 * administrator and couldn't make the first one.
 */
async function administrators(world: World, count: number): Promise<string[]> {
  const ids = await world.members(count)
  await world.sql('update profiles set is_admin = true where id = any ($1)', [ids])
  return ids
}

/**
 * The three administrators are created once, when the list is built, and shared by its actions.
 * `act` returns a function, so the administrator, the member and the values are drawn anew for
 * each call.
 */
export const actions: Subsystem['actions'] = async ({ world, members }) => {
  const admins = await administrators(world, 3)
  const act = (procedure: string, values: (member: string) => Record<string, unknown>) => (): Call => {
    const member = oneOf(members)
    return [oneOf(admins), procedure, { p_user: member, ...values(member) }]
  }
  return [
    act('admin_adjust_points', () => ({ p_delta: oneOf([5, -5]), p_note: '' })),
    act('admin_set_gold_bonus', () => ({ p_on: oneOf([true, false]) })),
    act('admin_user_detail', () => ({})),
    () => [oneOf(admins), 'admin_stats'],
    () => [oneOf(admins), 'admin_glow_list'],
  ]
}

export const races: Race[] = [
  {
    name: 'the last points taken by many administrators',
    async calls(world) {
      const member = await world.member({ points: 100 })
      return (await administrators(world, 20)).map((admin): Call => [admin, 'admin_adjust_points', { p_user: member, p_delta: -60 }])
    },
    // The member has 100 points. One withdrawal of 60 leaves 40, which doesn't cover another, so
    // 19 of the 20 must fail. More than one success would mean that two calls had read the same
    // balance.
    check: (answers) => expect(done(answers)).toHaveLength(1),
  },
  {
    name: "two administrators who take each other's role",
    async calls(world) {
      const [one = '', other = ''] = await administrators(world, 2)
      const take = (by: string, from: string): Call => [by, 'admin_set_role', { p_user: from, p_role: 'member' }]
      return [take(one, other), take(other, one)]
    },
    // Whoever comes first takes from the other the right to act. Two successes would leave the
    // pair without any administrator, and none would mean that they blocked each other.
    check: (answers) => expect(done(answers)).toHaveLength(1),
  },
  {
    name: 'a group proof decided by many, and a declaration confirmed twice',
    // The administrators contradict each other on purpose: those with an even index approve the
    // proof and give the phone to the owner, the odd ones reject it and take the phone themselves.
    // With the owner's repeated claim that makes 30 calls on the same few rows.
    async calls(world) {
      const owner = await world.member()
      const app = await world.app(owner)
      const [proof] = await world.sql('select id from app_proofs where app_id = $1', [app])
      const [account] = await world.sql('select email from profiles where id = $1', [owner])
      return (await administrators(world, 10)).flatMap((admin, index): Call[] => [
        [admin, 'admin_review_app_group_proof', { p_proof: proof?.id, p_approve: index % 2 === 0 }],
        [admin, 'admin_assign_device', { p_device_id: `phone-${owner.slice(-12)}`, p_user: index % 2 === 0 ? owner : admin }],
        [owner, 'claim_group_joined', { p_email: account?.email ?? 'owner@example.org' }],
      ])
    },
  },
  {
    name: 'certificates decided by administrators while the last member of the council votes on them',
    // Six of the seven council members vote on all ten proofs beforehand, one member after
    // another. What is left for the race is the seventh vote on each proof and an administrator's
    // approval of the same proof.
    async calls(world) {
      const owners = await world.members(10)
      const apps = await world.apps(owners)
      await Promise.all(owners.map((owner, index) => world.call([owner, 'submit_completion_proof', {
        p_app: apps[index], p_image_url: `https://a.example/proofs/${owner}/completion_${apps[index]}.jpg`, p_public_id: 'x' }])))
      // Both ids are needed, since the council votes on the case while the administrator decides
      // on the proof.
      const proofs = await world.sql(`select id, case_id from app_proofs where app_id = any ($1) and kind = 'completion'`, [apps])
      const [last = '', ...council] = await world.members(7)
      const vote = (member: string) => proofs.map(({ case_id }): Call => [member, 'cast_council_vote', { p_case: case_id, p_duplicate: false }])
      for (const member of council) await Promise.all(vote(member).map(world.call))
      const [admin = ''] = await administrators(world, 1)
      return [...vote(last), ...proofs.map(({ id }): Call => [admin, 'admin_review_completion_proof', { p_proof: id, p_approve: true }])]
    },
  },
  {
    name: 'one broadcast sent again and again',
    async calls(world) {
      return (await administrators(world, 10)).map((admin): Call => [admin, 'admin_broadcast', { p_message: 'Good morning' }])
    },
    // Ten equal messages may leave only one entry in the log. The query counts every broadcast in
    // the database, not just those of this race.
    check: async (_, world) => expect(await world.sql(`select from admin_actions where action = 'broadcast'`)).toHaveLength(1),
  },
  {
    name: 'a name excluded while the others are approved',
    // The points must be booked before the week passes, so that the week being closed has a
    // ranking with `members[2]` in it. Its start is read as text and handed back unchanged as a
    // parameter.
    async calls(world) {
      const members = await world.members(12)
      await world.sql(`select book_points(user_id, 5000, 'test_report') from unnest($1::uuid[]) user_id`, [members])
      await world.pass(7 * 24)
      const [week] = await world.sql('select last_week()::text as start, close_ranking_week(last_week())')
      const [first = '', ...others] = await administrators(world, 10)
      return [
        ...others.map((admin): Call => [admin, 'admin_glow_approve_all', { p_week: week?.start }]),
        [first, 'admin_glow_review', { p_week: week?.start, p_user: members[2], p_status: 'rejected' }],
      ]
    },
    // The rejection has to last in either order: nine approvals of everybody may neither overwrite
    // it when they come later nor keep it out when they come first.
    check: async (_, world) => expect(await world.sql(`select from glow_reviews where status = 'rejected' and week = last_week()`)).toHaveLength(1),
  },
  {
    name: 'a day closed by hand while it is closed by itself',
    rounds: 2,
    // The 48 hours leave days to be settled for 300 members. Two settlements by hand, six
    // automatic ones and 20 members opening their bundle then compete for the same work.
    async calls(world) {
      const members = await world.members(300, { points: 500 })
      await world.reports(members, await world.apps(members.slice(0, 100)))
      await world.pass(48)
      return [
        ...(await administrators(world, 2)).map((admin): Call => [admin, 'admin_run_daily_settlement']),
        ...repeat(6, (): Call => [null, 'settle_due']), ...members.slice(0, 20).map((member): Call => [member, 'today_bundle']),
      ]
    },
  },
  {
    name: 'apps purged twice while their testers write and some owners come back',
    deletes: true,
    // Nine days of pause exceed the seven that the purge asks for, so all ten apps are due. The
    // last five owners each send a report for a tester's app before they try to reopen their own.
    // The owner who deletes the account is the first one, so that never touches an app being
    // reopened.
    async calls(world) {
      const owners = await world.members(10)
      const apps = await world.apps(owners)
      const testers = await world.members(10)
      const other = await world.app(testers[0] as string)
      await world.sql(`insert into app_installs (app_id, tester_id) select a, t from unnest($1::uuid[]) a, unnest($2::uuid[]) t`, [apps, testers])
      await world.sql(`update apps set status = 'draft', paused_reason = 'inactive' where id = any ($1)`, [apps])
      await world.sql(`update apps set paused_at = app_time() - interval '9 days' where id = any ($1)`, [apps])
      const back = owners.slice(5)
      for (const owner of back) await world.report(owner, other)
      return [
        ...(await administrators(world, 3)).map((admin): Call => [admin, 'admin_purge_inactive_apps', { p_min_days: 7 }]),
        ...testers.map((tester): Call => [tester, 'today_bundle']),
        ...back.map((owner): Call => [owner, 'set_app_status', { p_id: apps[owners.indexOf(owner)], p_status: 'active' }]),
        [owners[0] as string, 'delete_my_account'],
      ]
    },
    // The purge may win, and then the reopening fails and isn't counted. But an owner who was told
    // that the app is open must still have it: three successful answers need three active apps.
    async check(answers, world) {
      const reopened = done(answers).flatMap(({ procedure, value }) => (procedure === 'set_app_status' ? [value?.id] : []))
      expect(await world.sql(`select from apps where id = any ($1) and status = 'active'`, [reopened])).toHaveLength(reopened.length)
    },
  },
]
