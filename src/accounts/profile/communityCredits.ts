import { callProcedure } from '../../backend/client.ts'
import { source } from '../../backend/source.ts'
import { FormatError } from '../../core/backendErrors.ts'
import { asList } from '../../core/json.ts'

const accentedForms = {
  a: 'àáạảãâầấậẩẫăằắặẳẵ',
  e: 'èéẹẻẽêềếệểễ',
  i: 'ìíịỉĩ',
  o: 'òóọỏõôồốộổỗơờớợởỡ',
  u: 'ùúụủũưừứựửữ',
  y: 'ỳýỵỷỹ',
}
/** "đ" comes after every name with d and before those with e. */
const folded = new Map([['đ', 'd\u007F'], ...Object.entries(accentedForms).flatMap(([base, forms]) =>
  Array.from(forms, (form): [string, string] => [form, base]))] as [string, string][])

/** By letters first, then by their marks. */
function creditSortKey(name: string): string {
  const lower = name.toLowerCase()
  return `${Array.from(lower, (letter) => folded.get(letter) ?? letter).join('')}\u0000${lower}`
}

/** Keys are compared code unit by code unit: a collation of the phone's language would mix the letters anew. */
export function sortCredits(names: readonly string[]): string[] {
  const keyed = names.map((name) => ({ name, key: creditSortKey(name) }))
  return keyed.sort((a, b) => (a.key < b.key ? -1 : a.key > b.key ? 1 : 0)).map(({ name }) => name)
}

/** Members whose ideas the application owes something to. */
export const communityCreditsProvider = source<readonly string[]>({
  name: 'community_credits',
  fetch: async ({ user }) => {
    if (!user) return []
    const names = asList(await callProcedure('community_credits'), 'community_credits')
    if (!names.every((name) => typeof name === 'string')) throw new FormatError('community_credits: expected texts')
    return sortCredits(names)
  },
})
