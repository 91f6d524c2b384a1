import { observable } from '../../core/observable.ts'

/** Points that the member has just earned. */
export interface PointsDropEvent {
  readonly points: number
  readonly forTestReport: boolean
}

/** The latest one. Each falls once, also one like that before it. */
export const pointsDropProvider = observable<PointsDropEvent | undefined>(undefined)

/** Lets "+20" fall from the top of the screen, with the sound of a coin. */
export const postPointsDrop = (points: number, forTestReport = false): void => pointsDropProvider.set({ points, forTestReport })
