import { createRoot } from 'react-dom/client'

/** The yardstick for the home: the least that React needs to show a list. */
const rows = Array.from({ length: 8 }, (_, index) => index + 1)
createRoot(document.getElementById('root')!).render(<ul>{rows.map((row) => <li key={row}>App {row}</li>)}</ul>)
