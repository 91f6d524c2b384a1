import { callProcedure } from '../../backend/client.ts'
import type { Scope } from '../../backend/scope.ts'
import { source } from '../../backend/source.ts'
import { isObject } from '../../core/json.ts'
import { type NotificationCategory, notificationCategoriesOf } from '../../core/kinds.ts'

type Categories = ReadonlySet<NotificationCategory>

const readPushOffCategories = (answer: unknown): Categories =>
  new Set(isObject(answer) && Array.isArray(answer.push_off) ? notificationCategoriesOf(answer.push_off) : [])

/** What the member doesn't want to receive at all, on any phone. */
export const pushOffCategoriesProvider = source<Categories>({
  name: 'my_notification_prefs',
  retries: false,
  fetch: async ({ user }) => (user ? readPushOffCategories(await callProcedure('my_notification_prefs')) : new Set()),
})

function withCategory(categories: Categories, category: NotificationCategory, isOff: boolean): Categories {
  const changed = new Set(categories)
  if (isOff) changed.add(category)
  else changed.delete(category)
  return changed
}

/** Saves go out one after the other, each with the choices made until then. */
let lastSave: Promise<unknown> = Promise.resolve()

/** Shows the choice at once; a save that fails undoes this one and no other. */
export function setCategoryPushOff(scope: Scope, category: NotificationCategory, isReceived: boolean): Promise<void> {
  const choose = (isOff: boolean) =>
    scope.update(pushOffCategoriesProvider, (categories = new Set()) => withCategory(categories, category, isOff))
  if (scope.peek(pushOffCategoriesProvider)?.has(category) === !isReceived) return Promise.resolve()
  choose(!isReceived)
  // The choices stay known until they are saved, also when their view closes before.
  const release = scope.store.sub(pushOffCategoriesProvider, () => undefined)
  const save = lastSave.catch(() => undefined).then(async () => {
    const chosen = scope.peek(pushOffCategoriesProvider)
    // Somebody else has signed in.
    if (!chosen) return
    try {
      await callProcedure('set_notification_push_off', { p_cats: [...chosen] })
    } catch (error) {
      choose(isReceived)
      throw error
    }
  }).finally(release)
  lastSave = save
  return save
}
