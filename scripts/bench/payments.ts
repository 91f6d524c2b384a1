/*
 * Measures the money overview of a member with many payouts, and the reading of QR codes from a
 * photo. Each is set against other work done in the same run: my_status for the first, preparing
 * the same photo for the second. The QR part runs in the browser, through a function that the
 * bench page puts on its window.
 */
import type { Page } from '@playwright/test'
import type { World } from '../../e2e/createWorld.ts'
import { newClient } from '../../server/testClients.ts'
import type { Measurement } from './measurement.ts'

/** All money of a member who has had to do with much of it, beside the same member's status. */
export async function benchMoney({ backend }: World): Promise<Measurement> {
  const { sql } = backend
  // The rows are made per paid mission of this owner: with three missions, 170 give 510 payouts
  // and the 670 below give 2,010 movements.
  await sql(`insert into payouts (mission_id, report_id, owner_id, tester_id, tester_name, amount, status)
    select mission_id, gen_random_uuid(), owner_id, gen_random_uuid(), 'An', 10000, 'confirmed' from paid_missions, generate_series(1, 170)
    where owner_id = (select id from profiles where email = 'minh@demo.example')`)
  await sql(`insert into escrow_moves (mission_id, kind, amount) select mission_id, 'admin', 1000 from paid_missions, generate_series(1, 670)
    where owner_id = (select id from profiles where email = 'minh@demo.example')`)
  const client = newClient(backend)
  await client.auth.signInWithPassword({ email: 'minh@demo.example', password: 'quorvel12' })
  const times = { my_vnd: [] as number[], my_status: [] as number[] }
  for (let round = 0; round < 15; round++) {
    // Taking turns lets a slow moment of the machine fall on both procedures.
    for (const procedure of ['my_vnd', 'my_status'] as const) {
      const start = performance.now()
      await client.rpc(procedure).throwOnError()
      times[procedure].push(performance.now() - start)
    }
  }
  // Index 7 is the middle of 15 sorted times.
  const [money = NaN, status = NaN] = [times.my_vnd, times.my_status].map((list) => list.sort((a, b) => a - b)[7])
  return { name: 'my_vnd with 500 payouts and 2,000 movements', value: money / status, limit: 3, unit: 'x my_status' }
}

/** Finding the codes in a photo, beside what is done to every screenshot of a transfer. */
export async function benchQrCodes(page: Page, origin: string): Promise<Measurement[]> {
  await page.goto(`${origin}/scripts/bench/pictures.html`)
  await page.waitForFunction(() => window.measureQrCodes !== undefined)
  const times = await page.evaluate(() => window.measureQrCodes?.())
  if (!times) throw new Error('The page has no measurement')
  // Unless both codes were found the ratio is NaN, so a scan that is quick because it misses one
  // gives no good figure.
  return [
    { name: 'reading the codes of a photo', value: times.found === 2 ? times.scan / times.prepare : Number.NaN, limit: 1, unit: 'x preparing it' },
    { name: 'reading the codes of a photo: longest task of the page', value: times.longestTask, limit: 50, unit: 'ms' },
  ]
}
