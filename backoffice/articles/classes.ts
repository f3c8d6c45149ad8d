// The classes of the first company's articles.
import type { Calls } from '../call.ts';
import { suiteClasses, suiteWith } from '../contracts/catalogue.ts';
import { Random } from '../random.ts';
import { lineOf, lines, makes, numberOf } from './demo.ts';

/** Every article has a line and a make, most have a weight, and some a date since which they are sold, a use or a standard. */
export const articleClasses = [
  { cclsart: 'C1', tiposart: 'V', desart: 'Linea' }, { cclsart: 'C2', tiposart: 'V', desart: 'Marca' },
  { cclsart: 'C3', tiposart: 'N', desart: 'Peso' }, { cclsart: 'C4', tiposart: 'D', desart: 'In vendita dal' },
  { cclsart: 'C5', tiposart: 'M', desart: 'Impiego' }, { cclsart: 'C6', tiposart: 'C', desart: 'Norma' },
] as const;

/** How many of ten articles have a value. */
const frequency: Readonly<Record<string, number>> = { C1: 10, C2: 10, C3: 8, C4: 3, C5: 5, C6: 2 };

const uses = ['Officina', 'Cantiere', 'Casa'];

function valueOf(article: string, code: string): object {
  const random = new Random('article class', article, code);
  if (code === 'C3') return { desn: (random.below(500) + 1) / 10 };
  if (code === 'C4') return { desd: Date.UTC(2020, random.below(72), 1) };
  if (code === 'C6') return { codice: `EN ${random.of([388, 397, 20345])}`, descrizione: 'Norma europea' };
  const values = { C1: lines, C2: makes, C5: uses }[code]!;
  const at = code === 'C1' ? lines.indexOf(lineOf(numberOf(article))) : random.below(values.length);
  return { cla: `${code}${at}`, clap: code, codice: String(at + 1), descrizione: values[at] };
}

const suiteClassNames = { PROD: 'Edificio', TIPO: 'Tipologia', HOTEL: 'Hotel' } as const satisfies Record<(typeof suiteClasses)[number], string>;
const isOfSuites = (code: string): code is (typeof suiteClasses)[number] => suiteClasses.some((known) => known === code);

/** The value with an id. This names the article and the class. */
function value(idcls: string): object {
  const [ido = '', codcls = ''] = idcls.split('-');
  if (isOfSuites(codcls)) {
    const [codice, descrizione] = suiteWith(ido).classes[codcls];
    return { idcls, codcls, descls: suiteClassNames[codcls], tipo: 'V', ido, cla: codice, clap: codcls, codice, descrizione };
  }
  const { tiposart: tipo, desart: descls } = articleClasses.find(({ cclsart }) => cclsart === codcls)!;
  return { idcls, codcls, descls, tipo, ido, cla: 0, clap: 0, codice: '', descrizione: '', desd: 0, ...valueOf(ido, codcls) };
}

const list = (ids: string): string[] => ids.split(',').filter(Boolean);

interface Asked { readonly area: string; readonly listcls: string; readonly idarts: string }

/** The ids of the values that some articles have for some classes. */
const idsFor = ({ area, listcls, idarts }: Asked): object => ({
  [area]: list(idarts).flatMap((id) =>
    list(listcls).filter((code) => isOfSuites(code) || new Random('has class', id, code).below(10) < frequency[code]!).map((code) => ({ idcls: `${id}-${code}` }))),
});

const getArts = 'res/mobile/RestMobile/getArts?area=';

export const classes: Calls = {
  [`${getArts}clsart`]: { root: 'resarts', post: idsFor },
  [`${getArts}artvar`]: { root: 'resarts', post: idsFor },
  [`${getArts}classart`]: { root: 'resarts', post: ({ idartcls }: { idartcls: string }) => ({ classart: list(idartcls).map(value) }) },
};
