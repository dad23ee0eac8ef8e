import { spawn } from 'node:child_process'
import { install, root, tool } from './prepare.mjs'

install()
const port = Number(process.env.PORT ?? 9944)
const flags = process.argv.slice(2)
const options = { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' }
const start = (name, args, env) =>
  spawn(tool(name), args, { ...options, env: { ...process.env, ...env } })

// The app's own development server is the one to open; it passes on what is for the other.
const children = [
  // A start applies the migrations that are new, and a new one starts it again.
  start(
    'tsx',
    [
      'watch',
      '--clear-screen=false',
      '--include=server/db/migrations/**',
      'server/main.ts',
      ...flags,
    ],
    {
      PORT: String(port + 1),
      VELVORA_SHOWN_PORT: String(port),
    },
  ),
  start(
    'vite',
    [
      '--port',
      String(port),
      '--strictPort',
      '--logLevel',
      'warn',
      ...(flags.includes('--phone') ? ['--host'] : []),
    ],
    { VELVORA_PORT: String(port + 1) },
  ),
]
const stop = () => {
  for (const child of children.splice(0)) child.kill('SIGTERM')
}
process.on('SIGTERM', stop)
// The terminal has told the others itself; told twice, they would leave their work undone.
process.on('SIGINT', () => children.splice(0))
for (const child of children.slice()) child.on('exit', stop)
