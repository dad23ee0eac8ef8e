/**
 * One table of formats is read in two ways: by extension, for files that already have a name, and
 * by leading bytes, for content whose format is still to be found. Both end at the same entries,
 * so type, extension and family agree.
 */
export interface Kind {
  extension: string
  type: string
  family: 'picture' | 'video' | 'sound'
}

const kind = (extension: string, type: string, family: Kind['family']): Kind => ({
  extension,
  type,
  family,
})

const kinds = {
  jpg: kind('jpg', 'image/jpeg', 'picture'),
  png: kind('png', 'image/png', 'picture'),
  gif: kind('gif', 'image/gif', 'picture'),
  webp: kind('webp', 'image/webp', 'picture'),
  mp4: kind('mp4', 'video/mp4', 'video'),
  mov: kind('mov', 'video/quicktime', 'video'),
  webm: kind('webm', 'video/webm', 'video'),
  m4a: kind('m4a', 'audio/mp4', 'sound'),
  mp3: kind('mp3', 'audio/mpeg', 'sound'),
  ogg: kind('ogg', 'audio/ogg', 'sound'),
  wav: kind('wav', 'audio/wav', 'sound'),
}

export const typeOf = (extension: string) => kinds[extension as keyof typeof kinds]?.type

/** Tells what a file is by its first bytes; its name and claimed type are somebody's word. */
export function kindOf(bytes: Uint8Array): Kind | undefined {
  // One character stands for one byte. Past the end the text is shorter, so a file cut short fails
  // a comparison instead of throwing.
  const text = (from: number, to: number) => String.fromCharCode(...bytes.slice(from, to))
  if (bytes[0] === 0xff && bytes[1] === 0xd8 && bytes[2] === 0xff) return kinds.jpg
  if (text(0, 8) === '\x89PNG\r\n\x1a\n') return kinds.png
  if (/^GIF8[79]a/.test(text(0, 6))) return kinds.gif
  if (text(0, 4) === 'RIFF') {
    if (text(8, 12) === 'WEBP') return kinds.webp
    if (text(8, 12) === 'WAVE') return kinds.wav
  }
  if (text(4, 8) === 'ftyp') {
    const brand = text(8, 12)
    if (brand.startsWith('M4A')) return kinds.m4a
    if (brand === 'qt  ') return kinds.mov
    // Still pictures share this container with films; without this line a HEIC photo would pass
    // for an mp4.
    if (/^(hei|hev|mif|avi)/.test(brand)) return undefined
    return kinds.mp4
  }
  if (bytes[0] === 0x1a && bytes[1] === 0x45 && bytes[2] === 0xdf && bytes[3] === 0xa3)
    return kinds.webm
  if (text(0, 4) === 'OggS') return kinds.ogg
  // Without a tag, the first eleven bits must be set: 0xfb & 0xe0 is 0xe0, so 0xff 0xfb passes.
  if (text(0, 3) === 'ID3' || (bytes[0] === 0xff && (bytes[1]! & 0xe0) === 0xe0)) return kinds.mp3
  return undefined
}
