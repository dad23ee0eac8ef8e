import { Mp3Encoder } from '@breezystack/lamejs'

/** Takes one channel of 16,000 samples a second, answers an MP3 file in parts. */
addEventListener('message', ({ data }: MessageEvent<Float32Array>) => {
  const samples = Int16Array.from(data, (value) => Math.max(-1, Math.min(1, value)) * 0x7fff)
  const encoder = new Mp3Encoder(1, 16_000, 32)
  const parts = []
  for (let at = 0; at < samples.length; at += 1152)
    parts.push(encoder.encodeBuffer(samples.subarray(at, at + 1152)))
  postMessage([...parts, encoder.flush()])
})
