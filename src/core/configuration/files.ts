// The lists in a company's record that the app stores as files.
import { listOf, type Reader } from '#base/reading.ts';
import { safeName } from '#base/safe-name.ts';
import { shared } from '#base/shared.ts';
import { dataFolder, documentsFolder, type FileError, type Folder } from '#device/files.ts';
import { idExt_readFileJson, idOrdWriteJSON } from '#device/json-files.ts';
import { readSent } from '../server/unreadable.ts';
import type { CompanyRecord, ListsForFiles } from './record.ts';

/** The members that hold a list, each with the folder of its file, the end of the file's name, and the list's name in the file if it differs. */
const lists = {
  cdd: ['Ordini/CodDoc', 'coddoc'], // types of documents
  iva: ['Ordini/CodIva', 'codiva'], // VAT codes
  cdpall: ['Ordini/CodPag', 'codpagall'], // payment terms
  cdpabi: ['Ordini/CodPag', 'codpagabi'], // payment terms that the user may choose
  tplmailerp: ['Ordini/TplMail', 'tplmailerp'], // mail templates
  vsgese: ['Ordini/EseStag', 'esestag', 'esestag'], // seasons and financial years
  descnt: ['Ordini/CampCont', 'campcont', 'campcont'], // names of stock accounts
} satisfies Readonly<Record<string, readonly [folder: string, name: string, list?: string]>>;

/** Writes a file with one object that has only this member. */
const write = (folder: string, name: string, member: string, json: string): Promise<void> => idOrdWriteJSON(folder, name, `{ "${member}": ${json} } `);

/** Writes the countries, the provinces and the lists for documents. A file stays as it is when the record has nothing readable for it. */
export async function writeReferenceFiles(record: ListsForFiles): Promise<void> {
  const { idaz, naz, prov } = record;
  await Promise.all([
    naz && idOrdWriteJSON('Rubrica/Anagrafica', 'nazioni', naz),
    prov && idOrdWriteJSON('Rubrica/Anagrafica', 'provincie', prov),
    ...Object.entries(lists).map(([member, [folder, name, list = member]]: readonly [string, readonly [string, string, string?]]) => {
      const json = record[member as keyof typeof lists];
      return json && write(folder, `${idaz}_${name}`, list, json);
    }),
  ]);
  lastRead.value = {};
}

/** The lists that were read, by the paths of their files: every row of a document needs some. */
const lastRead = shared<Readonly<Record<string, Promise<readonly unknown[]>>>>({});

/** Reads one of the lists of a company, whose entries `entry` reads. It is empty if the back office has never sent it. */
export function readList<T>(company: number, member: keyof typeof lists, entry: Reader<T>): Promise<readonly T[]> {
  const [folder, name, list = member]: readonly [string, string, string?] = lists[member];
  const path = `${folder}/${company}_${name}.json`;
  const known = lastRead.peek()[path] ?? read(path, list, entry).catch((error: FileError) => {
    lastRead.value = {};
    if (error.name === 'NOT_FOUND_ERR') return [];
    throw error;
  });
  lastRead.value = { ...lastRead.peek(), [path]: known };
  return known as Promise<readonly T[]>;
}

async function read<T>(path: string, list: string, entry: Reader<T>): Promise<readonly T[]> {
  const content = await idExt_readFileJson<Record<string, unknown>>(path);
  return readSent(listOf(entry), content[list], path) ?? [];
}

const classFolders = { art: 'Articoli/Classif', sog: 'Rubrica/Classif' };
const classFile = (company: number, code: string): string => `${company}_${safeName(code)}`;

/** Writes the classes of articles or subjects, each to a file that is named after its code. */
export async function writeClasses({ idaz, clsart = [], clssog = [] }: CompanyRecord, area: 'art' | 'sog'): Promise<void> {
  const classes = area === 'art' ? clsart.map((one) => [one.cclsart, one] as const) : clssog.map((one) => [one.cclssog, one] as const);
  await Promise.all(classes.map(([code, definition]) => write(classFolders[area], classFile(idaz, code), `cls${area}`, JSON.stringify(definition))));
}

/** Folders of other subsystems with files that begin with the id of a company, and folders with a folder for each company. */
const others = ['Rubrica/SoggRif', 'Articoli/Taglie', 'Articoli/ImgArticoli', 'Articoli/ImgColori', 'Articoli/ImgClsArt'];

/** Deletes the files of a company, also its pictures and printed documents. */
export async function removeFiles(company: number): Promise<void> {
  const remove = async (place: Folder, folder: string, isOwn: (name: string) => boolean): Promise<void> => {
    const files = await place.list(folder).catch(() => []); // the folder is created with the first file
    for (const { name } of files) if (isOwn(name)) await place.remove(`${folder}/${name}`);
  };
  const folders = new Set([...Object.values(lists).map(([folder]) => folder), ...Object.values(classFolders), ...others]);
  for (const folder of folders) await remove(dataFolder, folder, (name) => name === String(company) || name.startsWith(`${company}_`));
  await remove(documentsFolder, 'Veprado', (name) => /^(DOC|QUEST)_/.test(name) && name.endsWith(`_${company}`)).catch(console.warn);
  lastRead.value = {};
}

/** The title of a class, and the letter of its kind. */
export interface ClassDefinition { readonly title: string; readonly kind?: string | undefined }

/** Reads the file of a class. */
export async function readClass(company: number, area: 'art' | 'sog', code: string): Promise<ClassDefinition | undefined> {
  const content = await idExt_readFileJson<Record<string, Record<string, string> | undefined>>(`${classFolders[area]}/${classFile(company, code)}.json`);
  const definition = content[`cls${area}`];
  return definition && { title: definition[`des${area}`] ?? '', kind: definition[`tipos${area}`] };
}
