import { expect, onTestFinished, test, vi } from 'vitest';
import { scan } from './scanner.ts';

/** The lines of the barcode 8001234567897. */
const lines = '10100011010100111001100100110110100001010001101010100111010100001000100100100011101001000100101';

test('a barcode is read where the browser has no detector', async () => {
  vi.stubGlobal('BarcodeDetector', undefined);
  const picture = Object.assign(document.createElement('canvas'), { width: 400, height: 200 });
  const draw = picture.getContext('2d')!;
  const stream = picture.captureStream();
  const camera = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream);
  const video = document.body.appendChild(Object.assign(document.createElement('video'), { muted: true }));
  const read = scan(video, new AbortController().signal);
  const drawing = setInterval(() => { // a camera sends pictures all the time, too
    draw.fillStyle = 'white';
    draw.fillRect(0, 0, 400, 200);
    draw.fillStyle = 'black';
    for (let i = 0; i < lines.length; i++) if (lines[i] === '1') draw.fillRect(60 + i * 3, 30, 3, 140);
  }, 50);
  onTestFinished(() => clearInterval(drawing));
  expect(await read).toBe('8001234567897');
  expect(stream.getTracks()[0]!.readyState).toBe('ended');
  camera.mockRestore();
});
