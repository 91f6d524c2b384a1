import { FormatError } from './backendErrors.ts'

/**
 * Strict readers for what the backend sends. A missing or null member gives the default;
 * a member of another type fails the whole read. 0, false and the empty text are values.
 */
export type JsonObject = { readonly [key: string]: unknown }

export const isObject = (value: unknown): value is JsonObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const wrongType = (key: string, expected: string, value: unknown) =>
  new FormatError(`${key}: expected ${expected}, got ${Array.isArray(value) ? 'list' : typeof value}`)

export function asObject(value: unknown, name = 'answer'): JsonObject {
  if (isObject(value)) return value
  throw wrongType(name, 'object', value)
}

export function asList(value: unknown, name = 'answer'): readonly unknown[] {
  if (Array.isArray(value)) return value
  throw wrongType(name, 'list', value)
}

export function optionalText(json: JsonObject, key: string): string | undefined {
  const value = json[key]
  if (value === undefined || value === null) return undefined
  if (typeof value !== 'string') throw wrongType(key, 'text', value)
  return value
}

export function requiredText(json: JsonObject, key: string): string {
  const value = optionalText(json, key)
  if (value === undefined) throw new FormatError(`${key}: missing`)
  return value
}

export const textOf = (json: JsonObject, key: string, fallback = ''): string => optionalText(json, key) ?? fallback

export function optionalInt(json: JsonObject, key: string): number | undefined {
  const value = json[key]
  if (value === undefined || value === null) return undefined
  if (typeof value !== 'number') throw wrongType(key, 'number', value)
  return Math.trunc(value)
}

export const intOf = (json: JsonObject, key: string, fallback = 0): number => optionalInt(json, key) ?? fallback

export const flagOf = (json: JsonObject, key: string): boolean => json[key] === true

/** Yes, no, or nothing said. */
export function optionalBoolean(json: JsonObject, key: string): boolean | undefined {
  const value = json[key]
  if (value === undefined || value === null) return undefined
  if (typeof value !== 'boolean') throw wrongType(key, 'boolean', value)
  return value
}

/** An ISO-8601 text as a point in time; an unreadable text or another type gives none. A mere day begins here, not in UTC. */
export function parseDateTimeOrNull(value: unknown): Date | undefined {
  if (typeof value !== 'string' || !/^\d{4}-\d{2}-\d{2}/.test(value)) return undefined
  const time = new Date(value.length === 10 ? `${value}T00:00` : value.replace(' ', 'T'))
  return Number.isNaN(time.getTime()) ? undefined : time
}

/** The day of a text as it stands there, "2025-07-03": as a point in time it would move with the time zone. */
export const readDayKey = (value: unknown): string | undefined =>
  parseDateTimeOrNull(value) && String(value).slice(0, 10)

export const optionalTime = (json: JsonObject, key: string): Date | undefined => parseDateTimeOrNull(json[key])

/** A missing list reads as empty. */
export function listOf<T>(json: JsonObject, key: string, read: (item: unknown) => T): T[] {
  const value = json[key]
  if (value === undefined || value === null) return []
  return asList(value, key).map(read)
}

export function optionalReal(json: JsonObject, key: string): number | undefined {
  const value = json[key]
  if (value === undefined || value === null) return undefined
  if (typeof value !== 'number') throw wrongType(key, 'number', value)
  return value
}

// ---------------------------------------------------------------------------------------------- lenient readers
// They forgive a wrong type. Only for what is known to come in several forms: a new record takes `intOf` and its kin.

/** A blank text, or anything but a text, gives none. */
export const readTrimmedText = (value: unknown): string | undefined =>
  typeof value === 'string' ? value.trim() || undefined : undefined

/** Anything but a number gives the default. */
export const readJsonNumAsInt = (value: unknown, fallback = 0): number =>
  typeof value === 'number' ? Math.trunc(value) : fallback

/** Anything but true and false gives none. */
export const optionalFlag = (json: JsonObject, key: string): boolean | undefined => {
  const value = json[key]
  return typeof value === 'boolean' ? value : undefined
}

export const optionalObject = (json: JsonObject, key: string): JsonObject | undefined => {
  const value = json[key]
  return isObject(value) ? value : undefined
}

/** An object as a map from text to whole number; null counts 0, anything but an object gives the empty map. */
export function parseIntMap(value: unknown): Record<string, number> {
  if (!isObject(value)) return {}
  return Object.fromEntries(Object.keys(value).map((key) => [key, intOf(value, key)]))
}

/** Anything but a number gives none. */
export const asNullableInt = (value: unknown): number | undefined =>
  typeof value === 'number' ? Math.trunc(value) : undefined

/** A number, or a text that holds a whole number; none for anything else. */
export function readJsonIntOrNull(value: unknown): number | undefined {
  if (typeof value === 'number') return Math.trunc(value)
  return typeof value === 'string' && /^\s*[-+]?\d+\s*$/.test(value) ? Number(value) : undefined
}

export const readJsonInt = (value: unknown, fallback = 0): number => readJsonIntOrNull(value) ?? fallback

/** Unlike a missing value, one that can't be read counts 0. */
export const optionalLenientInt = (json: JsonObject, key: string): number | undefined =>
  json[key] === undefined || json[key] === null ? undefined : readJsonInt(json[key])

/** Anything but a list gives none; an element that is no object fails the read. */
export function objectsOf<T>(json: JsonObject, key: string, read: (item: JsonObject) => T): T[] | undefined {
  const value = json[key]
  return Array.isArray(value) ? value.map((item) => read(asObject(item, key))) : undefined
}

/** Anything but a list gives none of them; elements that are no objects are skipped. */
export const objectsAmong = (value: unknown): JsonObject[] => (Array.isArray(value) ? value.filter(isObject) : [])
