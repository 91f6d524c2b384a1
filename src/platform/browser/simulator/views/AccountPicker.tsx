import { GoogleAccountError, type GoogleAccountProblem } from '../../../googleAccount.ts'
import { answerAccountPicker, googleAccounts } from '../googleAccounts.ts'

/** What can go wrong on a real phone, to see what the application makes of it. */
const failures: readonly [GoogleAccountProblem, label: string, description: string][] = [
  ['interrupted', 'Interrupted', 'The account service was restarted'],
  ['clientConfigurationError', 'Wrong set-up', 'The package is not registered for this client'],
  ['uiUnavailable', 'No account picker', ''],
  ['unknownError', 'Another failure', 'Account service error 16'],
]

/** The phone asks which Google account to sign in with. */
export const AccountPicker = () => (
  <main className="stage dimmed">
    <div className="dialog" role="dialog" aria-label="Choose an account">
      <h2>Choose an account</h2>
      <p>to continue to Quorvel</p>
      <ul className="accounts">
        {googleAccounts.map((account) => (
          <li key={account.email}>
            <button onClick={() => answerAccountPicker({ account })}>{account.name}<small>{account.email}</small></button>
          </li>
        ))}
      </ul>
      <div className="choices">
        <button onClick={() => answerAccountPicker({ failure: new GoogleAccountError('canceled') })}>Cancel</button>
      </div>
      <details>
        <summary>Let it fail</summary>
        {failures.map(([problem, label, description]) => (
          <button key={problem} onClick={() => answerAccountPicker({ failure: new GoogleAccountError(problem, description) })}>
            {label}
          </button>
        ))}
      </details>
    </div>
  </main>
)
