import type { Signal } from '@preact/signals-core';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { leavable } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import type { CaseFilter } from '../filter/rules/filter.ts';
import { idPra_ricercaPraticheOnline, type OnlineCaseRow } from './online.ts';

interface Search {
  readonly company: number;
  /** Keeps what was entered for the next search. */
  readonly filter: Signal<CaseFilter>;
  /** Whether only cases of the customer or prospect in the filter are wanted. */
  readonly ofOne?: boolean;
}

/** Lets the user search for a case on the server, and returns the one that is chosen. */
export async function findCase(db: Sql, { company, filter, ofOne = false }: Search): Promise<OnlineCaseRow | undefined> {
  if (!await open('praticheFiltri', { filter, online: { company, ofOne } })) return undefined;
  const found = await leavable(() => idPra_ricercaPraticheOnline(db, company, filter.value), text('mob.Load_Ricerca'));
  return open('listaPraticheModal', { titolo: text('mob.Pra_PraticheTrovate'), ...found });
}
