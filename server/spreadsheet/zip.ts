import { promisify } from 'node:util'
import { crc32, deflateRaw, inflateRaw } from 'node:zlib'
import { sum } from '@contract/rules/sum'

const pack = promisify(deflateRaw)

/** A zip archive of these texts or bytes; at level 0 they are only put together, which is quick. */
export async function zip(files: Record<string, string | Uint8Array>, level = 6) {
  const parts: Uint8Array[] = []
  const directory: Buffer[] = []
  let offset = 0
  for (const [path, whole] of Object.entries(files)) {
    const name = Buffer.from(path)
    const content = typeof whole === 'string' ? Buffer.from(whole) : whole
    const packed = level ? await pack(content, { level }) : content
    // Version 2.0, names in UTF-8, packed or not, dated 1980-01-01.
    const common = Buffer.alloc(26)
    common.writeUInt16LE(20, 0)
    common.writeUInt16LE(0x800, 2)
    common.writeUInt16LE(level ? 8 : 0, 4)
    common.writeUInt16LE(0x21, 8)
    common.writeUInt32LE(crc32(content), 10)
    common.writeUInt32LE(packed.length, 14)
    common.writeUInt32LE(content.length, 18)
    common.writeUInt16LE(name.length, 22)
    const place = Buffer.alloc(14)
    place.writeUInt32LE(offset, 10)
    directory.push(Buffer.from('PK\x01\x02\x14\x00'), common, place, name)
    const entry = [Buffer.from('PK\x03\x04'), common, name, packed]
    parts.push(...entry)
    offset += sum(entry, (part) => part.length)
  }
  const index = Buffer.concat(directory)
  const end = Buffer.alloc(18)
  end.writeUInt16LE(Object.keys(files).length, 4)
  end.writeUInt16LE(Object.keys(files).length, 6)
  end.writeUInt32LE(index.length, 8)
  end.writeUInt32LE(offset, 12)
  return new Uint8Array(Buffer.concat([...parts, index, Buffer.from('PK\x05\x06'), end]))
}

const unpack = promisify(inflateRaw)
const endMark = Buffer.from('PK\x05\x06')

/**
 * The parts of an archive, unpacked. Throws when one is damaged or all together are larger than `most`:
 * a file of a few kilobytes can hold gigabytes. Only its directory is believed; the head before each
 * part may say something else, and has no sizes where the archive was written as a stream.
 */
export async function unzip(archive: Buffer, most: number) {
  const end = archive.lastIndexOf(endMark)
  if (end < 0) throw new Error('no end')
  const parts: [string, Buffer][] = []
  let entry = archive.readUInt32LE(end + 16)
  let left = most
  for (let count = archive.readUInt16LE(end + 10); count > 0; count--) {
    if (archive.toString('latin1', entry, entry + 4) !== 'PK\x01\x02') throw new Error('no entry')
    const method = archive.readUInt16LE(entry + 10)
    const size = archive.readUInt32LE(entry + 20)
    const nameEnd = entry + 46 + archive.readUInt16LE(entry + 28)
    const head = archive.readUInt32LE(entry + 42)
    const start = head + 30 + archive.readUInt16LE(head + 26) + archive.readUInt16LE(head + 28)
    if (start + size > archive.length) throw new Error('cut off')
    const packed = archive.subarray(start, start + size)
    if (method !== 0 && method !== 8) throw new Error('packed in another way')
    const part = method === 0 ? packed : await unpack(packed, { maxOutputLength: left })
    if ((left -= part.length) <= 0) throw new Error('too large')
    parts.push([archive.toString('utf8', entry + 46, nameEnd), part])
    entry = nameEnd + archive.readUInt16LE(entry + 30) + archive.readUInt16LE(entry + 32)
  }
  return parts
}
