import { mkdtempSync, rmSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { join } from 'node:path'
import { defineConfig } from '@playwright/test'

const port = process.env.TEST_PORT ?? '9981'
/** The journeys' common server keeps its data there, beside those of a new one; they know it from here. */
const isFirst = !process.env.EMPTY_DATA
const data = isFirst ? mkdtempSync(join(tmpdir(), 'velvora-journeys-')) : ''
process.env.EMPTY_DATA ??= join(data, 'empty')
// The server has ended by then.
if (isFirst) process.on('exit', () => rmSync(data, { recursive: true, force: true }))

export default defineConfig({
  testDir: 'tests',
  testMatch: '**/*.spec.ts',
  outputDir: 'test-results/journeys',
  fullyParallel: true,
  // Half of a journey is waiting, the other half keeps its browser and the server busy.
  workers: Math.max(4, availableParallelism()),
  retries: 0,
  // A machine that is busy with other things may need so long; where all is well nothing waits for it.
  timeout: 180_000,
  expect: { timeout: 30_000 },
  use: {
    baseURL: `http://127.0.0.1:${port}`,
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    screenshot: 'only-on-failure',
    // Nothing that can be tapped is waited for so long.
    actionTimeout: 60_000,
    // It would answer for files that a journey takes away.
    serviceWorkers: 'block',
    launchOptions: {
      executablePath: process.env.CHROMIUM || '/usr/bin/chromium',
      args: ['--disable-quic', '--disable-background-networking', '--disable-component-update'],
    },
  },
  webServer: {
    command: 'node tests/emptyData.mjs && node tests/slowLine.mjs',
    url: `http://127.0.0.1:${port}/`,
    env: {
      PORT: port,
      VELVORA_TEST: '1',
      VELVORA_DATA: join(data, 'server'),
    },
    timeout: 180_000,
    gracefulShutdown: { signal: 'SIGTERM', timeout: 5000 },
  },
})
