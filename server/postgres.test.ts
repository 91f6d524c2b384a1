// @vitest-environment node
import { expect, it } from 'vitest'
import { fillCommunity, fillSubsystems } from '../scripts/bench/community.ts'
import { applyRules, hasPostgres, startPostgres, withClient } from './testPostgres.ts'

it.skipIf(!hasPostgres)(`the rules fit PostgreSQL 15, as hosted projects run it${hasPostgres ? '' : ' (not installed here)'}`, async () => {
  const server = await startPostgres()
  try {
    await withClient(server.reach('postgres'), async (client) => {
      // Runs against an empty server, without community data, and is skipped where PostgreSQL is
      // not installed.
      await applyRules(client)
      // Again: a hosted project applies changed rules to the data it has.
      await applyRules(client)
      const member = '00000000-0000-4000-8000-000000000001'
      await client.query(`insert into auth.users (id, email) values ('${member}', 'member@example.org')`)
      // The role and the claims are set local, so they last only as long as this transaction. It
      // stays open for the calls below, which therefore run as the signed-in member and not as the
      // owner of the database. The id is written into the text because a query of several
      // statements takes no parameters.
      await client.query(`begin; set local role authenticated; set local request.jwt.claims = '{"sub": "${member}", "role": "authenticated"}'`)
      await client.query('select claim_profile()')
      const { rows } = await client.query('select my_status() as status')
      expect(rows[0].status).toMatchObject({ has_profile: true, id: member })
    })
  } finally {
    await server.close()
  }
}, 120_000)

it.skipIf(!hasPostgres)('what falls due passes over everything that others are changing', async () => {
  const server = await startPostgres()
  try {
    await withClient(server.reach('postgres'), async (time) => {
      await applyRules(time)
      await fillCommunity(time, 50)
      await fillSubsystems(time, 50)
      // Makes all payouts due and moves the clock on by nine days, so that the steps have real
      // work to pass over.
      await time.query(`update payouts set status = 'due', next_at = app_time(); select set_app_clock('9 days')`)
      const warnings: unknown[] = []
      time.on('notice', ({ message }) => warnings.push(message))
      await withClient(server.reach('postgres'), async (members) => {
        for (const table of ['payouts', 'missions', 'council_cases', 'supreme_cases', 'vouch_requests', 'test_groups', 'apps', 'reports', 'profiles']) {
          // Locks all rows of the table the way an ordinary update would. If a step waited for
          // them, the test would hang, because the lock is let go only after the step has
          // answered.
          await members.query(`begin; select from ${table} for no key update`)
          await time.query('begin')
          expect((await time.query('select run_due_steps() as failed')).rows, table).toEqual([{ failed: [] }])
          expect(warnings, table).toEqual([])
          // Undoing the run gives the next table the same work that is due.
          await time.query('rollback')
          await members.query('rollback')
        }
      })
      // With no locks left, the same payouts are settled. This shows that they were passed over
      // before because they were locked, not because nothing was due.
      await time.query('select settle_due()')
      expect((await time.query(`select from payouts where status = 'due'`)).rows).toEqual([])
    })
  } finally {
    await server.close()
  }
}, 120_000)

it.skipIf(!hasPostgres)('administrators hear what a job left out because others were at it', async () => {
  const server = await startPostgres()
  try {
    await withClient(server.reach('postgres'), async (admin) => {
      await applyRules(admin)
      await fillCommunity(admin, 20)
      // The smallest id is taken through text, as PostgreSQL 15 has no min for uuid. The false in
      // set_config keeps the claims for the whole session, so later calls on this connection run
      // as the administrator.
      await admin.query(`update profiles set is_admin = true where id = (select min(id::text)::uuid from profiles);
        select set_config('request.jwt.claims', jsonb_build_object('sub', id, 'role', 'authenticated')::text, false) from profiles where is_admin;
        select set_app_clock('3 days')`)
      const run = async (job: string) => (await admin.query(`select ${job}() as answer`)).rows[0].answer
      await withClient(server.reach('postgres'), async (other) => {
        // Three members are held by the other connection. The settlement goes on without them and
        // reports them as busy.
        await other.query('begin; select from profiles where not is_admin limit 3 for no key update')
        expect(await run('admin_run_daily_settlement')).toMatchObject({ busy: 3 })
        // While another transaction holds this advisory lock, the group job refuses at once
        // instead of waiting.
        await other.query('select pg_advisory_xact_lock(7100)')
        await expect(run('admin_group_tick')).rejects.toThrow(/đang tự chạy/)
        // Ends the transaction, which frees both the rows and the advisory lock.
        await other.query('rollback')
      })
      // The second run settles just the three left out before, so nobody is settled twice, and
      // busy is absent once nothing was skipped.
      const { users, busy } = await run('admin_run_daily_settlement')
      expect({ users, busy }).toEqual({ users: 3, busy: undefined })
      expect(await run('admin_group_tick')).toBeNull()
    })
  } finally {
    await server.close()
  }
}, 120_000)
