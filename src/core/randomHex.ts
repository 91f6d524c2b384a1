/** Two digits for each byte; 16 bytes make an identifier that nobody else has. `crypto.randomUUID` needs a secure page. */
export const randomHex = (bytes: number): string =>
  [...crypto.getRandomValues(new Uint8Array(bytes))].map((byte) => byte.toString(16).padStart(2, '0')).join('')
