import { Refusal } from '../http.ts'

/** As the authentication service words them: the application tells them apart by their sentences. */
export const authRefusal = (status: number, code: string, message: string): Refusal =>
  new Refusal(status, { code: status, error_code: code, msg: message })

export const invalidCredentials = () => authRefusal(400, 'invalid_credentials', 'Invalid login credentials')
export const rateLimited = (what: string) => authRefusal(429, `over_${what}_rate_limit`, `${what} rate limit exceeded`)
