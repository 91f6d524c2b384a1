import { callProcedure } from '../backend/client.ts'
import { asObject, listOf, readJsonNumAsInt, textOf } from '../core/json.ts'

/** What became of the apps whose owners stayed away for so many days; those that something holds stay, with the reason. */
export async function adminPurgeInactiveApps(minDays: number) {
  const answer = asObject(await callProcedure('admin_purge_inactive_apps', { p_min_days: minDays }), 'admin_purge_inactive_apps')
  return {
    deleted: readJsonNumAsInt(answer.deleted),
    blocked: listOf(answer, 'blocked', (item) => {
      const app = asObject(item, 'blocked')
      return { name: textOf(app, 'name'), reason: textOf(app, 'reason') }
    }),
  }
}
