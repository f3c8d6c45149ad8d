import type { Area } from '../call.ts';
import { pdf } from '../files.ts';
import { catalogue, names } from './catalogue.ts';
import { configuration } from './configuration.ts';

export const contracts: Area = { companies: [{}, {}, configuration] };

const lists: Readonly<Record<string, () => object>> = {
  'hlv/holval.json': () => catalogue('small', true),
  'hlv/changes.json': () => catalogue('small', false),
  'hlv/large/holval.json': () => catalogue('large', true),
  'hlv/large/changes.json': () => catalogue('large', false),
  'hlv/ana_rid.json': names,
  'hlv/campagne.json': () => ({ reobj: [{ tit: 'Estate', num: 1 }, { tit: 'Fiera di Milano', num: 2 }] }),
};

/** The files that the app downloads for contracts. */
export function contractFile(path: string): Response | undefined {
  if (lists[path]) return Response.json(lists[path]());
  const [, form] = /^hlv\/(\w+)\.pdf$/.exec(path) ?? [];
  return form ? new Response(new Uint8Array(pdf(form)), { headers: { 'content-type': 'application/pdf' } }) : undefined;
}
