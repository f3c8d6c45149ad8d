// A stand-in for the program with which customers sign.

/** Signs every open field of a PDF. Each signature consists of zeros, but covers the file as a real one does. The function also runs in the page below. */
export function signed(pdf: string): string {
  const found = pdf.matchAll(/(\d+) 0 obj\n<<((?:(?!endobj)[^])*?\/FT \/Sig(?:(?!endobj)[^])*?)>>\nendobj/g);
  const fields = new Map([...found].map(([, number, content]) => [number!, content!]));
  for (const [number, content] of fields) {
    if (content.includes('/V ')) continue;
    const next = Math.max(...[...pdf.matchAll(/\/Size (\d+)/g)].map(([, size]) => Number(size)));
    const before = /[^]*startxref\s+(\d+)/.exec(pdf)![1];
    const field = `${number} 0 obj\n<<${content}/V ${next} 0 R >>\nendobj\n`;
    const [opening, zeros] = [`${next} 0 obj\n<< /Type /Sig /Filter /Adobe.PPKLite /SubFilter /adbe.pkcs7.detached /ByteRange [`, '0'.repeat(64)];
    const places = [pdf.length, pdf.length + field.length];
    const range = 4 * 11; // four numbers of ten digits, each with a blank
    const start = places[1]! + opening.length + range + '] /Contents '.length;
    const closing = ' >>\nendobj\n';
    const table = start + zeros.length + 2 + closing.length;
    const entry = (place: number): string => `${String(place).padStart(10, '0')} 00000 n \n`;
    const entries = `${number} 1\n${entry(places[0]!)}${next} 1\n${entry(places[1]!)}`;
    const end = `${closing}xref\n${entries}trailer\n<< /Size ${next + 1} /Root 1 0 R /Prev ${before} >>\nstartxref\n${table}\n%%EOF\n`;
    const bytes = [0, start, start + zeros.length + 2, end.length].map((each) => `${String(each).padStart(10, '0')} `).join('');
    pdf += `${field}${opening}${bytes}] /Contents <${zeros}>${end}`;
  }
  return pdf;
}

/** A page that signs the PDFs that are chosen there, and lets the browser download them. */
export const signingPage = (): Response => new Response(`<!doctype html>
<html lang="it">
  <head><meta charset="utf-8" /><meta name="viewport" content="width=device-width" /><title>Firma</title></head>
  <body>
    <h1>Firma</h1>
    <input type="file" accept="application/pdf" multiple />
    <script>
      ${signed.toString()}
      document.querySelector('input').onchange = async ({ target }) => {
        for (const file of target.files) {
          const text = signed(Array.from(new Uint8Array(await file.arrayBuffer()), (byte) => String.fromCharCode(byte)).join(''));
          const content = new Blob([Uint8Array.from(text, (sign) => sign.charCodeAt(0))], { type: 'application/pdf' });
          Object.assign(document.createElement('a'), { href: URL.createObjectURL(content), download: file.name }).click();
        }
      };
    </script>
  </body>
</html>`, { headers: { 'content-type': 'text/html; charset=utf-8' } });
