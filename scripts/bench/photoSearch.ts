/*
 * Measures similar_photo among 30,000 screenshots against a look-up by primary key in the same
 * table. One screenshot of the demo community serves as the pattern for all the others and as the
 * one searched for. Both queries run 200 times one after the other, so the quotient of the totals
 * is that of single queries.
 */
import { startBackend } from '../../server/backend.ts'
import type { Measurement } from './measurement.ts'

const photos = 30_000
const testers = 100

/** Looking for a screenshot that was sent before, among those of a busy community, beside one look-up by key. */
export async function benchPhotoSearch(): Promise<Measurement> {
  const backend = await startBackend({ demo: true })
  try {
    const [sample] = await backend.sql<{ id: string; tester_id: string; report_id: string; app_id: string }>('select * from report_images limit 1')
    if (!sample) throw new Error('The demo community has no screenshots')
    // Spares the insert the work of triggers, foreign key checks among them, so the made-up
    // testers below need no profiles.
    await backend.sql(`alter table report_images disable trigger all`)
    // Fields not named here are copied from the sample. Row 205 is dated 205 % 7 = 2 days back and
    // belongs to the tester ending in 5; every hundredth row stays with the sample's tester. The
    // condition n > 0 ties the random shape to its row, or one shape could serve them all.
    await backend.sql(`insert into report_images select (jsonb_populate_record(i, jsonb_build_object(
        'id', gen_random_uuid(), 'public_id', 'bench-' || n, 'position', n, 'day', quota_day() - (n % 7)::int,
        'shape', (select string_agg((random() > 0.5)::int::text, '') from generate_series(1, 256) where n > 0),
        'tester_id', case when n % ${testers} = 0 then i.tester_id else ('00000000-0000-4000-8000-' || lpad((n % ${testers})::text, 12, '0'))::uuid end
      ))).* from report_images i, generate_series(1, ${photos}) n where i.id = $1`, [sample.id])
    await backend.sql('analyze report_images')
    const timeOf = async (query: string, values: unknown[]) => {
      const start = performance.now()
      for (let run = 0; run < 200; run++) await backend.sql(query, values)
      return performance.now() - start
    }
    const search = () => timeOf(`select similar_photo($1, gen_random_uuid(), $2, quota_day(), i.shape, i.colors)
      from report_images i where i.id = $3`, [sample.tester_id, sample.app_id, sample.id])
    const lookUp = () => timeOf('select * from report_images where id = $1', [sample.id])
    // The first 200 runs of both are thrown away, so caches are warm when the timing starts.
    await search()
    await lookUp()
    return { name: `find a screenshot among ${photos}`, value: await search() / await lookUp(), limit: 50, unit: 'x a look-up by key' }
  } finally {
    await backend.close()
  }
}
