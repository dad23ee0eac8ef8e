/*
 * Records from the browser's fake microphone inside a served page, decodes the file that comes
 * out, and compares its type, size, length and loudness with what was recorded. The page is served
 * once for the file and closed at the end. The recorder is reached through a global, so the test
 * waits until the page has set it.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { servePart } from './part'

let part: Awaited<ReturnType<typeof servePart>>
test.beforeAll(async () => {
  part = await servePart('/tests/voice/main.ts', ['@breezystack/lamejs'])
})
test.afterAll(() => part.close())
test.use({
  permissions: ['microphone'],
  launchOptions: {
    executablePath: process.env.CHROMIUM || '/usr/bin/chromium',
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
})

/** The recorder, inside the page. */
declare const audio: any

test('what is recorded is a file that every phone plays, as long as it was spoken', async ({
  page,
}) => {
  await page.goto(part.origin)
  await page.waitForFunction(() => typeof audio === 'object')
  const told = await page.evaluate(async () => {
    // A slow phone's microphone needs its time, and nobody was asked meanwhile.
    const listen = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async (wish) => {
      await new Promise((done) => setTimeout(done, 1200))
      return listen(wish)
    }
    const recording = await audio.startRecording()
    const begun = performance.now()
    await new Promise((done) => setTimeout(done, 2500))
    // Counted from the moment the recording has begun. A recorder that counted the 1.2 s wait too
    // would say about 3.7 instead of 2.5 and miss the limit of 1 s below.
    const spoken = (performance.now() - begun) / 1000
    const { src, seconds } = await recording.stop()
    const file = await (await fetch(src)).blob()
    // Used for decoding alone; its single frame is never rendered.
    const sound = await new OfflineAudioContext(1, 1, 16_000).decodeAudioData(
      await file.arrayBuffer(),
    )
    const loudest = Math.max(...sound.getChannelData(0))
    return { type: file.type, size: file.size, spoken, seconds, length: sound.duration, loudest }
  })
  // This browser writes Opus.
  expect(told.type).toBe('audio/mpeg')
  // Bytes per second: 2.5 s may take up to 20 kB.
  expect(told.size / told.length).toBeLessThan(8000)
  expect(Math.abs(told.seconds - told.spoken)).toBeLessThan(1)
  expect(Math.abs(told.length - told.spoken)).toBeLessThan(1)
  expect(told.loudest).toBeGreaterThan(0.05)
})
