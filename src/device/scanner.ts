// Reads barcodes with the camera.

interface Detector { detect(image: HTMLVideoElement): Promise<readonly { readonly rawValue: string }[]> }

/** Without "itf": it sees such short codes in parts of others. */
const formats = ['ean_13', 'ean_8', 'upc_a', 'upc_e', 'code_128', 'code_39', 'qr_code', 'data_matrix', 'pdf417'];

/** The detector of the browser. Android has one, iOS and desktop browsers for Linux have none. */
const detector = () => (globalThis as { BarcodeDetector?: new (options: { formats: readonly string[] }) => Detector }).BarcodeDetector;

export const canScan = (): boolean => Boolean(detector()) && 'mediaDevices' in navigator;

/** Shows what the camera sees, and returns the first barcode that it sees twice in a row: a single look may misread one. When it is aborted, the result is undefined. */
export async function scan(video: HTMLVideoElement, signal: AbortSignal): Promise<string | undefined> {
  const barcodes = new (detector()!)({ formats });
  const camera = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment', width: { ideal: 1280 } } });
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
