/*
 * Puts renames, claims to a Google Group address and the deletion of an account under load. Each
 * race first prepares its members, apps and reports through `world`, step by step, and then
 * returns a list of calls without running them. A call is a member, a procedure and its
 * parameters, with null in the member's place for work that nobody is signed in for. The queries
 * in `sums` describe states that must not exist, whatever order the calls took.
 */
import { oneOf, repeat, shuffled, type Call, type Race, type Subsystem } from './runner/race.ts'

/**
 * Each key words a breach and its query selects the rows that prove it, so no rows means that the
 * rule holds. Profiles without an address are left out of the first query, since `group by` would
 * otherwise put all the nulls into one group and report it.
 */
export const sums = {
  'an address of the Google Group counts for two members': `
    select group_email from profiles where group_email is not null group by 1 having count(*) > 1`,
  'points for the Google Group without an address in it': `
    select id from profiles where onboarding ? 'group' and group_joined_verified_at is null`,
}

/**
 * These are functions rather than finished calls, so each use draws a member and a name afresh.
 * The slice skips the leading "0." of the random number and keeps up to eight characters.
 */
export const actions: Subsystem['actions'] = ({ members }) => [
  () => [oneOf(members), 'change_display_name', { p_name: `Name ${Math.random().toString(36).slice(2, 10)}` }],
  () => [oneOf(members), 'my_status'],
  () => [oneOf(members), 'my_hub'],
  () => [null, 'settle_due'],
]

export const races: Race[] = [
  {
    name: 'renames and a gift with the last points',
    // The gift takes all 10 points the owner has, so a paid rename that gets in first leaves too
    // little for it. The 19 names differ by their index, which keeps the renames from being
    // refused for clashing with each other.
    async calls(world) {
      const [owner, tester] = [await world.member({ points: 10, name_changes: 1 }), await world.member()]
      const report = await world.report(tester, await world.app(owner))
      return [
        ...repeat(19, (index): Call => [owner, 'change_display_name', { p_name: `Wish ${report.slice(0, 8)} ${index}` }]),
        [owner, 'gift_points', { p_report: report, p_amount: 10 }],
      ]
    },
  },
  {
    name: 'two members who take each other’s name',
    // The swap relies on `people` being in ascending order of id. For members a and b the query
    // then returns the names of b and a, so a asks for b's name and b for a's.
    async calls(world) {
      const people = await world.members(2)
      const names = await world.sql('select display_name from profiles where id = any ($1) order by id desc', [people])
      return people.map((member, index) => [member, 'change_display_name', { p_name: names[index]?.display_name }])
    },
  },
  {
    name: 'one address of the Google Group for many, and for the one who has it',
    // The order of the preparation matters: another member claims the address first, time passes
    // and is settled, and only then does the owner's profile get it as its email. The race then
    // has ten fresh claims, the owner's, a repeated one from the first claimant, a settlement and
    // three gifts by that claimant.
    async calls(world) {
      const [owner, ...others] = await world.members(12)
      const address = `${owner}@example.org`
      const claim = (member = ''): Call => [member, 'claim_group_joined', { p_email: address }]
      await world.call(claim(others[0]))
      await world.pass(1)
      await world.call([null, 'settle_due'])
      await world.sql('update profiles set email = $2 where id = $1', [owner, address])
      return [...others.slice(1).map(claim), claim(owner), claim(others[0]), [null, 'settle_due'],
        ...repeat(3, (): Call => [others[0] as string, 'gift_song_play', { p_fee: 0 }])]
    },
  },
  {
    name: 'an address found in the Google Group while its owner takes it from another member',
    rounds: 20,
    // The owner's claim stands in the middle of six confirmations, so confirmations can land on
    // both sides of it. `p_emails` is written as a Postgres array literal with one element.
    async calls(world) {
      const [owner, other] = await world.members(2)
      const address = `${owner}@example.org`
      await world.call([other as string, 'claim_group_joined', { p_email: address }])
      await world.sql('update profiles set email = $2 where id = $1', [owner, address])
      return [
        ...repeat(3, (): Call => [null, 'confirm_group_addresses', { p_emails: `{${address}}` }]),
        [owner as string, 'claim_group_joined', { p_email: address }],
        ...repeat(3, (): Call => [null, 'confirm_group_addresses', { p_emails: `{${address}}` }]),
      ]
    },
  },
  {
    name: 'an account deleted while everything happens to it',
    deletes: true,
    // The member gets something at each end of the relations before leaving: a report sent and one
    // received, an app, a chest and a phone. The penalty of 40 points gives `quota_restore_gold`
    // something to work on.
    async calls(world) {
      const [me, other, third] = await world.members(3, { gold_bars: 1 }) as [string, string, string]
      const [mine, theirs] = [await world.app(me), await world.app(other)]
      const [sent, received] = [await world.report(me, theirs), await world.report(other, mine)]
      const [chest] = await world.sql(`select give_gift_chest($1, 30, '', '') as id`, [me])
      await world.sql(`select book_points($1, -40, 'quota_penalty', p_note => 'race')`, [me])
      const [phone] = await world.sql('select device_id from profiles where id = $1', [me])
      const calls = shuffled<Call>([
        [me, 'open_gift_chest', { p_id: chest?.id }],
        [me, 'quota_restore_gold'],
        [me, 'my_status'],
        [me, 'my_hub'],
        [me, 'leaderboard', { p_period: 'week' }],
        [me, 'change_display_name', { p_name: `Gone ${me.slice(-6)}` }],
        [me, 'register_device', { p_device_id: phone?.device_id, p_is_emulator: false, p_model: 'M' }],
        [me, 'register_push_token', { p_token: me, p_platform: 'android', p_lang: 'en' }],
        [me, 'review_report', { p_report: received, p_accept: true }],
        [me, 'gift_points', { p_report: received, p_amount: 2 }],
        [me, 'set_app_status', { p_id: mine, p_status: 'draft' }],
        [me, 'set_app_bonus', { p_app: mine, p_points: 2, p_users: 2 }],
        [me, 'set_app_favorite', { p_app: theirs, p_on: true }],
        [me, 'unmark_installed', { p_app: theirs }],
        [me, 'add_report_images', { p_report: sent, p_images: world.shots() }],
        [me, 'delete_app', { p_app: mine }],
        [other, 'review_report', { p_report: sent, p_accept: false, p_reason: 'wrong app' }],
        [other, 'gift_points', { p_report: sent, p_amount: 2 }],
        [other, 'reply_report', { p_report: sent, p_message: 'Thanks' }],
        [other, 'delete_app', { p_app: theirs }],
        [other, 'leaderboard', { p_period: 'all' }],
        [third, 'submit_report', { p_app: mine, p_images: world.shots() }],
        [third, 'mark_installed', { p_app: mine }],
        [third, 'report_block', { p_app: mine }],
        [null, 'settle_due'],
        [null, 'refresh_leaderboards'],
      ])
      // The 26 calls are shuffled, so the account goes after a different six each time. The second
      // deletion comes last and meets an account that may be gone already.
      return [...calls.slice(0, 6), [me, 'delete_my_account'], ...calls.slice(6), [me, 'delete_my_account']]
    },
  },
]
