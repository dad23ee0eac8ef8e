import { leastRoom, roomLeft } from './db/room'
import { OtherVersion } from './db/migrate'
import { WrongSetting } from './providers/service'
import { settings } from './settings'

const both = (chinese: string, english: string) => `${chinese}\n${english}`

/** Why the server can't start, and what to do about it. */
export function startTrouble(error: unknown): string {
  if (error instanceof WrongSetting) return error.message
  const { port, host, dataFolder, databaseUrl } = settings
  const { code = '', syscall, ...rest } = (error ?? {}) as NodeJS.ErrnoException
  const cause = rest.cause as (Error & { code?: string }) | undefined
  const message = cause?.message ?? (error as Error)?.message ?? ''
  if (code === 'EADDRINUSE')
    return both(
      `端口 ${port} 已被占用。`,
      `Port ${port} is in use. Choose another one with PORT, or stop who uses it.`,
    )
  if (syscall === 'listen' || code === 'ERR_SOCKET_BAD_PORT')
    return both(
      `无法在 ${host} 的端口 ${port} 上提供服务。`,
      `Can't listen on port ${port} of ${host} (${code}). Choose others with PORT and HOST.`,
    )
  if (code === 'FOLDER_IN_USE') return message
  // The tables are there, but not from the migrations that this version knows.
  if (error instanceof OtherVersion || (cause?.code ?? code) === '42P07')
    return both(
      `数据由另一个版本的 Velvora 创建，无法继续使用。如需重新开始，请${databaseUrl ? '换用空的数据库' : `删除 ${dataFolder}，或用 VELVORA_DATA 指定新的目录`}。`,
      `The database was made by another version of Velvora. Start that version, or begin anew: ${databaseUrl ? 'with an empty database' : `with another folder by VELVORA_DATA, or delete ${dataFolder}`}.`,
    )
  if (databaseUrl)
    return both(
      '无法连接数据库。',
      `The database that DATABASE_URL names can't be used: ${message || code}`,
    )
  if (code === 'ENOSPC' || roomLeft() < leastRoom)
    return both(
      `磁盘空间不足，数据目录 ${dataFolder} 无法写入。`,
      `The disk is full: the data folder ${dataFolder} needs 100 MB to start. Make room, or choose another folder with VELVORA_DATA.`,
    )
  if (/^E(ACCES|PERM|ROFS|NOTDIR|EXIST)$/.test(code))
    return both(
      `数据目录 ${dataFolder} 无法写入。`,
      `The data folder ${dataFolder} can't be written (${code}). Change its owner or rights, or choose another one with VELVORA_DATA.`,
    )
  return both(
    `数据目录 ${dataFolder} 无法使用。`,
    `The server can't start on the data folder ${dataFolder}: ${message || String(error)}`,
  )
}
