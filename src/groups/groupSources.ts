import { callProcedure } from '../backend/client.ts'
import { refreshSections } from '../backend/refresh.ts'
import type { Scope } from '../backend/scope.ts'
import { source, sourceFamily } from '../backend/source.ts'
import { BackendError } from '../core/backendErrors.ts'
import { trimToNull } from '../core/formats.ts'
import { asList, asObject } from '../core/json.ts'
import { type CustomGroupSummary, type GroupOverview, parseCustomGroupSummary, parseGroupOverview } from './group.ts'
import { type GroupDetail, parseGroupDetail } from './groupDetail.ts'

/** Where the user stands with groups; none while nobody is signed in. */
export const myGroupStatusProvider = source<GroupOverview | undefined>({
  name: 'my_group_status',
  sections: ['group'],
  lifetime: 'scope',
  fetch: async ({ user }) =>
    (user ? parseGroupOverview(asObject(await callProcedure('my_group_status'), 'my_group_status')) : undefined),
})

/** Null for whoever never was a member: an answer like any other, which stays in view while it is read again. */
export const groupDetailProvider = sourceFamily((groupId: string) => ({
  name: 'group_detail',
  sections: ['group'],
  async fetch(): Promise<GroupDetail | null> {
    try {
      return parseGroupDetail(await callProcedure('group_detail', { p_group: groupId }))
    } catch (error) {
      if (error instanceof BackendError && error.message === 'forbidden') return null
      throw error
    }
  },
}))

/** Self-run groups that look for members, with this number or this text in their name. */
export const customGroupsProvider = sourceFamily((search: string) => ({
  name: 'list_custom_groups',
  sections: ['group'],
  fetch: async (): Promise<readonly CustomGroupSummary[]> =>
    asList(await callProcedure('list_custom_groups', { p_query: trimToNull(search) }), 'list_custom_groups').map(parseCustomGroupSummary),
}))

/** What everybody may know of a group. */
export const groupFormingPeekProvider = sourceFamily((groupId: string) => ({
  name: 'group_forming_peek',
  sections: ['group'],
  fetch: async () => parseCustomGroupSummary(await callProcedure('group_forming_peek', { p_group: groupId })),
}))

/** Seats, apps, deposits and quotas follow a group's changes. */
export const refreshAfterGroupChange = (scope: Scope): void => refreshSections(scope, ['today', 'profile', 'myApps', 'group'])
