import { atom } from 'jotai'
import { callProcedure } from '../../backend/client.ts'
import { callTwiceAtMost } from '../../backend/lostAnswer.ts'
import { perUserState } from '../../backend/perUserState.ts'
import type { Scope } from '../../backend/scope.ts'
import { signedInUser } from '../../backend/session.ts'
import { mapAsync, source } from '../../backend/source.ts'
import { isObject } from '../../core/json.ts'
import { type NotificationCategory, notificationCategories, notificationCategoriesOf } from '../../core/kinds.ts'

type Categories = ReadonlySet<NotificationCategory>

const readPushOffCategories = (answer: unknown): Categories =>
  new Set(isObject(answer) && Array.isArray(answer.push_off) ? notificationCategoriesOf(answer.push_off) : [])

/** As the backend has them. */
const savedCategoriesProvider = source<Categories>({
  name: 'my_notification_prefs',
  retries: false,
  fetch: async ({ user }) => (user ? readPushOffCategories(await callProcedure('my_notification_prefs')) : new Set()),
})

type Choices = ReadonlyMap<NotificationCategory, { isOff: boolean }>
/** The last choice for each category that the backend doesn't have yet. */
const unsavedChoicesProvider = perUserState<Choices>(new Map())

const withChoices = (saved: Categories, choices: Choices): Categories =>
  new Set(notificationCategories.filter((category) => choices.get(category)?.isOff ?? saved.has(category)))

/** What the member doesn't want to receive at all, on any phone. */
export const pushOffCategoriesProvider = atom((get) =>
  mapAsync(get(savedCategoriesProvider), (saved) => withChoices(saved, get(unsavedChoicesProvider))))

const dropChoices = (scope: Scope, dropped: Choices): void => {
  const choices = [...scope.get(unsavedChoicesProvider)]
  scope.set(unsavedChoicesProvider, new Map(choices.filter(([category, choice]) => dropped.get(category) !== choice)))
}

/** Saves go out one after the other, each with the choices made until then. */
let lastSave: Promise<unknown> = Promise.resolve()

/** Shows the choice at once; a save that fails undoes this one and no other. */
export function setCategoryPushOff(scope: Scope, category: NotificationCategory, isReceived: boolean): Promise<void> {
  const user = signedInUser.get()
  const choice = { isOff: !isReceived }
  const before = scope.get(unsavedChoicesProvider)
  if (withChoices(scope.peek(savedCategoriesProvider) ?? new Set(), before).has(category) === choice.isOff) return Promise.resolve()
  scope.set(unsavedChoicesProvider, new Map(before).set(category, choice))
  // What the backend has stays known until then, also when the view closes before.
  const release = scope.store.sub(savedCategoriesProvider, () => undefined)
  const save = lastSave.catch(() => undefined).then(async () => {
    const saved = scope.peek(savedCategoriesProvider)
    const choices = scope.get(unsavedChoicesProvider)
    // Somebody else has signed in, or an earlier save took this choice along.
    if (signedInUser.get() !== user || !saved || choices.size === 0) return
    try {
      const answer = await callTwiceAtMost('set_notification_push_off', { p_cats: [...withChoices(saved, choices)] })
      if (signedInUser.get() !== user) return
      scope.update(savedCategoriesProvider, () => readPushOffCategories(answer))
      dropChoices(scope, choices)
    } catch (error) {
      // A later choice has taken its place, and is saved next.
      if (scope.get(unsavedChoicesProvider).get(category) !== choice) return
      dropChoices(scope, new Map([[category, choice]]))
      throw error
    }
  }).finally(release)
  lastSave = save
  return save
}
