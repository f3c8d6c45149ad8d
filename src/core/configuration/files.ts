// The lists in a company's record that the app keeps as files.
import { safeName } from '#base/safe-name.ts';
import { dataFolder } from '#device/files.ts';
import { idExt_readFileJson, idOrdWriteJSON } from '#device/json-files.ts';
import { textOf, type CompanyRecord } from './record.ts';

/** The members that are the JSON text of a list, each with the folder of its file and the end of its name. */
const lists: Readonly<Record<string, readonly [folder: string, name: string]>> = {
  cdd: ['Ordini/CodDoc', 'coddoc'], // types of documents
  iva: ['Ordini/CodIva', 'codiva'], // VAT codes
  cdpall: ['Ordini/CodPag', 'codpagall'], // payment terms
  cdpabi: ['Ordini/CodPag', 'codpagabi'], // payment terms that the user may give
  tplmailerp: ['Ordini/TplMail', 'tplmailerp'], // mail templates
};

/** A file holds one object with this member. */
const write = (folder: string, name: string, member: string, json: string): Promise<void> => idOrdWriteJSON(folder, name, `{ "${member}": ${json} } `);

/** Countries, provinces, and what documents refer to; a file stays when the record has nothing for it. */
export async function writeReferenceFiles(record: CompanyRecord): Promise<void> {
  const { idaz, naz, prov } = record;
  await Promise.all([
    naz && idOrdWriteJSON('Rubrica/Anagrafica', 'nazioni', naz),
    prov && idOrdWriteJSON('Rubrica/Anagrafica', 'provincie', prov),
    ...Object.entries(lists).map(([member, [folder, name]]) => {
      const json = textOf(record, member);
      return json && write(folder, `${idaz}_${name}`, member, json);
    }),
  ]);
}

const classFolders = { art: 'Articoli/Classif', sog: 'Rubrica/Classif' };
const classFile = (company: number, code: string): string => `${company}_${safeName(code)}`;

/** The classes of articles or subjects, each in a file that is named after its code. */
export async function writeClasses(record: CompanyRecord, area: 'art' | 'sog'): Promise<void> {
  const member = `cls${area}`;
  await Promise.all(Object.values(record[member] ?? {}).map((definition) =>
    write(classFolders[area], classFile(record.idaz, definition[`c${member}`]), member, JSON.stringify(definition))));
}

/** Removes all these files of a company. */
export async function removeFiles(company: number): Promise<void> {
  for (const folder of new Set([...Object.values(lists).map(([folder]) => folder), ...Object.values(classFolders)])) {
    const files = await dataFolder.list(folder).catch(() => []); // the first file makes the folder
    for (const { name } of files) if (name.startsWith(`${company}_`)) await dataFolder.remove(`${folder}/${name}`);
  }
}

/** What a class is called, and the letter of its kind. */
export interface ClassDefinition { readonly title: string; readonly kind?: string | undefined }

/** Reads such a file. */
export async function readClass(company: number, area: 'art' | 'sog', code: string): Promise<ClassDefinition | undefined> {
  const content = await idExt_readFileJson<Record<string, Record<string, string> | undefined>>(`${classFolders[area]}/${classFile(company, code)}.json`);
  const definition = content[`cls${area}`];
  return definition && { title: definition[`des${area}`] ?? '', kind: definition[`tipos${area}`] };
}
