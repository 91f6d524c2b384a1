/** None for a text that is no address; `URL.canParse` is too new for the web views of many phones. */
export function parseUrl(text: string, base?: string): URL | undefined {
  try {
    return new URL(text, base)
  } catch {
    return undefined
  }
}
