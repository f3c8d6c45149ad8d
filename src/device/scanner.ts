// Reads barcodes with the camera.

import type { BarcodeDetector } from 'barcode-detector/ponyfill';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';

/** Without "itf": it sees such short codes in parts of others. */
const formats = ['ean_13', 'ean_8', 'upc_a', 'upc_e', 'code_128', 'code_39', 'qr_code', 'data_matrix', 'pdf417'] as const;

/** The detector of the browser if it knows all formats, as on Android. Otherwise our own, which iOS needs. */
async function detector(): Promise<BarcodeDetector> {
  const { BarcodeDetector: Native } = globalThis as { BarcodeDetector?: typeof BarcodeDetector };
  const known: readonly string[] = await Native?.getSupportedFormats() ?? [];
  if (Native && formats.every((format) => known.includes(format))) return new Native({ formats: [...formats] });
  const [{ BarcodeDetector: Own, prepareZXingModule }, { default: wasm }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'), // a part of the app, because it must work without a network
  ]);
  prepareZXingModule({ overrides: { locateFile: () => wasm } });
  return new Own({ formats: [...formats] });
}

export const canScan = (): boolean => 'mediaDevices' in navigator;

/** Shows what the camera sees, and returns the first barcode that it sees twice in a row: a single look may misread one. When it is aborted, the result is undefined. */
export async function scan(video: HTMLVideoElement, signal: AbortSignal): Promise<string | undefined> {
  const barcodes = await detector();
  const camera = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment', width: { ideal: 1280 } } }).catch((error: Error) => {
    throw error.name === 'NotAllowedError' ? new Failure(text('mob.G_CameraRefused'), { cause: error }) : error;
  });
  try {
    video.srcObject = camera;
    await video.play();
    let last: string | undefined;
    while (!signal.aborted) {
      const seen = (await barcodes.detect(video))[0]?.rawValue;
      if (seen && seen === last) return seen;
      last = seen;
      await new Promise((resolve) => { setTimeout(resolve, 80); });
    }
    return undefined;
  } finally {
    for (const track of camera.getTracks()) track.stop();
  }
}
