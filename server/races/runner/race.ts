import type { World } from './world.ts'

/** Who calls which procedure with which values. Without a member the service role calls. */
export type Call = [member: string | null, procedure: string, values?: Record<string, unknown>]

export interface Answer {
  procedure: string
  value?: Record<string, unknown> | null
  error?: { code?: string; message: string; where?: string }
  milliseconds: number
}

/** What happens at once, and what must hold afterwards beside the sums of all subsystems. */
export interface Race {
  name: string
  /** How often it is played, 4 times by default. */
  rounds?: number
  /** Prepares its members and cases, and gives the calls to send at once. */
  calls: (world: World) => Promise<Call[]>
  /** For what a call deletes under another one, which may then end with a broken reference. */
  deletes?: boolean
  /** Expects something of the answers, or of what they left. */
  check?: (answers: Answer[], world: World) => unknown
}

/** Whom and what the calls of the mixed race are about. */
export interface Scene {
  world: World
  members: string[]
  apps: { id: string; owner: string }[]
}

/** What a file of `server/races/` may export. */
export interface Subsystem {
  races?: Race[]
  /** For the mixed race, in which everything that members do happens at once: each function makes up one call. */
  actions?: (scene: Scene) => Promise<(() => Call)[]> | (() => Call)[]
  /** Queries that find what is wrong after any race, named by what it is. */
  sums?: Record<string, string>
  /** Expects something after each round of any race that deletes nothing. */
  check?: Race['check']
}

export const repeat = <T>(times: number, make: (index: number) => T): T[] => Array.from({ length: times }, (_, index) => make(index))
export const shuffled = <T>(list: T[]): T[] => list.map((value) => ({ value, place: Math.random() }))
  .sort((a, b) => a.place - b.place).map(({ value }) => value)
export const oneOf = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)] as T

export const done = (answers: Answer[]): Answer[] => answers.filter(({ error }) => !error)
