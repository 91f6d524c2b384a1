import { Refusal } from '../http.ts'

/** As the authentication service words them: the application tells them apart by their sentences. */
export const authRefusal = (status: number, code: string, message: string): Refusal =>
  new Refusal(status, { code: status, error_code: code, msg: message })

export const invalidCredentials = () => authRefusal(400, 'invalid_credentials', 'Invalid login credentials')
export const tooManyMails = () => authRefusal(429, 'over_email_send_rate_limit', 'email rate limit exceeded')
export const tooManyAttempts = () => authRefusal(429, 'over_request_rate_limit', 'Request rate limit reached')
