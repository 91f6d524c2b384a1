/*
 * Turns a raw entry of the admin log into what a line shows: icon, title, detail text, admin, time
 * and the path of its target. readAuditEntry does the reading and leaves the wording to
 * describeAuditDetail, which depends on the action, and the link to pathOfTarget. An unknown
 * action still gives a full line, with a general icon, its code in the title and its data as plain
 * text.
 */
import type { IconType } from 'react-icons'
import {
  MdAdminPanelSettings, MdApps, MdCleaningServices, MdHistory, MdLock, MdLockOpen, MdSmartphone, MdStars, MdTune,
} from 'react-icons/md'
import { asObject, type JsonObject, optionalReal, optionalText, optionalTime, textOf } from '../core/json.ts'
import type { PagePath } from '../core/paths.ts'
import { appPagePath } from '../records/appRules.ts'
import { adminActionLabel, adminUserPath, jsonAsText, looseObject } from './adminTexts.ts'

const icons: Readonly<Record<string, IconType>> = {
  ban: MdLock,
  unban: MdLockOpen,
  adjust_points: MdStars,
  set_role: MdAdminPanelSettings,
  update_settings: MdTune,
  app_status: MdApps,
  clear_blocks: MdCleaningServices,
  release_device: MdSmartphone,
  assign_device: MdSmartphone,
}

/** One line of the log, ready to show; fails when a value has a wrong type. */
export function readAuditEntry(json: JsonObject) {
  const action = textOf(json, 'action')
  const table = optionalText(json, 'target_table')
  const targetId = optionalText(json, 'target_id')
  const target = optionalText(json, 'target_name') ?? targetId ?? ''
  return {
    icon: (Object.hasOwn(icons, action) && icons[action]) || MdHistory,
    title: adminActionLabel(action) + (target === '' ? '' : ` · ${target}`),
    detail: describeAuditDetail(action, looseObject(json.data), targetId),
    adminName: optionalText(json, 'admin_name') ?? '?',
    createdAt: optionalTime(json, 'created_at'),
    path: pathOfTarget(table, targetId),
  }
}

function pathOfTarget(table: string | undefined, id: string | undefined): PagePath | undefined {
  if (id === undefined) return undefined
  // Only rows of profiles and apps have a page to link to; an id from another table gives no path.
  return table === 'profiles' ? adminUserPath(id) : table === 'apps' ? appPagePath(id) : undefined
}

function describeAuditDetail(action: string, data: JsonObject, targetId: string | undefined): string {
  const word = (key: string) => jsonAsText(data[key])
  switch (action) {
    case 'ban':
      return (data.days ?? null) === null ? 'vô thời hạn' : `${word('days')} ngày`
    case 'adjust_points':
      // The plus is added for zero and up, while a negative number brings its own sign: delta 5,
      // note "x" and balance 20 give "+5 — x (còn 20)".
      return `${(optionalReal(data, 'delta') ?? 0) >= 0 ? '+' : ''}${word('delta')} — ${word('note')} (còn ${word('balance')})`
    case 'set_role':
      return `→ ${word('role')}`
    case 'update_settings': {
      const changed = (data.changed ?? null) === null ? {} : asObject(data.changed, 'changed')
      // Changes of a to 1 and b to 2 read "a = 1, b = 2"; none at all gives an empty text.
      return Object.entries(changed).map(([key, value]) => `${key} = ${jsonAsText(value)}`).join(', ')
    }
    case 'app_status':
      return `${word('from')} → ${word('to')}`
    case 'clear_blocks':
      return `xóa ${word('deleted')} báo${data.reactivate === true ? ', mở lại' : ''}`
    case 'release_device':
    case 'assign_device':
      return targetId ?? ''
    default:
      return jsonAsText(data)
  }
}
