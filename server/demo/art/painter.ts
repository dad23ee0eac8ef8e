import { parentPort } from 'node:worker_threads'
import sharp from 'sharp'
import { draw, type Picture } from './draw'

// Nothing is drawn twice.
sharp.cache(false)

/** Draws beside the server's own thread; `painters.ts` hands out the work. */
parentPort?.on('message', async (picture: Picture) => {
  try {
    parentPort?.postMessage({ drawn: await draw(picture) })
  } catch (error) {
    parentPort?.postMessage({ error })
  }
})
