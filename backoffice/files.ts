// Pictures and documents. They are drawn when they are requested.
import { readFileSync } from 'node:fs';
import { crc32, deflateSync } from 'node:zlib';
import { zipSync } from 'fflate';
import { Random } from './random.ts';

function chunk(type: string, content: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(type), content]);
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(content.length);
  check.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, check]);
}

/** A PNG with a disc on a background. The colours depend on the name; `at` is where the disc is between left and right. */
export function picture(name: string, at = 0.5): Buffer {
  const size = 160;
  const random = new Random('picture', name);
  const ground = [0, 0, 0].map(() => 150 + random.below(90));
  const disc = ground.map((part) => part - 90);
  const header = Buffer.from([0, 0, 0, size, 0, 0, 0, size, 8, 2, 0, 0, 0]); // 8 bits for each of red, green and blue
  const pixels = Buffer.alloc(size * (1 + size * 3)); // each line begins with a 0
  for (let y = 0; y < size; y++) {
    for (let x = 0; x < size; x++) {
      const colour = Math.hypot(x - size * at, y - size / 2) < size / 3 ? disc : ground;
      pixels.set(colour, y * (1 + size * 3) + 1 + x * 3);
    }
  }
  const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');
  return Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', deflateSync(pixels)), chunk('IEND', Buffer.alloc(0))]);
}

/** An archive with the pictures of a thing that turns. */
export const turning = (name: string): Buffer => Buffer.from(zipSync(Object.fromEntries(Array.from({ length: 24 }, (_, frame) =>
  [`${String(frame).padStart(2, '0')}.png`, picture(name, 0.5 + Math.sin(frame / 24 * 2 * Math.PI) / 6)]))));

/** A film of two seconds, in which a square moves to the right. */
export const film = (): Buffer => readFileSync(new URL('film.mp4', import.meta.url));

/** The text of a PDF, with its signs escaped. */
export const pdfText = (text: string): string => `(${text.replace(/[\\()]/g, String.raw`\$&`)})`;

/** The content of a page or of a drawing. */
export const pdfStream = (content: string): string => `<< /Length ${content.length} >>\nstream\n${content}\nendstream`;

/** A PDF with one page and this line. */
export const pdf = (line: string): Buffer => pdfOf([
  '<< /Type /Catalog /Pages 2 0 R >>',
  '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
  '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
  pdfStream(`BT /F1 24 Tf 72 720 Td ${pdfText(line)} Tj ET`),
  '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
]);

/** A PDF of these objects. The first one is its catalogue. */
export function pdfOf(objects: readonly string[]): Buffer {
  let text = '%PDF-1.4\n';
  const places = objects.map((object, i) => {
    const place = text.length;
    text += `${i + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  return Buffer.from(`${text}${table}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${text.length}\n%%EOF\n`, 'latin1');
}
