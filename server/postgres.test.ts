// @vitest-environment node
import { expect, it } from 'vitest'
import { applyRules, hasPostgres, startPostgres, withClient } from './testPostgres.ts'

it.skipIf(!hasPostgres)(`the rules fit PostgreSQL 15, as hosted projects run it${hasPostgres ? '' : ' (not installed here)'}`, async () => {
  const server = await startPostgres()
  try {
    await withClient(server.reach('postgres'), async (client) => {
      await applyRules(client)
      // Again: a hosted project applies changed rules to the data it has.
      await applyRules(client)
      const member = '00000000-0000-4000-8000-000000000001'
      await client.query(`insert into auth.users (id, email) values ('${member}', 'member@example.org')`)
      await client.query(`begin; set local role authenticated; set local request.jwt.claims = '{"sub": "${member}", "role": "authenticated"}'`)
      await client.query('select claim_profile()')
      const { rows } = await client.query('select my_status() as status')
      expect(rows[0].status).toMatchObject({ has_profile: true, id: member })
    })
  } finally {
    await server.close()
  }
}, 120_000)
