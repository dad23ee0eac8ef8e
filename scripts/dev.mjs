import { spawn } from 'node:child_process'
import { install, root, tool } from './prepare.mjs'

install()
const port = process.env.PORT ?? '9944'
const windows = process.platform === 'win32'
const options = { cwd: root, stdio: 'inherit', shell: windows }
const children = [
  spawn(
    tool('tsx'),
    ['watch', '--clear-screen=false', 'server/main.ts', ...process.argv.slice(2)],
    {
      ...options,
      env: { ...process.env, PORT: port },
    },
  ),
  spawn(tool('vite'), { ...options, env: { ...process.env, VELVORA_PORT: port } }),
]
const stop = () => children.forEach((child) => child.kill('SIGTERM'))
process.on('SIGINT', stop)
process.on('SIGTERM', stop)
children.forEach((child) => child.on('exit', stop))
