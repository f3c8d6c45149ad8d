// What only the server knows of a case.
import { asCode, asText, asValue, listOf, needed, recordOf } from '#base/reading.ts';
import type { TextKey } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { Sql } from '#database/database.ts';
import type { CaseKey, CaseListRow } from '../case.ts';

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

const ownAttributes = recordOf({ risultato: listOf(recordOf({ titolo: needed(asText), valore_esploso: asValue }), 'titolo', 'valore_esploso') });

async function idPra_caricaAttributiPraticaT(db: Sql, { id_pratica_t, id_ditta }: CaseKey): Promise<AttributeGroup[]> {
  const { risultato = [] } = await callServer(db, 'res/mobile/PraticheApp/getAttributi', { aziende: String(id_ditta), id_pratica_t }, 'attr', ownAttributes);
  return grouped(risultato.map(({ titolo, valore_esploso = '' }) => [titolo, titolo, valore_esploso]));
}

const installationAttributes = recordOf({ risultato: listOf(recordOf({ tipo: asCode, des: needed(asText), val: asValue }), 'tipo', 'des', 'val') });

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
