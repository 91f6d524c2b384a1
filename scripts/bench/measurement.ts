export interface Measurement {
  name: string
  value: number
  /** The most that is still good. */
  limit: number
  unit: string
}
