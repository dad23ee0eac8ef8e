/** The part of a browser's own reader that the app needs. */
export interface CodeReader {
  detect: (source: HTMLVideoElement | HTMLImageElement) => Promise<{ rawValue: string }[]>
}
interface Own {
  new (): CodeReader
  getSupportedFormats: () => Promise<string[]>
}

/**
 * Reads bar codes and QR codes. No iPhone can by itself, and no Android phone without Google's services;
 * they load a reader when they first need it. Nothing: it didn't come.
 */
export async function codeReader(): Promise<CodeReader | undefined> {
  const { BarcodeDetector: Own } = globalThis as { BarcodeDetector?: Own }
  try {
    if (Own && (await Own.getSupportedFormats()).length) return new Own()
    const [{ BarcodeDetector, prepareZXingModule }, { default: file }] = await Promise.all([
      import('barcode-detector/ponyfill'),
      import('zxing-wasm/reader/zxing_reader.wasm?url'),
    ])
    await prepareZXingModule({ overrides: { locateFile: () => file }, fireImmediately: true })
    return new BarcodeDetector()
  } catch {
    return undefined
  }
}
