// The choices that a filter by classes offers.
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { idExt_getFileErrorMsg, type FileError } from '#device/files.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { getIdDitta } from '../company/company.ts';
import { readClass, type ClassDefinition } from '../configuration/files.ts';
import { idCla_getCodClsPerArtAna, idCla_getCodClsPerSog, type Classified } from './codes.ts';
import type { ClassFilter } from './filter.ts';

export interface FilterClass extends Pick<ClassFilter, 'cod'> {
  /** Is undefined if the app doesn't know the kind. Then only the title is shown. */
  readonly tipo: ClassFilter['tipo'] | undefined;
  readonly title: string;
  /** The values that articles or subjects have, if the class is a list of values. */
  readonly options: Options;
  /** Reads these values when the user opens their list. Otherwise they must be there. */
  readonly load?: () => Promise<Options>;
  /** Whether a range can begin or end at 0. Otherwise 0 is no limit. */
  readonly withZero?: boolean;
}

const filters = {
  art: { codes: idCla_getCodClsPerArtAna, tag: 'LoadClsArt' },
  sog: { codes: idCla_getCodClsPerSog, tag: 'LoadClsSog' },
} as const satisfies Record<Classified, object>;

/** The classes of the current company, from its configuration. */
export async function filterClasses(db: Sql, area: Classified): Promise<FilterClass[]> {
  const company = getIdDitta();
  const { codes: codesOf, tag } = filters[area];
  const codes = await codesOf(db, company);
  const definitions = await Promise.all(codes.map((code) => definitionOf(company, area, code)));
  const values = await step(tag, db.select<{ cod_cls: string; codice: string; text: string }>(sql`
    SELECT cod_cls, codice, concat_ws(' - ', codice, (
      SELECT descrizione FROM attributi WHERE id_az_mrv = ${company} AND area = ${area} AND cod_cls = v.cod_cls AND codice = v.codice LIMIT 1)) AS text
    FROM (SELECT DISTINCT cod_cls, codice FROM attributi WHERE id_az_mrv = ${company} AND area = ${area} AND cod_cls IN ${oneOf(codes)}) v ORDER BY text`));
  return definitions.flatMap((definition, i) => {
    if (!isKind(definition?.kind)) return [];
    const options = values.filter(({ cod_cls }) => cod_cls === codes[i]).map(({ codice, text }) => [codice, text] as const);
    return { cod: codes[i]!, tipo: definition.kind, title: definition.title, options };
  });
}

export const isKind = (kind = ''): kind is ClassFilter['tipo'] => ['T', 'V', 'M', 'C', 'N', 'D'].includes(kind);

const definitionOf = (company: number, area: Classified, code: string): Promise<ClassDefinition | undefined> =>
  readClass(company, area, code).catch((error: FileError) => {
    throw new Failure(`${text('mob.G_ImpossibileCaricareDati')} ( ${idExt_getFileErrorMsg(error)} )`, { cause: error });
  });
