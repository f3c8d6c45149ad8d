// What the filter of the address book offers: agents, and classes of customers.
import { Failure, step } from '#base/failure.ts';
import { safeName } from '#base/safe-name.ts';
import { text } from '#base/texts.ts';
import type { ClassFilter } from '#core/class-filter.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { idExt_getFileErrorMsg, type FileError } from '#device/files.ts';
import { idExt_readFileJson } from '#device/json-files.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { idCla_getCodClsPerSog } from '../class-codes.ts';

export interface FilterClass extends Pick<ClassFilter, 'cod' | 'tipo'> {
  readonly title: string;
  /** The values that customers have, for a class that is a list of values. */
  readonly options: Options;
}

/** The agents of the current company. */
export async function filterAgents(db: Sql): Promise<Options> {
  const agents = await step('AGE', db.select<{ codice: string; ragsoc: string }>(sql`
    SELECT codice, ragsoc FROM agenti WHERE id_ditta = ${getIdDitta()} ORDER BY ragsoc`));
  // The code is what is chosen, the text is what is read: code A1 with the name North gives A1 and
  // "A1 - North".
  return agents.map(({ codice, ragsoc }) => [codice, `${codice} - ${ragsoc}`]);
}

/** The classes of the current company, as its configuration describes them. */
export async function filterClasses(db: Sql): Promise<FilterClass[]> {
  const company = getIdDitta();
  const codes = await idCla_getCodClsPerSog(db, company);
  // Promise.all keeps the order of the codes, on which the lookup by index below depends. If one
  // file can't be read, the whole call fails, so a class is not lost without notice.
  const definitions = await Promise.all(codes.map((code) => definitionOf(company, code)));
  // A value that many customers share is one option. concat_ws skips a null, so a value without a
  // description is shown by its code alone.
  const values = await step('LoadClsSog', db.select<{ cod_cls: string; codice: string; text: string }>(sql`
    SELECT cod_cls, codice, concat_ws(' - ', codice, (
      SELECT descrizione FROM attributi WHERE id_az_mrv = ${company} AND area = 'sog' AND cod_cls = v.cod_cls AND codice = v.codice LIMIT 1)) AS text
    FROM (SELECT DISTINCT cod_cls, codice FROM attributi WHERE id_az_mrv = ${company} AND area = 'sog' AND cod_cls IN ${oneOf(codes)}) v ORDER BY text`));
  return definitions.flatMap((definition, i) => {
    // A class without a definition or of another kind is left out, as flatMap drops the empty
    // array.
    if (!isKind(definition?.tipossog)) return [];
    // The index counts all definitions, also those left out, so it still fits the codes.
    const options = values.filter(({ cod_cls }) => cod_cls === codes[i]).map(({ codice, text }) => [codice, text] as const);
    return { cod: codes[i]!, tipo: definition.tipossog, title: definition.dessog, options };
  });
}

/**
 * The compiler takes this list at its word, so the letters have to agree with the type of tipo in
 * ClassFilter.
 */
const isKind = (kind = ''): kind is ClassFilter['tipo'] => ['T', 'V', 'M', 'C', 'N', 'D'].includes(kind);

interface Definition { readonly tipossog?: string; readonly dessog: string }

async function definitionOf(company: number, code: string): Promise<Definition | undefined> {
  try {
    // Company 1 and code ZONE lead to Rubrica/Classif/1_ZONE.json. A file without clssog gives
    // undefined.
    return (await idExt_readFileJson<{ clssog?: Definition }>(`Rubrica/Classif/${company}_${safeName(code)}.json`)).clssog;
  } catch (error) {
    // The message for the user names the file error, and the original error is kept as the cause.
    throw new Failure(`${text('mob.G_ImpossibileCaricareDati')} ( ${idExt_getFileErrorMsg(error as FileError)} )`, { cause: error });
  }
}
