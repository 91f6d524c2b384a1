// @vitest-environment node
import { spawnSync } from 'node:child_process'
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import { type Backend, startBackend } from './backend.ts'
import { newClient, newMember } from './testClients.ts'

/**
 * Shared by all tests but the one about restarts. Hence each test makes members of its own and
 * counts only their rows, or what it has created itself.
 */
let backend: Backend
// Starting gets a minute, more than a hook has by default. The limit of 3 uploads a day is what
// the test of sealed addresses counts up to.
beforeAll(async () => { backend = await startBackend({ dailyUploads: 3 }) }, 60_000)
afterAll(() => backend.close())

describe('procedures', () => {
  it('take named parameters of every type and give JSON of the same types', async () => {
    // p_note is left out of the call below, so its default must apply. The big number exceeds 32
    // bits and must still arrive as a number.
    await backend.sql(`create function try_types(p_id uuid, p_days int[], p_data jsonb, p_note text default 'none') returns jsonb
      language sql as $$ select jsonb_build_object('id', p_id, 'days', p_days, 'data', p_data, 'note', p_note, 'big', 12345678901::int8) $$;
    `)
    await backend.sql(`grant execute on function try_types to anon`)
    // Both kinds of quotes in the text would break a statement into which values were pasted.
    const values = { p_id: '00000000-0000-4000-8000-000000000001', p_days: [1, 2], p_data: { text: `it's "quoted"` } }
    expect((await newClient(backend).rpc('try_types', values)).data).toEqual({
      id: values.p_id, days: values.p_days, data: values.p_data, note: 'none', big: 12345678901,
    })
  })

  it('refuse as the hosted service does', async () => {
    const { client } = await newMember(backend)
    const signedOut = newClient(backend)
    // Runs with its owner's rights, so the member needs a grant for this function alone and none
    // for refuse.
    await backend.sql(`create function try_refusal() returns void language sql security definer as $$ select refuse('quota_required', '7') $$`)
    await backend.sql(`grant execute on function try_refusal to authenticated`)
    // The first argument of refuse comes back as message and hint, the second as details.
    expect((await client.rpc('try_refusal'))).toMatchObject({
      status: 400, error: { code: 'P0001', message: 'quota_required', details: '7', hint: 'quota_required' },
    })
    // The grant names authenticated only. 42501 is the Postgres code for a missing right; without
    // a signed-in user it comes with 401.
    expect(await signedOut.rpc('try_refusal')).toMatchObject({ status: 401, error: { code: '42501' } })
    expect(await client.rpc('no_such_procedure', { p_id: 1 })).toMatchObject({ status: 404, error: { code: 'PGRST202' } })
    // A wrong parameter name is answered like an unknown procedure.
    expect(await client.rpc('change_display_name', { p_nom: 'x' })).toMatchObject({ status: 404, error: { code: 'PGRST202' } })
  })
})

describe('tables', () => {
  it('show each member the own rows only', async () => {
    const [ann, ben] = [await newMember(backend), await newMember(backend)]
    // Two rows for Ann and one for Ben: a length of 2 below shows that his is hidden from her.
    for (const { id } of [ann, ann, ben]) {
      await backend.sql(`insert into notifications (user_id, kind, title) values ($1, 'gift', 'A gift')`, [id])
    }
    // Builds a new query each time, because filters added to a builder stay in it.
    const page = () => ann.client.from('notifications').select('id, kind, title, read_at').order('id', { ascending: false })
    const { data } = await page()
    expect(data).toHaveLength(2)
    expect(data?.[0]).toEqual({ id: expect.any(Number), kind: 'gift', title: 'A gift', read_at: null })
    // The newest row comes first, so "less than" the first gives the second and "greater than" the
    // second gives the first: paging works in both directions.
    expect((await page().lt('id', data?.[0]?.id)).data).toEqual([data?.[1]])
    expect((await page().gt('id', data?.[1]?.id).limit(1)).data).toEqual([data?.[0]])
  })

  it('let a member change the own picture and nothing else', async () => {
    const [ann, ben] = [await newMember(backend), await newMember(backend)]
    // Returns the query unawaited, so that single() can be added where one row is expected.
    const change = (id: string, values: object) => ann.client.from('profiles').update(values).eq('id', id).select('id, avatar_url')
    // The allowed values: a file in the own folder, a picture from Google's host, and none at all.
    for (const picture of [
      `${backend.url}/storage/v1/object/public/avatars/${ann.id}/avatar.jpg?v=1`, 'https://lh3.googleusercontent.com/a/b=s96-c', null,
    ]) expect((await change(ann.id, { avatar_url: picture }).single()).data).toEqual({ id: ann.id, avatar_url: picture })
    // A foreign host, another member's folder, and an address that is merely too long on a host
    // allowed above.
    for (const picture of ['https://elsewhere.example.org/who-looks.jpg', `${backend.url}/storage/v1/object/public/avatars/${ben.id}/a.jpg`,
      `https://lh3.googleusercontent.com/${'x'.repeat(5000)}`]) {
      expect((await change(ann.id, { avatar_url: picture })).error?.message).toMatch(/Invalid link|too long/)
    }
    // Another member's row isn't refused but simply not found: the update touches no row, and
    // single() turns that into PGRST116.
    expect((await change(ben.id, { avatar_url: 'b.jpg' }).single()).error).toMatchObject({ code: 'PGRST116' })
    // The own row, but a column that members have no right to change.
    expect((await change(ann.id, { points: 5000 })).error).toMatchObject({ code: '42501' })
  })

  it('never take a request for SQL', async () => {
    const { client } = await newMember(backend)
    // Each entry puts SQL into another place: the columns, the table, the order, a filter's
    // column, a filter's value and the procedure's name. Nothing is sent before the loop below
    // awaits it.
    const attacks = [
      client.from('app_settings').select('id from app_settings; drop table profiles; --'),
      client.from('app_settings; drop table profiles').select('id'),
      client.from('app_settings').select('id').order('id; drop table profiles'),
      client.from('app_settings').select('id').eq('id) or (true', 1),
      client.from('app_settings').select('id').eq('id', `1'; drop table profiles; --`),
      client.rpc('my_status(); drop table profiles; --'),
    ]
    for (const attack of attacks) expect((await attack).error).not.toBeNull()
    // An error alone wouldn't show that no part was executed; the table must still be there with
    // its rows.
    expect(await backend.sql('select id from profiles limit 1')).toHaveLength(1)
  })
})

describe('stored files', () => {
  const picture = new Blob([new Uint8Array([0xff, 0xd8, 0xff, 1])], { type: 'image/jpeg' })
  const options = { contentType: 'image/jpeg', upsert: true }

  it('lie in their owner\'s folder, where nobody else writes', async () => {
    const [ann, ben] = [await newMember(backend), await newMember(backend)]
    const avatars = ann.client.storage.from('avatars')
    const path = `${ann.id}/avatar.jpg`
    expect((await avatars.upload(path, picture, options)).error).toBeNull()
    // Differs from picture in the last byte, so the download below shows whether the second upload
    // replaced the first.
    const bytes = new Uint8Array([0xff, 0xd8, 0xff, 2])
    expect((await avatars.upload(path, bytes, options)).error).toBeNull()
    // Without upsert an existing path is a conflict, even for its owner.
    expect((await avatars.upload(path, bytes, { contentType: 'image/jpeg' })).error).toMatchObject({ statusCode: '409' })
    expect((await avatars.upload(`${ann.id}/page.html`, '<p>', { contentType: 'text/html' })).error).toMatchObject({ statusCode: '415' })
    // The same path and options that worked for Ann, so the folder's owner makes the difference.
    expect((await ben.client.storage.from('avatars').upload(path, bytes, options)).error).toMatchObject({ statusCode: '403' })

    const { publicUrl } = avatars.getPublicUrl(path).data
    // The query that is added to get round caches must not change which file is found.
    expect(new Uint8Array(await (await fetch(`${publicUrl}?v=1`)).arrayBuffer())).toEqual(bytes)
    // Removing another's file gives an empty list and no error, so the listing that follows has to
    // prove that the file is still there.
    expect((await ben.client.storage.from('avatars').remove([path])).data).toEqual([])
    expect((await avatars.list(ann.id)).data?.map(({ name }) => name)).toEqual(['avatar.jpg'])
    expect((await avatars.remove([path])).data).toHaveLength(1)
    expect((await fetch(publicUrl)).ok).toBe(false)
  })

  it('that something was decided by can be neither replaced, removed nor added by their owner', async () => {
    const { client, id } = await newMember(backend)
    const proofs = client.storage.from('proofs')
    const [app] = await backend.sql<{ id: string }>(`insert into apps (owner_id, package_name) values ($1, 'com.example.certified') returning id`, [id])
    // $1 is the app, $2 the member and $3 the file's path. The host is invented and a query
    // follows, so the file must be recognised by its path within the address.
    const mission = `insert into missions (app_id, owner_id, kind, title, max_participants, days, reward, opens_at, image_a)
      values ($1, $2, 'ab', 'Vote', 5, 1, 20, now(), 'https://a.example/proofs/' || $3 || '?v=1') returning id`
    // Every record is run with the same three parameters. The path belongs in public_id here, and
    // the member's id merely fills image_url so that $2 is used.
    const proof = (kind: string) => `insert into app_proofs (app_id, kind, image_url, public_id, status)
      select $1, '${kind}', $2::uuid::text, $3, 'approved'`
    // The mission gets the picture 'other' in place of $3. Otherwise it would lock the file
    // itself, and the report's status would prove nothing.
    const submission = (status: string) => `with mission as (${mission.replace('$3', `'other'`)}),
      member as (insert into mission_members (mission_id, user_id, deposit) select id, $2, 0 from mission returning mission_id)
      insert into mission_reports (mission_id, user_id, status, images)
      select mission_id, $2, '${status}', jsonb_build_array(jsonb_build_object('url', 'https://a.example/proofs/' || $3 || '?v=1')) from member`
    // Five records that settle something, each with a file of its own. A rejected report counts
    // like an accepted one, since its picture was the ground for the decision.
    for (const [name, record] of Object.entries({
      group: proof('group'), completion: proof('completion'), vote: mission, accepted: submission('accepted'), rejected: submission('rejected'),
    })) {
      const path = `${id}/${name}.jpg`
      const replace = () => proofs.upload(path, picture, options)
      // Replacing works twice before the record exists, so the 403 afterwards is due to the record
      // and not to the path.
      expect([(await replace()).error, (await replace()).error], name).toEqual([null, null])
      await backend.sql(record, [app?.id, id, path])
      expect((await replace()).error, name).toMatchObject({ statusCode: '403' })
      expect((await proofs.remove([path])).data, name).toEqual([])
    }
    // Here the record names a file that was never uploaded; adding it after the decision is
    // refused as well.
    await backend.sql(submission('accepted'), [app?.id, id, `${id}/missing.jpg`])
    expect((await proofs.upload(`${id}/missing.jpg`, picture, options)).error).toMatchObject({ statusCode: '403' })
    // An upload whose answer got lost comes again.
    await backend.sql(submission('pending'), [app?.id, id, `${id}/waiting.jpg`])
    // A pending report has decided nothing yet, so its picture may still be replaced.
    for (let time = 0; time < 2; time++) expect((await proofs.upload(`${id}/waiting.jpg`, picture, options)).error).toBeNull()
  })

  it('are private in the bucket of bug reports but for signed addresses', async () => {
    const [ann, ben] = [await newMember(backend), await newMember(backend)]
    const path = `${ann.id}/bug_1_0.jpg`
    const files = ann.client.storage.from('bug_reports')
    await files.upload(path, picture, options)
    // The public address exists as text for any bucket, but for this one it must not deliver the
    // file.
    expect((await fetch(files.getPublicUrl(path).data.publicUrl)).ok).toBe(false)
    expect((await ben.client.storage.from('bug_reports').createSignedUrl(path, 60)).error).not.toBeNull()
    const { data } = await files.createSignedUrl(path, 60)
    expect((await fetch(data?.signedUrl ?? '')).ok).toBe(true)
    // The signature covers the path: with another file name in it, the address is worth nothing.
    expect((await fetch(data?.signedUrl.replace('bug_1_0', 'bug_1_1') ?? '')).ok).toBe(false)
  })

  it('of reports go to sealed addresses, a limited number a day', async () => {
    const { client, id } = await newMember(backend)
    const ask = (body: object) => client.functions.invoke('r2-upload-url', { body })
    const { data } = await ask({ sizes: [4, 5] })
    // The first item was requested for 4 bytes, which the uploads below keep to or break.
    const [item] = data.items
    const put = (size: number, type = 'image/jpeg') =>
      fetch(item.put_url, { method: 'PUT', headers: { 'content-type': type }, body: new Uint8Array(size) })
    // Size and type are sealed into the address: one byte more or another type gives 403.
    // Repeating the upload is fine, as its answer may have been lost.
    expect(await Promise.all([put(4), put(4), put(5), put(4, 'text/html')]).then((all) => all.map(({ status }) => status)))
      .toEqual([200, 200, 403, 403])
    // Right in size and type but with other content. The read below must still give the four zeros
    // of the first upload.
    await fetch(item.put_url, { method: 'PUT', headers: { 'content-type': 'image/jpeg' }, body: Uint8Array.of(9, 9, 9, 9) })
    const read = await fetch(item.url)
    expect([read.status, read.headers.get('content-type')]).toEqual([200, 'image/jpeg'])
    expect(new Uint8Array(await read.arrayBuffer()), 'the first file').toEqual(new Uint8Array(4))

    const statusOf = async (body: object) => (await ask(body)).error?.context.status
    expect(await statusOf({ sizes: [3_000_000] })).toBe(413)
    // 'constructor' is a name that every plain object inherits, so a careless lookup in a table of
    // types would accept it.
    for (const type of ['image/gif', 'constructor']) expect(await statusOf({ action: 'icon', size: 9, type })).toBe(400)
    // Without an error there is no status, so undefined means success.
    expect(await statusOf({ action: 'icon', size: 9, type: 'image/png' })).toBeUndefined()
    // The fourth file of the day: two from the sizes at the start and one icon make 3, while the
    // refused requests did not count.
    expect(await statusOf({ action: 'vnd_proof', kind: 'escrow', ref: id, size: 9 })).toBe(429)
  })

  it('go with their account, once it may go, but for proofs of payments', async () => {
    const { client, id } = await newMember(backend)
    const ask = async (body: object) => (await client.functions.invoke('r2-upload-url', { body })).data
    const [report] = (await ask({ sizes: [4] })).items
    const payment = await ask({ action: 'vnd_proof', kind: 'donate', ref: id, size: 4 })
    for (const { put_url } of [report, payment]) {
      await fetch(put_url, { method: 'PUT', headers: { 'content-type': 'image/jpeg' }, body: new Uint8Array(4) })
    }
    const avatars = client.storage.from('avatars')
    await avatars.upload(`${id}/avatar.jpg`, picture, options)
    // In the order of the lists below: a report's picture, the proof of a payment, and the avatar.
    const addresses = [report.url, `${backend.url}/objects/${payment.key}`, avatars.getPublicUrl(`${id}/avatar.jpg`).data.publicUrl]
    const readable = () => Promise.all(addresses.map(async (address) => (await fetch(address)).ok))

    // A refused deletion must leave all files in place, so this case comes before the one that
    // succeeds.
    await backend.sql('update profiles set is_admin = true where id = $1', [id])
    expect((await client.rpc('delete_my_account')).error?.message).toContain('Administrators')
    expect(await readable()).toEqual([true, true, true])
    await backend.sql('update profiles set is_admin = false where id = $1', [id])
    // The answer may get lost: the second call has nothing left to do.
    for (const _ of [1, 2]) expect((await client.rpc('delete_my_account')).error).toBeNull()
    // Polls because the files may go after the call has answered. The proof of payment alone stays
    // readable.
    await vi.waitFor(async () => expect(await readable()).toEqual([false, true, false]))
  })
})

it('tells a client of new rows of its own user only', async () => {
  const [ann, ben] = [await newMember(backend), await newMember(backend)]
  const listen = async ({ client }: typeof ann, filter?: string) => {
    const rows: Record<string, unknown>[] = []
    // Waits for the subscription: a row inserted earlier would be missed and the test would fail
    // by chance.
    await new Promise<void>((done, fail) => {
      client.channel(`notifications:${filter}`)
        .on('postgres_changes', { event: 'INSERT', schema: 'public', table: 'notifications', filter }, ({ new: row }) => rows.push(row))
        .subscribe((status, error) => { if (status === 'SUBSCRIBED') done(); else fail(error ?? new Error(status)) })
    })
    return rows
  }
  const annRows = await listen(ann, `user_id=eq.${ann.id}`)
  // Neither asking for another's rows nor asking for all shows them.
  const benRows = [await listen(ben, `user_id=eq.${ann.id}`), await listen(ben)]
  // Ann's row goes in first, so waiting for Ben's below gives a leak of hers time to show.
  for (const { id } of [ann, ben]) await backend.sql(`insert into notifications (user_id, title) values ($1, 'Hello')`, [id])
  await vi.waitFor(() => expect(benRows[1]).toHaveLength(1))
  expect(annRows).toEqual([expect.objectContaining({ id: expect.any(Number), user_id: ann.id, title: 'Hello', data: {} })])
  expect(benRows).toEqual([[], [expect.objectContaining({ user_id: ben.id })]])
  await Promise.all([ann, ben].map(({ client }) => client.removeAllChannels()))
})

it('closes every service for maintenance, in a way that web pages can read', async () => {
  const notice = { message: 'Nghỉ một lát', message_en: 'Back soon' }
  const { client } = await newMember(backend)
  backend.setMaintenance(notice)
  // The other tests use the same backend, so it must be opened again even when an expectation
  // fails.
  try {
    // Covers one path for each service and one that belongs to none of them.
    for (const path of ['/auth/v1/health', '/rest/v1/rpc/my_status', '/storage/v1/object/public/avatars/a.jpg', '/__gate.json']) {
      const response = await fetch(backend.url + path, { headers: { origin: 'http://localhost:5173' } })
      expect(response.status, path).toBe(503)
      expect(response.headers.has('x-quorvel-maintenance')).toBe(true)
      expect(response.headers.get('access-control-allow-origin')).toBe('*')
      // A page from another origin can't read a header of this kind unless it is exposed.
      expect(response.headers.get('access-control-expose-headers')).toContain('x-quorvel-maintenance')
      expect(await response.json()).toEqual(notice)
    }
    // The preflight must succeed even during maintenance: otherwise the browser would hold back
    // the request itself, and the page would never see the notice.
    const preflight = await fetch(`${backend.url}/rest/v1/rpc/my_status`, {
      method: 'OPTIONS', headers: { 'access-control-request-headers': 'apikey,x-client-info' },
    })
    expect([preflight.status, preflight.headers.get('access-control-allow-headers')]).toEqual([204, 'apikey,x-client-info'])
  } finally {
    backend.setMaintenance(undefined)
  }
  expect((await client.rpc('my_status')).error).toBeNull()
})

describe('malformed requests', () => {
  /** The first line of the answer to what no well-behaved client sends. */
  const answerTo = (text: string) => new Promise<string>((done, fail) => {
    // A raw socket is needed because fetch would correct such requests or refuse to send them. The
    // two line breaks end the headers, which the texts leave open.
    const socket = connect(Number(new URL(backend.url).port), '127.0.0.1', () => socket.write(`${text}\r\n\r\n`))
    socket.once('error', fail).once('data', (data) => {
      done(String(data).split('\r\n')[0] ?? '')
      socket.destroy()
    })
  })
  // Begins with the protocol version, because it is put behind a method and a path.
  const upgrade = 'HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket'

  // An unreadable path with and without an upgrade, an unreadable host, and a method that isn't
  // served. The upgrade has a case of its own because Node hands it to another handler than
  // ordinary requests.
  it.each([`GET //[ ${upgrade}`, 'GET //[ HTTP/1.1\r\nHost: x', 'GET / HTTP/1.1\r\nHost: a b[', 'TRACE / HTTP/1.1\r\nHost: x'])(
    'are refused: %j', async (text) => expect(await answerTo(text)).toBe('HTTP/1.1 400 Bad Request'))

  it('in bodies are refused, too, and a connection that breaks while it is opened harms nobody', async () => {
    const { client } = await newMember(backend)
    // 2000 arrays around a number: valid JSON, but deep enough to trouble code that walks it
    // recursively.
    let deep: unknown = 1
    for (let level = 0; level < 2000; level += 1) deep = [deep]
    expect(await client.rpc('record_report_typing', { p_report: null, p_stats: deep })).toMatchObject({ status: 400 })
    const signUp = (email: string, data = {}) => newClient(backend).auth.signUp({ email, password: 'long enough', options: { data } })
    // Postgres can't store a null character in text or jsonb. That has to come back as the
    // client's mistake, not as a failure of the server.
    expect((await signUp('null@example.org', { display_name: 'a\0b' })).error).toMatchObject({ status: 400 })
    expect((await signUp(`${'long'.repeat(70)}@example.org`)).error).toMatchObject({ status: 400 })

    await new Promise<void>((done) => {
      const socket = connect(Number(new URL(backend.url).port), '127.0.0.1')
      socket.once('close', () => done())
      // Resets the connection as soon as the request is written, so the server meets a dead socket
      // while it answers the upgrade.
      socket.write(`GET /realtime/v1/websocket?apikey=${backend.anonKey} ${upgrade}\r\n\r\n`, () => socket.resetAndDestroy())
    })
    // An ordinary call afterwards shows that the backend is still running.
    expect((await client.rpc('my_status')).error).toBeNull()
  })
})

it('keeps its data and its keys over a restart, takes new rules, and begins anew when told to', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'quorvel-kept-'))
  // One life of a backend on the shared folder. It counts the marker user before adding it, so 0
  // means new data and 1 means kept data.
  const countOf = async (options: object) => {
    const kept = await startBackend({ dataFolder, ...options })
    const [row] = await kept.sql<{ count: number }>(`select count(*)::int as count from auth.users where email = 'kept@example.org'`)
    if (row?.count === 0) await kept.sql(`insert into auth.users (email) values ('kept@example.org')`)
    const demo = await newClient(kept).auth.signInWithPassword({ email: 'linh@demo.example', password: 'quorvel12' })
    // Closing must come before the next start, which would otherwise find the folder in use.
    await kept.close()
    return { count: row?.count, key: kept.anonKey, signsIn: demo.error === null }
  }
  try {
    const first = await countOf({})
    expect(first).toMatchObject({ count: 0, signsIn: true })
    // Comparing with first includes the key, so clients that hold the old one keep working.
    expect(await countOf({})).toEqual({ ...first, count: 1 })
    // Another backend at work keeps its data to itself, also from one that would begin anew; a dead one doesn't.
    const lock = join(dataFolder, readdirSync(dataFolder).find((name) => name.startsWith('lock')) ?? '')
    // The parent process is certainly alive and isn't this one.
    writeFileSync(lock, String(process.ppid))
    await expect(countOf({ fresh: true })).rejects.toThrow(`in use by process ${process.ppid}`)
    // spawnSync returns when its process has ended, so this id belongs to a dead one and the lock
    // must be ignored.
    writeFileSync(lock, String(spawnSync(process.execPath, ['--version']).pid))
    // A content that differs from the current rules makes the next start apply them anew; the
    // marker user must survive that.
    writeFileSync(join(dataFolder, 'rules'), 'older rules')
    expect(await countOf({})).toEqual({ ...first, count: 1 })
    // Old data that lacks a column is refused by its name: otherwise the first call that needs it would fail.
    const kept = await startBackend({ dataFolder })
    await kept.sql('alter table push_tokens drop column updated_at')
    await kept.close()
    // Marks the rules as outdated again, so that the next start has to bring them and the damaged
    // table together.
    writeFileSync(join(dataFolder, 'rules'), 'older rules')
    await expect(countOf({})).rejects.toThrow('push_tokens.updated_at')
    // Counts 0 again, but with the same key as the very first start.
    expect(await countOf({ fresh: true })).toEqual(first)
  } finally {
    rmSync(dataFolder, { recursive: true, force: true })
  }
}, 120_000)

it('brings a notification to the phones of its member, once, and forgets those that are gone', async () => {
  const { client, id } = await newMember(backend)
  const ask = async (token: string) => (await fetch(`${backend.url}/push/phones/${token}`)).json()
  // Asked before anything is registered and awaited only after the notification, so the backend
  // has to hold the answer back until then.
  const told = ask('simulated-1')
  // The language belongs to the phone: 'en' is why the English title and text are expected below.
  // The phone 'gone' must have lost its registration by the end.
  for (const [token, lang] of [['simulated-1', 'en'], ['gone', 'vi']]) {
    await client.rpc('register_push_token', { p_token: token, p_platform: 'android', p_lang: lang }).throwOnError()
  }
  await backend.sql(`select notify_user($1, 'gift', 'Quà', 'A gift', 'Từ An', 'From An', '{"route": "/ledger"}')`, [id])
  // A list of exactly one entry: a second delivery of the same notification would show here.
  expect(await told).toEqual([{ title: 'A gift', body: 'From An', data: { route: '/ledger' } }])
  await vi.waitFor(async () => expect(await backend.sql('select token from push_tokens where user_id = $1', [id])).toEqual([{ token: 'simulated-1' }]))
  // An empty queue means that nothing is left to be delivered again.
  expect(await backend.sql('select * from push_queue')).toEqual([])
})
