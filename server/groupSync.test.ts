// @vitest-environment node
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { openTestDatabase } from './sqlHarness.ts'

type Request = { url: string; body: Record<string, unknown> & { p_result: Record<string, unknown> } }

/** Runs the script as Google would, with stand-ins for its services. */
function openScript(properties: Record<string, string>, readGroup: () => string[]) {
  // Grows over all runs of one script; each run hands back the latest entry.
  const requests: Request[] = []
  let answer: unknown
  const services = {
    PropertiesService: {
      // Writes go into the object that the test passed in, so what the script remembers lasts from
      // one run to the next.
      getScriptProperties: () => ({ getProperty: (name: string) => properties[name] ?? null, setProperty: (name: string, value: string) => { properties[name] = value } }),
    },
    GroupsApp: { getGroupByEmail: () => ({ getUsers: () => readGroup().map((email) => ({ getEmail: () => email })) }) },
    UrlFetchApp: {
      fetch(url: string, { payload }: { payload: string }) {
        requests.push({ url, body: JSON.parse(payload) })
        return { getContentText: () => JSON.stringify(answer) }
      },
    },
  }
  const code = readFileSync(new URL('../tools/google-group-sync/Code', import.meta.url), 'utf8')
  // The services become parameters of the script, in the order in which their values are passed
  // below. The code is evaluated anew at each run, so its own variables start fresh and only the
  // properties carry over.
  const run = new Function(...Object.keys(services), 'Date', `${code}; return syncGroupMembers`)
  return (time: number, pending: number): Request | undefined => {
    answer = { matched: 0, awarded: 0, pending }
    // Only now() is replaced. A Date made from a given number works as usual, but one made without
    // arguments would still show the real time.
    class At extends Date {
      static override now = () => time
    }
    run(...Object.values(services), At)()
    return requests.at(-1)
  }
}

const minute = 60_000

it("reads the group while somebody waits, else once a day, and rests when Google's quota is used up", () => {
  let read = () => ['ann@example.org']
  const runAt = openScript({ BACKEND_URL: 'https://api.example.com', SYNC_SECRET: 's' }, () => read())
  const emailsAt = (minutes: number, pending: number) => runAt(1e12 + minutes * minute, pending)?.body.p_emails
  // The second number is the backend's answer to that run, so it shapes the runs after it: the 0
  // at 9.5 leads to null at 60. At 1450 a day has passed since the reading at 9.5.
  expect([emailsAt(0, 1), emailsAt(5, 1), emailsAt(9.5, 0), emailsAt(60, 0), emailsAt(10 + 24 * 60, 1)])
    .toEqual([['ann@example.org'], null, ['ann@example.org'], null, ['ann@example.org']])
  read = () => { throw new Error('Service invoked too many times for one day: groups read.') }
  const paused = runAt(1e12 + 1500 * minute, 1)?.body.p_result
  // The failed reading is no error: the one member known before is still reported, marked as
  // stale, and the pause lasts from minute 1500 to 1860, six hours.
  expect(paused).toMatchObject({ err: '', members: 1, members_stale: true, quota_pause_until: new Date(1e12 + 1860 * minute).toISOString() })
  read = () => ['ann@example.org', 'ben@example.org']
  // Ten minutes before the end of the pause nothing is read; at its very end the group is read
  // again, with the new member.
  expect([emailsAt(1850, 1), emailsAt(1860, 1)]).toEqual([null, ['ann@example.org', 'ben@example.org']])
})

it('sends what the backend takes', async () => {
  const db = await openTestDatabase()
  const ann = await db.person({ email: 'ann@example.org' })
  await db.rows(`update group_sync set secret_hash = encode(sha256('s'), 'hex')`)
  // The group spells the address with a capital, the profile without; the two must still match.
  const request = openScript({ BACKEND_URL: 'https://api.example.com', SYNC_SECRET: 's' }, () => ['Ann@example.org'])(Date.now(), 0)
  expect(request?.url).toBe('https://api.example.com/rest/v1/rpc/sync_group_members')
  expect(await db.call(null, 'sync_group_members', { ...request?.body, p_result: JSON.stringify(request?.body.p_result) }))
    .toEqual({ matched: 1, awarded: 1, pending: 0 })
  expect(await db.rows('select group_joined_verified_at is not null as is_confirmed from profiles where id = $1', [ann])).toEqual([{ is_confirmed: true }])
}, 60_000)
