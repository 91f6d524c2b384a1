/*
 * Measures how much parseTodayBundle adds to the plain parsing of the same JSON text. A text of
 * 300 varied entries is made once, and the typical times of both ways to read it are divided by
 * each other. The entries are computed from their index alone, so the text is the same in every
 * run.
 */
import { performance } from 'node:perf_hooks'
import { parseTodayBundle } from '../../src/records/todayBundleRecord.ts'

/**
 * Makes a well-formed id that is the same each time: uuid(3, 12) is
 * 30000000-0000-4000-8000-000000000012. The kind must be a single digit.
 */
const uuid = (kind: number, index: number) => `${kind}0000000-0000-4000-8000-${String(index).padStart(12, '0')}`

/** An entry as the backend sends it: what equals the reader's default is left out. */
const appEntry = (index: number) => ({
  id: uuid(1, index),
  h: (index * 2_654_435_761).toString(16).padStart(16, 'a'),
  name: `Sổ tay công thức ${index}`,
  package_name: `com.example.studio${index % 40}.recipes${index}`,
  icon_url: `https://res.cloudinary.com/demo/image/upload/v1735600000/icons/${uuid(3, index)}.png`,
  play_url: `https://play.google.com/store/apps/details?id=com.example.studio${index % 40}.recipes${index}`,
  optin_url: `https://play.google.com/apps/testing/com.example.studio${index % 40}.recipes${index}`,
  description: index % 2 === 0 ? 'Mở tab Món mới, thêm một công thức rồi chụp màn hình.' : null,
  mode: index % 5 === 0 ? 'group' : 'pool',
  group_id: index % 5 === 0 ? uuid(4, index % 7) : null,
  owner_id: uuid(2, index % 40),
  owner_name: `Thành viên ${index % 40}`,
  owner_avatar: null,
  created_at: '2025-06-18T04:12:33.120944+00:00',
  production_at: index % 9 === 0 ? '2025-07-01T08:00:00+00:00' : null,
  status: 'active',
  owner_points: 3 * index + 1,
  install_count: 1 + (index % 20),
  testers_today: 1 + (index % 14),
  ...(index % 3 === 0 && { installed_by_me: true, my_streak: 1 + (index % 14) }),
  ...(index % 6 === 0 && { tested_today: true, my_report: { id: uuid(5, index), status: 'pending' } }),
  ...(index % 8 === 0 && { bonus_active: true, bonus_points: 2, bonus_max_users: 10 }),
})

const bundleText = () => {
  // Entries 0 to 249 are today's apps and 250 to 299 those in production. The remainders mix the
  // shapes: entry 0 has a group, a report and a bonus, while entry 1 has none of them.
  const apps = Array.from({ length: 300 }, (_, index) => appEntry(index))
  return JSON.stringify({
    today_apps: apps.slice(0, 250),
    production_apps: apps.slice(250),
    progress: { day: '2025-07-03', quota: 12, done: 4, gate: true, mode: 'pool', group_id: null },
    cleanup: { items: [], delete_days: 14, pause_hours: 48, is_admin: false },
  })
}

/** The typical time of one run, which a pause for memory or another program doesn't distort. */
function timeOf(run: () => unknown): number {
  // Sorting 200 samples and taking the one at index 100 gives the upper of the two middle values.
  const times = Array.from({ length: 200 }, () => {
    const start = performance.now()
    run()
    return performance.now() - start
  }).sort((a, b) => a - b)
  return times[times.length / 2] ?? 0
}

/** Times reading a day's bundle of 300 apps beside its plain JSON.parse, so that the machine's speed cancels out. */
export function benchBundle(): { name: string; value: number; limit: number; unit: string } {
  const text = bundleText()
  const read = () => parseTodayBundle(JSON.parse(text), undefined)
  // A first round whose result is dropped lets the engine compile the reader before it is timed.
  timeOf(read)
  // The reader's time includes its own JSON.parse, so the limit of 3 leaves it about two parses'
  // worth of time for its own work.
  return { name: "read the day's bundle of 300 apps", value: timeOf(read) / timeOf(() => JSON.parse(text)), limit: 3, unit: 'x JSON.parse' }
}
