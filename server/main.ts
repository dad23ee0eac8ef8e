import { networkInterfaces } from 'node:os'
import { now, timeText } from './clock'
import { seedIfNew } from './demo'
import { logError } from './log'
import { deskPassword, passwordPlace } from './outside/desk/password'
import { smsProvider } from './providers'
import { arePaymentsPlayed } from './providers/paymentWays'
import { settings } from './settings'
import { startServer } from './start'
import { startTrouble } from './startTrouble'

/** A terminal is read at once, a log later. */
const say = (text: string) => console.log(settings.production ? `${timeText(now())} ${text}` : text)

async function start() {
  const server = await startServer()
  const port = settings.shownPort || server.port
  say(`Velvora: http://localhost:${port}`)
  if (settings.host === '0.0.0.0')
    for (const entry of Object.values(networkInterfaces()).flat())
      if (entry?.family === 'IPv4' && !entry.internal)
        say(`手机 / phone: http://${entry.address}:${port}`)
  await seedIfNew(server.connection.db)
  if (arePaymentsPlayed())
    say(
      '模拟支付已开启，收到的不是真钱，请勿为提现付真钱 / payments are played: nobody pays real money, so pay none out',
    )
  if (settings.testMode)
    say('测试模式已开启，任何人都能进入 / test mode is on: anybody can do anything')
  // A log is read by more people than should enter there.
  const password = deskPassword()
  const where = settings.production ? passwordPlace() : password
  const desk = smsProvider()
    ? '运营台 / operator desk'
    : '运营台，可查看短信验证码 / operator desk, with the SMS codes'
  say(`${desk}: http://localhost:${port}/desk  密码 / password: ${where}`)
  return server
}

const server = await start().catch((error) => {
  console.error(startTrouble(error))
  process.exit(1)
})

// One request's mistake must not end everybody else's.
process.on('unhandledRejection', (error) => logError('unhandled', error))

// One Ctrl+C comes twice, from the terminal and from npm; only a later one is impatience.
let stopping = 0
for (const signal of ['SIGINT', 'SIGTERM'] as const)
  process.on(signal, async () => {
    if (stopping && Date.now() - stopping > 1000) process.exit(1)
    if (stopping) return
    stopping = Date.now()
    // Whoever told it to waits for 90 s, and an ended process is better than one that was killed.
    setTimeout(() => process.exit(1), 80_000)
    await server.stop()
    process.exit(0)
  })
