// The answers of servers that don't know the newer calls. With the switch "missing=syncRubrica" in its address, this server behaves like one of them.
import type { Caller, Calls, Who } from '../call.ts';
import { priceLists } from './address-book.ts';
import { goneSince, idsOf, person, type Kind } from './people.ts';

/** A person with the older short names. Its price lists are complete. */
function record(who: Who, kind: Kind, id: string): object {
  const { ind, lis = [], lstem: _, ...rest } = person(who, kind, id)!;
  const lists = (lis as { prg: number; idl: string }[]).map(({ prg, idl }) => ({ pr: prg, id: idl, ls: priceLists.find((list) => list.idl === idl) }));
  return { ...rest, in: ind, lis: lists };
}

/** All people that have changed since a time, in one answer. Removed ones are marked with "C". */
function getContactsSync(_: object, who: Caller): object[] {
  const { since } = who;
  return (['S', 'P', 'U', 'C'] as const).flatMap((kind) => [
    ...[...idsOf(who, kind)].filter(([, time]) => since === 0 || time > since).map(([id]) => ({ tpm: since === 0 ? 'I' : 'M', ...record(who, kind, id) })),
    ...(since === 0 ? [] : goneSince(who, kind, since)).map((id) => ({ tpm: 'C', idd: who.company, ti: kind, [kind === 'S' ? 'ids' : 'idc']: id })),
  ]);
}

export const older: Calls = {
  GetContactsSync: { root: 'sync', get: getContactsSync },
};
