import { isObject, type JsonObject } from '../core/json.ts'
import { type PagePath, pathTo } from '../core/paths.ts'

export const adminUserPath = (userId: string): PagePath => pathTo('/admin/users/:id', { id: userId })

const actionLabels: Readonly<Record<string, string>> = {
  ban: 'Khóa tài khoản',
  unban: 'Mở khóa',
  adjust_points: 'Chỉnh điểm',
  adjust_stars: 'Chỉnh sao',
  set_role: 'Đổi vai trò',
  update_settings: 'Sửa cấu hình',
  app_status: 'Đổi trạng thái app',
  clear_blocks: 'Xóa báo không tải được',
  release_device: 'Thả thiết bị',
  assign_device: 'Gán thiết bị',
}

/** An action that this version doesn't know shows as its code. */
export const adminActionLabel = (action = ''): string => (Object.hasOwn(actionLabels, action) ? actionLabels[action] ?? '' : action)

/** JSON for people: `{key: value}`, without quotation marks; what is missing reads "null". */
export function jsonAsText(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(jsonAsText).join(', ')}]`
  if (isObject(value)) return `{${Object.entries(value).map(([key, member]) => `${key}: ${jsonAsText(member)}`).join(', ')}}`
  return String(value ?? null)
}

/** A member of an object as text, whatever its type; empty when it is missing. */
export const wordOf = (json: JsonObject, key: string): string => ((json[key] ?? null) === null ? '' : jsonAsText(json[key]))

/** Anything but an object reads as one that says nothing. */
export const looseObject = (value: unknown): JsonObject => (isObject(value) ? value : {})

/** Anything but a list reads as the empty one, an item that is no object as one that says nothing. */
export const looseItems = (json: JsonObject, key: string): JsonObject[] => {
  const value = json[key]
  return Array.isArray(value) ? value.map(looseObject) : []
}

/** A value of a wrong type fails alone, and not the page that it stands on. */
export function orUnreadable<T, Fallback>(read: () => T, fallback: Fallback): T | Fallback {
  try {
    return read()
  } catch {
    return fallback
  }
}
