import { leastRoom, roomLeft } from './db/room'
import { OtherVersion, stepBetween, TooOld } from './db/migrate'
import { WrongSetting } from './environment'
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
  if (syscall === 'listen')
    return both(
      `无法在 ${host} 的端口 ${port} 上提供服务。`,
      `Can't listen on port ${port} of ${host} (${code}). Choose others with PORT and HOST.`,
    )
  if (code === 'FOLDER_IN_USE') return message
  if (error instanceof TooOld)
    return both(
      `数据来自更早的版本。请先用版本 ${stepBetween} 启动一次，再启动此版本。`,
      `The data comes from a much earlier version. Start version ${stepBetween} on it once (git checkout ${stepBetween}), then this one.`,
    )
  // The tables are there, but not from the migrations that this version knows.
  if (error instanceof OtherVersion || (cause?.code ?? code) === '42P07')
    return both(
      `数据由另一个版本的 Velvora 创建，此版本无法打开。请启动原来的版本；如需重新开始，请${databaseUrl ? '换用空的数据库' : '用 VELVORA_DATA 指定新的目录'}。`,
      `The database was made by another version of Velvora. Start that version, or begin anew with ${databaseUrl ? 'an empty database' : 'another folder by VELVORA_DATA'}.`,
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
