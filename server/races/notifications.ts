/*
 * Puts bug reports under competing calls: rewards, replies, closing and repeated sending, all
 * against the same report rows. The queries compare a report's stored counters with its messages
 * and with the point ledger, and also look for notices without a target.
 */
import { expect } from 'vitest'
import { done, oneOf, repeat, type Race, type Subsystem } from './runner/race.ts'
import type { World } from './runner/world.ts'

/**
 * The pair comparison reports a row when either the message count or the reward differs. coalesce
 * lets a report without rewards compare with 0 instead of null.
 */
export const sums = {
  'a notice leads nowhere': `
    select distinct kind from (select kind, data from notifications union all select kind, data from member_notices) told
    where not data ?| array['route', 'chest_id']`,
  'a report and its conversation differ': `
    select id from bug_reports r where (n_messages, reward_total) <>
      (select count(*), coalesce(sum(points), 0) from bug_messages where report_id = r.id)`,
  'a report pays another reward than it shows': `
    select id from bug_reports r where reward_total <>
      (select coalesce(sum(delta), 0) from point_ledger where ref_id = r.id::text and reason = 'bug_report_bonus')`,
  'a report was paid twice': `
    select ref_id from point_ledger where reason = 'bug_report' group by 1 having count(*) > 1`,
}

const administrators = async (world: World, count: number): Promise<string[]> => {
  const ids = await world.members(count)
  await world.sql('update profiles set is_admin = true where id = any ($1)', [ids])
  return ids
}
const reportOf = async (world: World, member: string): Promise<string> => {
  await world.call([member, 'submit_bug_report', { p_body: 'The list jumps' }])
  // Looks the report up by member, so the member should have no earlier one.
  return (await world.sql('select id from bug_reports where user_id = $1', [member]))[0]?.id ?? ''
}

export const actions: Subsystem['actions'] = ({ members }) => [
  () => [oneOf(members), 'submit_bug_report', { p_body: `Idea ${Math.random()}` }],
  () => [oneOf(members), 'mark_notifications_read'],
]

export const races: Race[] = [
  {
    name: 'two administrators reward, answer and close one report while its reporter writes',
    async calls(world) {
      const [member, admins] = [await world.member({ points: 50 }), await administrators(world, 2)]
      const p_id = await reportOf(world, member)
      // Five turns of 6 calls make 30, ten of them rewards. The report is set to done on turns 0,
      // 2 and 4 and reopened on 1 and 3. The last map copies the readonly tuples into plain
      // arrays, which the type of a call needs.
      return repeat(5, (index) => index).flatMap((index) => [
        ...admins.map((admin) => [admin, 'admin_reward_bug_report', { p_id, p_points: 20, p_reason: 'Found a fault' }] as const),
        [oneOf(admins), 'reply_bug_report', { p_id, p_body: `Which phone? ${index}` }] as const,
        [oneOf(admins), 'admin_set_bug_report', { p_id, p_done: index % 2 === 0 }] as const,
        [member, 'reply_bug_report', { p_id, p_body: `This one ${index}` }] as const,
        [member, 'bug_report_thread', { p_id }] as const,
      ]).map((call) => [...call])
    },
    // Both administrators try five times, but the reward may go through once in total, not once
    // for each of them.
    check: (answers) => expect(done(answers).filter(({ procedure }) => procedure === 'admin_reward_bug_report')).toHaveLength(1),
  },
  {
    name: 'more reports at once than a day has room for, each sent twice',
    async calls(world) {
      const member = await world.member()
      // Indexes 0 and 8 carry the same text, so 16 calls hold 8 different reports, more than the 5
      // that the check allows.
      return repeat(16, (index) => [member, 'submit_bug_report', { p_body: `Report ${index % 8}` }])
    },
    check: async (_, world) => expect(await world.sql('select user_id from bug_reports group by 1 having count(*) > 5')).toEqual([]),
  },
]
