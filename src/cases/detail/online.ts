// What only the server knows of a case.
import { among, asCode, asFlag, asId, asNumber, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import type { TextKey } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { Sql } from '#database/database.ts';
import type { CaseKey, CaseListRow } from '../case.ts';

/** Something that happened in a case. Without an area it is a step of a case that follows no workflow. */
const historyEntry = recordOf({
  /** DIV begins a part of the workflow, PR step, CH closing, E event, F file, M mail, A activity, N note. */
  area: among('DIV', 'PR', 'CH', 'E', 'F', 'M', 'A', 'N'),
  dt_ini: asNumber,
  /** The id of a note on the server. */
  id_pas: asNumber,
  desc: asText,
  /** "S" for a public note. */
  pub: asFlag,
  /** The number of a step. */
  progre: asNumber,
  /** The hours of a step as a text: "0,5". */
  ore: asId,
  id_ute_ato: asNumber,
  ute_ato: asText,
  grp_ato: asText,
  /** Who has assigned a step. */
  ute_ante: asText,
  titolo: asText,
  desc_wfl: asText,
  /** The users and groups of an event. */
  ute: listOf(asText),
  grp: listOf(asText),
  name: asText,
  url: asText,
  mime_type: asText,
  mail_data: asText,
  mail_da: asText,
  mail_a: asText,
  mail_cc: asText,
  mail_ccn: asText,
  mail_subj: asText,
  mail_body: asText,
  allegati: listOf(recordOf({ nome: needed(asText), url: needed(asText), mime_type: asText }), 'url'),
});
export type StepHistoryEntry = Read<typeof historyEntry>;
const history = recordOf({ risultato: listOf(historyEntry, 'area', 'id_pas', 'dt_ini', 'titolo', 'desc', 'name') });

/** The history of a case, as the server sorts it. */
export async function idPra_caricaPassiPratica(db: Sql, { id_pratica_t, id_ditta }: CaseKey): Promise<readonly StepHistoryEntry[]> {
  const { risultato = [] } = await callServer(db, 'res/mobile/PraticheApp/getPassiByIdPratica', { aziende: String(id_ditta), id_pra: id_pratica_t }, 'passi', history);
  return risultato.filter(({ area, dt_ini }) => area || dt_ini); // what has neither is no step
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

const ownAttributes = recordOf({ risultato: listOf(recordOf({ titolo: needed(asText), valore_esploso: asText }), 'titolo', 'valore_esploso') });

async function idPra_caricaAttributiPraticaT(db: Sql, { id_pratica_t, id_ditta }: CaseKey): Promise<AttributeGroup[]> {
  const { risultato = [] } = await callServer(db, 'res/mobile/PraticheApp/getAttributi', { aziende: String(id_ditta), id_pratica_t }, 'attr', ownAttributes);
  return grouped(risultato.map(({ titolo, valore_esploso = '' }) => [titolo, titolo, valore_esploso]));
}

const installationAttributes = recordOf({ risultato: listOf(recordOf({ tipo: asCode, des: needed(asText), val: asText }), 'tipo', 'des', 'val') });

async function ofInstallation(db: Sql, { id_impianto_t, id_ditta }: CaseListRow): Promise<AttributeGroup[]> {
  const { risultato = [] } = await callServer(
    db, 'res/mobile/Impianti/getAttributiImpianto', { aziende: String(id_ditta), id_imp_t: id_impianto_t }, 'attributi', installationAttributes);
  return grouped(risultato.map(({ tipo = '', des, val = '' }) => [tipo, des, val]));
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
