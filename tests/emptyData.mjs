import { spawn } from 'node:child_process'
import { cpSync } from 'node:fs'

/**
 * Makes the data of a new server once, before the journeys begin: each server that one of them has for itself
 * starts from a copy, four times as soon.
 */
const { EMPTY_DATA, VELVORA_DATA } = process.env
const env = { ...process.env, PORT: '0', VELVORA_DATA: EMPTY_DATA }
const server = spawn(process.execPath, ['dist/server/main.js', '--empty'], {
  env,
  stdio: ['ignore', 'pipe', 'inherit'],
})
server.stdout.on('data', async (text) => {
  // The last that it says of itself; once it has answered it also hears that it shall end.
  const [desk] = /http:\S+\/desk/.exec(String(text)) ?? []
  if (!desk) return
  await fetch(desk)
  server.kill()
})
server.on('exit', (code) => {
  if (code !== 0) process.exit(1)
  cpSync(EMPTY_DATA, VELVORA_DATA, { recursive: true })
})
