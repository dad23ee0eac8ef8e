/*
 * Hashes passwords with scrypt and checks them later. A stored hash is the salt and the 32-byte
 * key in base64url with a dot between them, so both functions must agree on that form and on the
 * settings in derive.
 */
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { costly } from './media/costly'

const derive = (password: string, salt: Buffer) =>
  costly(
    () =>
      new Promise<Buffer>((done, fail) =>
        scrypt(password.normalize('NFKC'), salt, 32, { N: 16384, r: 8, p: 1 }, (error, key) =>
          error ? fail(error) : done(key),
        ),
      ),
    { line: 'password' },
  )

export async function hashPassword(password: string) {
  const salt = randomBytes(16)
  return `${salt.toString('base64url')}.${(await derive(password, salt)).toString('base64url')}`
}

/** Takes as long for an account without a password as for one with it. */
export async function passwordFits(password: string, hash: string) {
  const [salt = 'AAAA', key = ''] = hash.split('.')
  const expected = Buffer.from(key, 'base64url')
  const derived = await derive(password, Buffer.from(salt, 'base64url'))
  // timingSafeEqual throws on buffers of different lengths, so the lengths are compared first.
  return expected.length === derived.length && timingSafeEqual(expected, derived)
}
