import { GoogleAccountError } from '../../googleAccount.ts'
import { returnToApplication, screen } from './state.ts'

export interface GoogleAccount {
  name: string
  email: string
}

/** The accounts on the phone. Nobody in the community knows them yet. */
export const googleAccounts: readonly GoogleAccount[] = [
  { name: 'Thu Hà', email: 'thuha.dev@example.com' },
  { name: 'Sam Rivera', email: 'sam.rivera@example.com' },
]

type Answer = { account: GoogleAccount } | { failure: GoogleAccountError }
let answer: ((answer: Answer) => void) | undefined

const canceled = () => ({ failure: new GoogleAccountError('canceled') })

/** Opens the phone's own choice of an account; whoever leaves it has cancelled. */
export async function pickGoogleAccount(clientId: string): Promise<string> {
  answer?.(canceled())
  const given = await new Promise<Answer>((resolve) => {
    answer = resolve
    screen.set({ kind: 'accounts' })
  })
  if ('failure' in given) throw given.failure
  return identityToken(given.account, clientId)
}

export function answerAccountPicker(given: Answer): void {
  const resolve = answer
  answer = undefined
  returnToApplication()
  resolve?.(given)
}

screen.subscribe(({ kind }) => {
  if (kind !== 'accounts') answer?.(canceled())
})

/** As Google's, but for the signature: only the local backend takes it. */
function identityToken({ name, email }: GoogleAccount, clientId: string): string {
  const now = Math.floor(Date.now() / 1000)
  const claims = {
    iss: 'https://accounts.google.com', aud: clientId, sub: email, email, email_verified: true, name, iat: now, exp: now + 3600,
  }
  return `${encode({ alg: 'none', typ: 'JWT' })}.${encode(claims)}.`
}

const encode = (value: object): string =>
  btoa(String.fromCharCode(...new TextEncoder().encode(JSON.stringify(value))))
    .replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')
