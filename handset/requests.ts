// How the app reaches servers. The bridge hands a request with a body to a plugin, which answers with a text. Any other request goes to an address of the app
// itself, behind which the phone sends it on.
import { request as overHttp, type IncomingHttpHeaders } from 'node:http';
import { request as overHttps } from 'node:https';
import { buffer } from 'node:stream/consumers';
import { Rejection, type Options, type System } from './plugin.ts';

interface Sent { readonly method: string; readonly headers: Readonly<Record<string, string>>; readonly body?: string | Buffer }
interface Answer { readonly url: string; readonly status: number; readonly headers: IncomingHttpHeaders; readonly rawHeaders: readonly string[]; readonly content: Buffer }

const send = (url: string, { method, headers, body }: Sent): Promise<Answer> => new Promise((resolve, reject) => {
  const { 'content-length': _, ...own } = headers;
  (url.startsWith('https:') ? overHttps : overHttp)(url, { method, headers: own, agent: false }, (response) => { // each on a connection of its own, because the server closes idle ones
    const { statusCode: status = 0, headers, rawHeaders } = response;
    buffer(response).then((content) => resolve({ url, status, headers, rawHeaders, content }), reject);
  }).on('error', reject).end(body);
});

/** Follows redirections as HttpURLConnection (Android) and URLSession (iOS) do. Android follows none between http and https, and none of a POST that would keep its body. */
async function exchange(system: System, url: string, sent: Sent): Promise<Answer> {
  const [answer, isRead] = [await send(url, sent), ['GET', 'HEAD'].includes(sent.method)];
  const { status, headers: { location } } = answer;
  if (!location || ![301, 302, 303, 307, 308].includes(status)) return answer;
  const [next, keepsBody] = [new URL(location, url), status > 303 && !isRead];
  if (system === 'android' && (keepsBody || next.protocol !== new URL(url).protocol)) return answer;
  return exchange(system, next.href, isRead || keepsBody ? sent : { method: 'GET', headers: {} });
}

/** A form. Android writes the names of files with one byte for each character. */
function formOf(system: System, type: string, entries: readonly Options[]): Buffer {
  const [, boundary] = /boundary="?([^";]+)/.exec(type)!;
  const parts = entries.flatMap(({ type, key, value, fileName, contentType }) => {
    const start = `--${boundary}\r\nContent-Disposition: form-data; name="${key}"`;
    if (type === 'string') return [Buffer.from(`${start}\r\n\r\n${value}\r\n`)];
    const head = `${start}; filename="${fileName}"\r\nContent-Type: ${contentType}\r\nContent-Transfer-Encoding: binary\r\n\r\n`;
    return [Buffer.from(head, system === 'android' ? 'latin1' : 'utf8'), Buffer.from(value, 'base64'), Buffer.from('\r\n')];
  });
  return Buffer.concat([...parts, Buffer.from(`--${boundary}--\r\n`)]);
}

/** What the phone makes of JSON. The page gets a text if it can't be read, and no error. */
const json = {
  android(content: Buffer): unknown {
    const text = lines(content).trim();
    if (/^".*"$/.test(text)) return text.slice(1, -1);
    try { return text && JSON.parse(text); } catch { return text; }
  },
  ios(content: Buffer): unknown {
    try {
      return JSON.parse(content.toString(), (_, value) => (value?.constructor === Object ? Object.fromEntries(Object.entries(value).toReversed()) : value)); // it forgets their order
    } catch {
      return `The data couldn’t be read because it ${content.length > 0 ? 'isn’t in the correct format' : 'is missing'}.`;
    }
  },
};

/** Android reads a text line by line. */
const lines = (content: Buffer): string => content.toString().replace(/\r\n?/g, '\n').replace(/\n$/, '');

/** iOS reads nothing if a text is not UTF-8. */
function textOf(system: System, content: Buffer): string | undefined {
  if (system === 'android') return lines(content);
  try { return new TextDecoder('utf8', { fatal: true }).decode(content); } catch { return undefined; }
}

/** Answers a request with a body. */
export async function request(system: System, { url, method, headers, data, dataType }: Options): Promise<object> {
  const type = new Headers(headers).get('content-type') ?? '';
  const body = dataType === 'formData' ? formOf(system, type, data) : dataType === 'file' ? Buffer.from(data, 'base64') : data;
  const { content, rawHeaders, ...answer } = await exchange(system, url, { method, headers, body })
    .catch((error: Error) => { throw new Rejection(error.message, system === 'android' ? 'IOException' : 'NSURLErrorDomain'); });
  const isJson = answer.headers['content-type']?.includes('application/json');
  const names = rawHeaders.flatMap((name, i) => (i % 2 ? [] : [[system === 'android' ? name : name.toLowerCase(), rawHeaders[i + 1]]]));
  return { url: answer.url, status: answer.status, headers: Object.fromEntries(names), data: isJson ? json[system](content) : textOf(system, content) };
}

/**
 * Answers any other request, or nothing if it fails. Android can't hand on a redirection, nor what a HEAD says about a missing file. Older iPhones don't know
 * an address with blanks or accents.
 */
export async function passOn(system: System, url: string, sent: Sent): Promise<{ status: number; headers: Record<string, string>; body: Buffer } | undefined> {
  const answer = system === 'ios' && !/^[!-~]+$/.test(url) ? undefined : await exchange(system, url, sent).catch(() => {});
  if (!answer || (system === 'android' && answer.status >= 300 && (answer.status < 400 || sent.method === 'HEAD'))) return undefined;
  const { 'access-control-allow-origin': _, 'transfer-encoding': __, connection: ___, ...headers } = answer.headers;
  return { status: answer.status, headers: headers as Record<string, string>, body: answer.content };
}
