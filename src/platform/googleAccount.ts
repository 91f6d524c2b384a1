import { isObject } from '../core/json.ts'

const problems = [
  'canceled', 'interrupted', 'clientConfigurationError', 'providerConfigurationError', 'uiUnavailable', 'unknownError',
] as const
export type GoogleAccountProblem = (typeof problems)[number]

/** Why the phone gave no Google account. */
export class GoogleAccountError extends Error {
  override name = 'GoogleAccountError'
  readonly problem: GoogleAccountProblem

  /** The description is the phone's own, and may be empty. */
  constructor(problem: GoogleAccountProblem, description = '') {
    super(description)
    this.problem = problem
  }
}

/** The host rejects with the problem as the error's code. */
export function googleAccountErrorOf(rejection: unknown): GoogleAccountError {
  const { code, message } = isObject(rejection) ? rejection : {}
  return new GoogleAccountError(
    problems.find((problem) => problem === code) ?? 'unknownError', typeof message === 'string' ? message : String(rejection),
  )
}
