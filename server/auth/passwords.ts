import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'

const keyLength = 32

const derive = (password: string, salt: Buffer) => new Promise<Buffer>((resolve, reject) => {
  scrypt(password.normalize(), salt, keyLength, (error, key) => { if (error) reject(error); else resolve(key) })
})

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  return `${salt.toString('hex')}:${(await derive(password, salt)).toString('hex')}`
}

/** Takes as long when there is no password to compare with: nobody may learn who has an account. */
export async function isPassword(password: string, stored: string | null | undefined): Promise<boolean> {
  const [salt = '', key = ''] = (stored ?? '').split(':')
  const expected = Buffer.from(key, 'hex')
  const given = await derive(password, Buffer.from(salt, 'hex'))
  return expected.length === keyLength && timingSafeEqual(given, expected)
}
