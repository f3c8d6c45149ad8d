import { expect, vi } from 'vitest';
import type { Database } from '#database/database.ts';
import { dataFolder } from '#device/files.ts';
import { answer } from '../backoffice/answer.ts';

/** The text of a refusal, or for a file that the server doesn't have it. */
async function refused(response: Response): Promise<Response> {
  if (!response.headers.get('content-type')?.includes('json')) return new Response(null, { status: 404 });
  return Response.json(Object.fromEntries(Object.keys(await response.json()).map((root) => [root, { errmsg: 'No' }])));
}

/** What can arrive instead of an answer. */
const troubles: readonly ((response: Response) => Promise<Response>)[] = [
  async () => { throw new TypeError('Failed to fetch'); },
  async (response) => new Response((await response.text()).slice(0, -9), response),
  refused,
  async () => new Response(null, { status: 404 }),
  async () => new Response(null, { status: 503 }),
];

const server = (url: string, init?: RequestInit): Promise<Response> => answer(new Request(url, init));

async function filesIn(folder: string): Promise<string[]> {
  const entries = await dataFolder.list(folder);
  const paths = entries.map(async ({ name, folder: isFolder }) => (isFolder ? filesIn(`${folder}/${name}`) : [`${folder}/${name}`]));
  return (await Promise.all(paths)).flat();
}

/**
 * Breaks a download off at each of its requests in turn. What was there before and is still there after a complete download must never be missing, and the
 * next download must complete the broken one. `content` lists what is downloaded, in an order that does not depend on the download.
 */
export async function expectToSurvive(db: Database, download: () => Promise<unknown>, content: () => Promise<string[]>): Promise<void> {
  const [before, there] = [await db.export(), new Set(await content())];
  const files = await Promise.all((await filesIn('')).map(async (path) => [path, await dataFolder.read(path)] as const));
  await download();
  const complete = await content();
  const kept = complete.filter((row) => there.has(row));

  let [broken, requests] = [0, 0];
  do {
    broken++;
    requests = 0;
    await db.import(before);
    await dataFolder.clear();
    for (const [path, bytes] of files) await dataFolder.write(path, bytes);
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      const isBroken = ++requests === broken;
      const response = await server(url, init);
      return isBroken ? troubles[broken % troubles.length]!(response) : response;
    });
    await download().catch(() => {});
    const left = new Set(await content());
    expect(kept.filter((row) => !left.has(row))).toEqual([]);
    vi.stubGlobal('fetch', server);
    await download();
    expect(await content()).toEqual(complete);
  } while (requests >= broken);
  expect(broken).toBeGreaterThan(2); // otherwise there was nothing to break
}
