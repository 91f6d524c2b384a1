/*
 * Keeps a mail as two files with the same content, plain text and an HTML page whose link has the
 * title as its text. createMailbox fixes the folder and the quiet flag once; the function it
 * returns picks the wording by kind and writes synchronously, so the files exist when it returns.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { page } from './pages.ts'

const kinds = {
  recovery: {
    title: 'Đặt lại mật khẩu · Reset your password',
    vietnamese: 'Mở link này trên chính điện thoại của bạn để đặt mật khẩu mới. Link dùng được một lần, trong một giờ.',
    english: 'Open this link on your own phone to set a new password. It works once, within an hour.',
  },
  signup: {
    title: 'Xác nhận email · Confirm your e-mail',
    vietnamese: 'Mở link này để xác nhận địa chỉ email của bạn.',
    english: 'Open this link to confirm your e-mail address.',
  },
}

/** Mails are not sent but kept as files, and their links printed. */
export function createMailbox(folder: string, quiet: boolean) {
  return (kind: keyof typeof kinds, recipient: string, link: string): void => {
    const { title, vietnamese, english } = kinds[kind]
    mkdirSync(folder, { recursive: true })
    // Dropping all but digits turns 07:08:09.123Z into 070809123, which suits file names and sorts
    // them by time.
    const name = join(folder, `${new Date().toISOString().replace(/\D/g, '')}-${kind}`)
    writeFileSync(`${name}.txt`, `To: ${recipient}\nSubject: ${title}\n\n${vietnamese}\n${english}\n\n${link}\n`)
    writeFileSync(`${name}.html`, page(title, [vietnamese, english], [{ text: title, address: link }]))
    if (!quiet) console.log(`Mail to ${recipient}: ${title}\n  ${link}`)
  }
}
