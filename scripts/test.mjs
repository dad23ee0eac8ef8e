/*
 * Runs the static checks, the build, two vitest runs and the browser journeys, and adds their
 * results to one total that decides the exit code. Packages, browser and database come first,
 * because the environment passed to every tool is made from them. The checks start before the
 * build and are awaited only at the end, while the test runs follow one another. Each result
 * reaches the total through check, by exit code, or through count, by a report file.
 */
import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { build, install, root, tool } from './prepare.mjs'

install()
const { browser, freePort, postgres } = await import('./services.mjs')
const chromium = browser()
const database = await postgres()
// Exit handlers can't wait for promises; stop does its work synchronously, so it finishes here. A
// signal's default ending would skip this handler, so the signals are turned into a normal exit.
process.on('exit', () => database?.stop())
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => process.exit(1))

const reports = join(root, 'test-results')
// Old reports must go, or count would take one for the result of a tool that crashed before
// writing its own.
rmSync(reports, { recursive: true, force: true })
mkdirSync(reports, { recursive: true })
const env = {
  ...process.env,
  FORCE_COLOR: '0',
  TEST_PORT: String(await freePort()),
  ...(chromium ? { CHROMIUM: chromium } : {}),
  ...(database ? { TEST_DATABASE_URL: database.url } : {}),
}

const total = { passed: 0, failed: 0, skipped: 0 }
/** Tests that passed only at the second try: each name hides a fault of a test, or a rare one of ours. */
const second = []

/** Runs a tool; its output is shown when it ends, so that side by side runs stay readable. */
function step(name, command, args, extra = {}) {
  return new Promise((done) => {
    const started = Date.now()
    let output = ''
    const child = spawn(command, args, { cwd: root, env: { ...env, ...extra } })
    child.stdout.on('data', (text) => (output += text))
    child.stderr.on('data', (text) => (output += text))
    // The close event comes after both output streams have ended, so the output is complete. A
    // child killed by a signal has the code null and counts as failed.
    child.on('close', (code) => {
      const seconds = ((Date.now() - started) / 1000).toFixed(1)
      console.log(`${code === 0 ? 'ok    ' : 'FAILED'} ${name} (${seconds} s)`)
      if (code !== 0) console.log(output)
      done(code === 0)
    })
  })
}

/**
 * The key is awaited before the counter is read, so checks that end side by side don't lose each
 * other's counts.
 */
const check = async (...args) => total[(await step(...args)) ? 'passed' : 'failed']++

/** Counts a runner's tests from its report; a run that ended badly without a failed test counts as one. */
function count(ok, file, read) {
  const path = join(reports, file)
  // With no report, a failed run adds 1 to failed and a good one adds nothing. With 2 failed tests
  // in the report it adds just those 2.
  const counted = existsSync(path) ? read(JSON.parse(readFileSync(path, 'utf8'))) : { failed: 0 }
  for (const [name, number] of Object.entries(counted)) total[name] += number
  if (!ok && !counted.failed) total.failed++
}

/** Heard last: what reads the sources alone goes on beside the build and the tests. */
const remembered = ['--incremental', '--tsBuildInfoFile', '.cache/types']
const reading = Promise.all([
  check('format', tool('prettier'), [
    '--check',
    '--log-level',
    'warn',
    '--cache',
    '--cache-location',
    '.cache/format',
    '.',
  ]),
  check('lint', tool('oxlint'), ['--quiet']),
  check('house rules', process.execPath, ['scripts/houseRules.mjs']),
  check('types', tool('vue-tsc'), ['--noEmit', ...remembered]),
])
// The build blocks this process: the checks' own processes go on meanwhile, but their ends are
// noticed only afterwards, so their printed seconds can include the build. A failed build ends the
// whole run.
build()

async function vitest(name, file, ...args) {
  const ok = await step(name, tool('vitest'), [
    'run',
    ...args,
    '--retry=1',
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${join(reports, file)}`,
  ])
  count(ok, file, (report) => {
    const tests = report.testResults.flatMap(({ assertionResults }) => assertionResults)
    // A passed test that still carries failure messages failed at its first try.
    for (const { status, failureMessages, fullName } of tests)
      if (status === 'passed' && failureMessages.length) second.push(fullName, ...failureMessages)
    return {
      passed: report.numPassedTests,
      failed: report.numFailedTests,
      skipped: report.numPendingTests,
    }
  })
}
await vitest('unit and server tests', 'unit.json')
await vitest('storms, kills and long trials', 'slow.json', '--mode', 'slow')

if (chromium) {
  const journeys = await step(
    'journeys',
    tool('playwright'),
    ['test', '--retries=1', '--reporter=list,json'],
    {
      PLAYWRIGHT_JSON_OUTPUT_NAME: join(reports, 'journeys.json'),
    },
  )
  count(journeys, 'journeys.json', ({ stats, suites }) => {
    // Suites nest, a file holding its describe blocks, so specs are gathered from every depth.
    const within = (suite) => [...suite.specs, ...(suite.suites ?? []).flatMap(within)]
    for (const { title, tests } of suites.flatMap(within))
      for (const { status, results } of tests)
        if (status === 'flaky') second.push(title, results[0].error?.message)
    return {
      passed: stats.expected + stats.flaky,
      failed: stats.unexpected,
      skipped: stats.skipped,
    }
  })
} else {
  console.log('FAILED journeys: no Chromium found; install one, or name it in CHROMIUM')
  total.failed++
}

// The total is complete only once the checks have added their counts.
await reading
if (second.length) console.log(`Passed only at the second try:\n${second.join('\n')}`)
const skipped = total.skipped ? `, ${total.skipped} skipped` : ''
console.log(`${total.passed} passed, ${total.failed} failed${skipped}`)
process.exitCode = total.failed ? 1 : 0
