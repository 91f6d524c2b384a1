/**
 * Renders the small HTML pages for mails and browsers. page() escapes titles, sentences, link
 * texts and addresses itself, so callers pass plain text; text escaped beforehand would show its
 * entities. htmlPage then wraps the finished HTML in a response.
 */
const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }
/**
 * Replaces in a single pass, so the ampersands it puts in are not escaped again.
 */
export const escapeHtml = (text: string): string => text.replace(/[&<>"']/g, (sign) => escapes[sign] ?? sign)

/** A plain page of sentences and links, for mails and for the pages that a browser shows on the way to a session. */
export function page(title: string, sentences: string[], links: { text: string; address: string }[] = []): string {
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title>
<style>
  body { font: 16px/1.5 system-ui, sans-serif; max-width: 26rem; margin: 3rem auto; padding: 0 1.5rem; color: #1c1b1f }
  h1 { font-size: 1.4rem }
  a { display: block; margin: .75rem 0; padding: .75rem 1rem; border: 1px solid #c9c5d0; border-radius: .75rem; color: inherit;
    text-decoration: none }
  a:hover, a:focus { background: #f0eef4 }
</style>
<h1>${escapeHtml(title)}</h1>
${sentences.map((sentence) => `<p>${escapeHtml(sentence)}</p>`).join('\n')}
${links.map(({ text, address }) => `<a href="${escapeHtml(address)}">${escapeHtml(text)}</a>`).join('\n')}
</html>
`
}

/**
 * The policy forbids scripts and outside resources; the inline style element needs its exception.
 * Without a referrer, the page's address with its flow parameters isn't passed on when a link is
 * followed.
 */
export const htmlPage = (html: string): Response => new Response(html, { headers: {
  'content-type': 'text/html; charset=utf-8',
  'content-security-policy': `default-src 'none'; style-src 'unsafe-inline'`,
  'referrer-policy': 'no-referrer',
} })
