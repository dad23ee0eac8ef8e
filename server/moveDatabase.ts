import { moveDatabase } from './db/move'
import { settings } from './settings'
import { takeovers } from './takeovers'

const address = process.argv[2] || settings.databaseUrl
if (!address) {
  console.error('To where? npm run db:move -- postgres://user:password@host/database')
  process.exit(1)
}
try {
  const copied = await moveDatabase(address, takeovers)
  console.info(
    `Copied ${copied} rows. Start Velvora with DATABASE_URL=… and the same media folder.`,
  )
} catch (error) {
  console.error((error as Error).message)
  process.exitCode = 1
}
