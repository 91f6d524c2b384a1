import { atom } from 'jotai'
import type { Scope } from '../backend/scope.ts'
import { appSettingsProvider, changeAppSettings, writePreference } from '../backend/settings.ts'
import { localDayKeyOf } from '../core/formats.ts'
import { type MissionOpenFilter, missionOpenFilterOf } from '../core/kinds.ts'

/** Which open missions the Today tab shows; the phone remembers it. */
export const missionOpenFilterProvider = atom((get): MissionOpenFilter =>
  missionOpenFilterOf(get(appSettingsProvider).missionOpenFilter))

/** Goes to and fro: all, unjoined, none, unjoined, all … */
export function nextOpenFilter(filter: MissionOpenFilter, isForward: boolean): [next: MissionOpenFilter, isForward: boolean] {
  switch (filter) {
    case 'all': return ['unjoined', false]
    case 'none': return ['unjoined', true]
    case 'unjoined': return [isForward ? 'all' : 'none', isForward]
  }
}

export function cycleMissionOpenFilter(scope: Scope): void {
  const [next, isForward] = nextOpenFilter(scope.get(missionOpenFilterProvider), scope.get(appSettingsProvider).missionOpenFilterForward)
  changeAppSettings(scope, { missionOpenFilter: next, missionOpenFilterForward: isForward }, 'mission_open_filter', next)
  writePreference('mission_open_filter_forward', isForward)
  recordMissionDotsTap(scope, localDayKeyOf(new Date()))
}

/** The days on which the filter's dots were tapped: after three the user knows them. */
function recordMissionDotsTap(scope: Scope, today: string): void {
  const days = scope.get(appSettingsProvider).missionDotsTapDays
  if (days.length >= 3 || days.includes(today)) return
  changeAppSettings(scope, { missionDotsTapDays: [...days, today] }, 'mission_dots_tap_days', [...days, today])
}
