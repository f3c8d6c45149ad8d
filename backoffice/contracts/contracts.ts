import type { Area } from '../call.ts';
import { catalogue, names } from './catalogue.ts';
import { configuration } from './configuration.ts';
import { form } from './forms.ts';
import { contractCalls } from './send.ts';
import { signingPage } from './signing.ts';

export const contracts: Area = { calls: [contractCalls], companies: [{}, {}, configuration] };

const lists: Readonly<Record<string, () => object>> = {
  ...Object.fromEntries((['holval', 'changes', 'smaller'] as const).flatMap((kind) => [
    [`hlv/${kind}.json`, () => catalogue('small', kind)], [`hlv/large/${kind}.json`, () => catalogue('large', kind)],
  ])),
  'hlv/ana_rid.json': names,
  'hlv/campagne.json': () => ({ reobj: [{ tit: 'Estate', num: 1 }, { tit: 'Fiera di Milano', num: 2 }] }),
};

/** The files that the app downloads for contracts. */
export function contractFile(path: string): Response | undefined {
  if (path === 'firma.html') return signingPage();
  if (lists[path]) return Response.json(lists[path]());
  const module = configuration.mod_hlv.find(({ link }) => link === path);
  return module && new Response(new Uint8Array(form(module.desc, 1 + module.id_mod % 3)), { headers: { 'content-type': 'application/pdf' } });
}
