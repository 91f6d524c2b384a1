/** What the rules screen shows, in one language. The figures are already in the texts. */
export interface RuleSection {
  title: string
  items: readonly string[]
}

export interface FaqEntry {
  question: string
  answer: string
}

export interface FaqPoint {
  /** What the server is told when the point is understood. */
  key: string
  text: string
}

export interface FaqPointsQuestion {
  title: string
  intro: string
  points: readonly FaqPoint[]
}
