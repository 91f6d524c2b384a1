/*
 * Builds one race from the actions of the given subsystems: each round moves the clock, reads the
 * current members and apps into a scene, and sends twenty calls of each action in random order.
 */
import { repeat, shuffled, type Race, type Scene, type Subsystem } from './race.ts'

/** Everything that members do, at any time, while what is due is settled. */
export const mixedRace = (subsystems: Subsystem[]): Race => ({
  name: 'members act while time settles',
  rounds: 6,
  async calls(world) {
    // The rounds share a database, so later ones go on with what the earlier ones left. Of the 30
    // members, 20 own an app.
    const isFirst = (await world.sql('select from apps limit 1')).length === 0
    if (isFirst) await world.apps((await world.members(30, { points: 400, gold_bars: 1 })).slice(0, 20))
    await world.pass(9)
    const scene: Scene = {
      world,
      members: (await world.sql<{ id: string }>('select id from profiles')).map(({ id }) => id),
      apps: await world.sql<Scene['apps'][number]>('select id, owner_id as owner from apps'),
    }
    const actions = await Promise.all(subsystems.map((subsystem) => subsystem.actions?.(scene) ?? []))
    return shuffled(actions.flat().flatMap((makeCall) => repeat(20, makeCall)))
  },
})
