// Which values of an article its details show, and how.
import { dateText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import type { AttributiRow } from '#database/rows.ts';
import type { ClassOfCatalogue } from '../../record.ts';

export interface ShownValue {
  /** The code and the title of its class. */
  readonly code: string;
  readonly title: string;
  /** The code of the value. */
  readonly codice: string;
  readonly text: string;
  /** Whether its picture is shown instead of its text. */
  readonly isPicture: boolean;
  /** Markup and the file name of an icon that are shown instead of the text. */
  readonly markup: string;
  readonly icon: string;
}

/** The values that fit the definitions of a catalogue, in the order of the definitions. */
export const shownValues = (definitions: readonly ClassOfCatalogue[], values: readonly AttributiRow[]): ShownValue[] =>
  [...definitions].sort((a, b) => (a.ord ?? 0) - (b.ord ?? 0)).flatMap((definition) => {
    const isForOne = [definition.idcls, definition.valc, definition.valn, definition.vald].some((condition) => condition !== undefined);
    return values.filter((value) => value.cod_cls === definition.cdt && (!isForOne || isMeant(definition, value))).map((value) => ({
      code: definition.cdt, title: definition.dlt?.trim() || value.des_cls || '', codice: value.codice?.trim() ?? '', text: textOf(value),
      isPicture: !isForOne && definition.img === 'S', markup: isForOne ? definition.htm ?? '' : '', icon: isForOne ? definition.ico ?? '' : '',
    }));
  });

/** Whether a value is the one that a definition is for. One condition that fits is enough. */
const isMeant = ({ idcls, valc, valn, vald }: ClassOfCatalogue, { id_classif, descrizione, descrizione_n, descrizione_d }: AttributiRow): boolean =>
  idcls === id_classif || valc === descrizione || (descrizione_n !== null && valn === Number(descrizione_n)) || vald === descrizione_d;

function textOf({ tipo_cnd, descrizione, descrizione_n, descrizione_d }: AttributiRow): string {
  if (tipo_cnd === 'N') return descrizione_n === null ? '' : Number(descrizione_n).toLocaleString(text('mob.G_Locale'));
  if (tipo_cnd === 'D') return descrizione_d ? dateText(descrizione_d) : '';
  return descrizione ?? '';
}

/** Values of the same class that follow one another share a line. */
export function inLines(values: readonly ShownValue[]): ShownValue[][] {
  const lines: ShownValue[][] = [];
  for (const value of values) {
    const last = lines.at(-1);
    if (last?.[0]!.code === value.code) last.push(value);
    else lines.push([value]);
  }
  return lines;
}
