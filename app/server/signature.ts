const shifts = [7, 12, 17, 22, 5, 9, 14, 20, 4, 11, 16, 23, 6, 10, 15, 21]
const steps = Array.from({ length: 64 }, (_, i) => Math.floor(2 ** 32 * Math.abs(Math.sin(i + 1))))

/**
 * The MD5 digest of a short plain text, as each request is signed with. Up to 55 letters fit into
 * one block, which spares the start of the app a library for the general case.
 */
export function shortMd5(text: string): string {
  const block = new Uint32Array(16)
  const bytes = new Uint8Array(block.buffer)
  for (let i = 0; i < text.length; i++) bytes[i] = text.charCodeAt(i)
  bytes[text.length] = 0x80
  block[14] = text.length * 8

  const start = [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476] as const
  let [a, b, c, d] = start as readonly number[] as [number, number, number, number]
  for (let i = 0; i < 64; i++) {
    const round = i >> 4
    const [mixed, word] = [
      [(b & c) | (~b & d), i],
      [(d & b) | (~d & c), 5 * i + 1],
      [b ^ c ^ d, 3 * i + 5],
      [c ^ (b | ~d), 7 * i],
    ][round] as [number, number]
    const sum = (a + mixed + steps[i]! + block[word % 16]!) | 0
    const by = shifts[round * 4 + (i % 4)]!
    ;[a, d, c, b] = [d, c, b, (b + ((sum << by) | (sum >>> (32 - by)))) | 0]
  }
  const digest = new Uint32Array([a, b, c, d].map((part, i) => part + start[i]!))
  return Array.from(new Uint8Array(digest.buffer), (byte) =>
    byte.toString(16).padStart(2, '0'),
  ).join('')
}
