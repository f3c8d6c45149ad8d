// What only the server knows of a case.
import type { TextKey } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { Sql } from '#database/database.ts';
import type { RecordedMail } from '#documents/mails/mail.ts';
import type { CaseKey, CaseListRow } from '../case.ts';

/** Something that happened in a case. Without an area it is a step of a case that follows no workflow. */
export interface StepHistoryEntry extends RecordedMail {
  /** DIV begins a part of the workflow, PR step, CH closing, E event, F file, M mail, A activity, N note. */
  readonly area?: 'DIV' | 'PR' | 'CH' | 'E' | 'F' | 'M' | 'A' | 'N' | '';
  readonly dt_ini?: number;
  /** The id of a note on the server. */
  readonly id_pas?: number;
  readonly desc?: string;
  /** "S" for a public note. */
  readonly pub?: 'S' | 'N';
  /** The number of a step. */
  readonly progre?: number;
  readonly ore?: string | number;
  readonly id_ute_ato?: number;
  readonly ute_ato?: string;
  readonly grp_ato?: string;
  /** Who has assigned a step. */
  readonly ute_ante?: string;
  readonly titolo?: string;
  readonly desc_wfl?: string;
  /** The users and groups of an event. */
  readonly ute?: readonly string[];
  readonly grp?: readonly string[];
  readonly name?: string;
  readonly url?: string;
  readonly mime_type?: string;
}

/** The history of a case, as the server sorts it. */
export async function idPra_caricaPassiPratica(db: Sql, { id_pratica_t, id_ditta }: CaseKey): Promise<readonly StepHistoryEntry[]> {
  const { risultato = [] } = await callServer<{ risultato: readonly StepHistoryEntry[] }>(
    db, 'res/mobile/PraticheApp/getPassiByIdPratica', { aziende: String(id_ditta), id_pra: id_pratica_t }, 'passi');
  return risultato;
}

/** An attribute with its values. */
interface AttributeGroup { readonly title: string; readonly values: readonly string[] }

/** The attributes of a case or of its installation, with their heading. */
export interface Attributes { readonly heading: TextKey; readonly groups: readonly AttributeGroup[] }

/** The attributes that the company wants to see in a case. If those of the case can't be loaded, the reason stands in their place. */
export const attributesOf = async (db: Sql, head: CaseListRow, { VSPIA = '' }: Settings): Promise<Attributes[]> => Promise.all([
  VSPIA.includes('P') && head.id_impianto_t ? under('mob.Pra_AttributiImpianto', ofInstallation(db, head).catch(() => [])) : undefined,
  VSPIA.includes('T') ? under('mob.Pra_AttributiPratica', idPra_caricaAttributiPraticaT(db, head)) : undefined,
].filter((attributes) => attributes !== undefined));

const under = async (heading: TextKey, loaded: Promise<AttributeGroup[]>): Promise<Attributes> =>
  ({ heading, groups: await loaded.catch((error: Error) => [{ title: '', values: [error.message] }]) });

async function idPra_caricaAttributiPraticaT(db: Sql, { id_pratica_t, id_ditta }: CaseKey): Promise<AttributeGroup[]> {
  const { risultato = [] } = await callServer<{ risultato: readonly { readonly titolo: string; readonly valore_esploso: string }[] }>(
    db, 'res/mobile/PraticheApp/getAttributi', { aziende: String(id_ditta), id_pratica_t }, 'attr');
  return grouped(risultato.map(({ titolo, valore_esploso }) => [titolo, titolo, valore_esploso]));
}

async function ofInstallation(db: Sql, { id_impianto_t, id_ditta }: CaseListRow): Promise<AttributeGroup[]> {
  const { risultato = [] } = await callServer<{ risultato: readonly { readonly tipo: string; readonly des: string; readonly val: string }[] }>(
    db, 'res/mobile/Impianti/getAttributiImpianto', { aziende: String(id_ditta), id_imp_t: id_impianto_t }, 'attributi');
  return grouped(risultato.map(({ tipo, des, val }) => [tipo, des, val]));
}

/** Joins neighbours with the same key. */
function grouped(entries: readonly (readonly [key: string, title: string, value: string])[]): AttributeGroup[] {
  const groups: { title: string; values: string[] }[] = [];
  entries.forEach(([key, title, value], i) => {
    if (i > 0 && entries[i - 1]![0] === key) groups.at(-1)!.values.push(value);
    else groups.push({ title, values: [value] });
  });
  return groups;
}
