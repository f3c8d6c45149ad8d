import { asCode, asText, needed, recordOf } from '#base/reading.ts';
import { shared } from '#base/shared.ts';
import { allGlossario, text } from '#base/texts.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import { readList } from '#core/configuration/files.ts';

/** An account of the stock, with the company's name for it. */
const account = recordOf({ cod: needed(asCode), des: asText });

const KEY = 'mob.CT_Disponibilita';

/** The company's name that stands in the texts now, and the word that was there before. */
const replaced = shared({ name: '', word: '' });

/** Calls the stock of articles what the current company calls it, if it has a name for it. */
export async function idCat_setCatI18N(): Promise<void> {
  const accounts = await readList(getIdDitta(), 'descnt', account).catch(() => []);
  const word = text(KEY) === replaced.value.name ? replaced.value.word : text(KEY);
  const name = accounts.find(({ cod }) => cod === setting('ESIST'))?.des || word;
  replaced.value = { name, word };
  if (text(KEY) !== name) allGlossario.value = { ...allGlossario.value, [KEY]: name }; // otherwise all views would be drawn again
}
