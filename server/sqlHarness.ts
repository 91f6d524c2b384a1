import { createHash } from 'node:crypto'
import { preparedPGlite } from './database.ts'

/** What a phone tells of an uploaded screenshot. Each number gives a picture unlike every other one. */
export function screenshot(number: number) {
  const digits = (length: number, kind: string) =>
    createHash('shake256', { outputLength: length / 2 }).update(`${kind} ${number}`).digest('hex')
  return {
    public_id: `shot-${number}`, url: `https://images.example.org/${number}.jpg`, width: 486, height: 1080,
    phash: digits(16, 'phash'), dhash: digits(16, 'dhash'), phash2: digits(64, 'phash2'), dhash2: digits(64, 'dhash2'),
    csig: digits(384, 'csig'),
  }
}

/** A database with every rule applied, to call its procedures as members do. It is always the same morning at first. */
export async function openTestDatabase() {
  const database = await preparedPGlite({ demo: false })
  await database.exec(`select set_app_clock('2030-01-01 06:00Z' - now())`)

  let people = 0
  let apps = 0
  let images = 0

  const rows = async <Row = Record<string, unknown>>(sql: string, values: unknown[] = []) =>
    (await database.query<Row>(sql, values)).rows

  /** Calls a procedure with the role and the claims of a session; null is the signed-out caller. */
  const call = async <Answer = Record<string, unknown>>(
    user: string | null, procedure: string, values: Record<string, unknown> = {}, anonymous = false,
  ) => database.transaction(async (transaction) => {
    const claims = user === null ? '' : JSON.stringify({ sub: user, role: 'authenticated', is_anonymous: anonymous })
    await transaction.query(`select set_config('request.jwt.claims', $1, true)`, [claims])
    await transaction.exec(`set local role ${user === null ? 'anon' : 'authenticated'}`)
    const names = Object.keys(values)
    const list = names.map((name, index) => `${name} => $${index + 1}`).join(', ')
    const result = await transaction.query<{ answer: Answer }>(
      `select ${procedure}(${list}) as answer`, Object.values(values))
    return result.rows[0]?.answer as Answer
  })

  const person = async (changes: Record<string, unknown> = {}) => {
    people += 1
    const id = `00000000-0000-4000-8000-${String(people).padStart(12, '0')}`
    await database.query('insert into auth.users (id, email) values ($1, $2)', [id, `person${people}@example.org`])
    const profile = { id, display_name: `Person ${people}`, device_id: `phone-${people}`, points: 100, ...changes }
    const columns = Object.keys(profile)
    await database.query(
      `insert into profiles (${columns.join(', ')}) values (${columns.map((_, index) => `$${index + 1}`).join(', ')})
       on conflict (id) do update set (${columns.join(', ')}) = row(${columns.map((name) => `excluded.${name}`).join(', ')})`,
      Object.values(profile))
    return id
  }

  /** An app that takes testers. */
  const app = async (owner: string, changes: Record<string, unknown> = {}) => {
    apps += 1
    const columns = { owner_id: owner, package_name: `org.example.app${apps}`, name: `App ${apps}`, ...changes }
    const names = Object.keys(columns)
    const [row] = await rows<{ id: string }>(
      `insert into apps (${names.join(', ')}) values (${names.map((_, index) => `$${index + 1}`).join(', ')}) returning id`,
      Object.values(columns))
    const id = row?.id ?? ''
    if (changes.status === undefined) await database.query(`update apps set status = 'active' where id = $1`, [id])
    return id
  }

  /** A screenshot unlike every other one; `like` repeats the picture of that number. */
  const image = (like?: number) => screenshot(like ?? (images += 1))

  return {
    database,
    rows,
    call,
    person,
    app,
    image,
    /** Lets hours go by. */
    pass: (hours: number) => rows('update app_clock set ahead = ahead + make_interval(secs => $1)', [hours * 3600]),
    set: (settings: string) => database.exec(`update app_settings set ${settings}`),
    points: async (user: string) =>
      (await rows<{ points: number }>('select points from profiles where id = $1', [user]))[0]?.points,
    submit: (user: string, app: string, comment: string | null = null, images = [image()]) =>
      call<Record<string, unknown> & { id: string }>(
        user, 'submit_report', { p_app: app, p_images: images, p_comment: comment }),
  }
}
