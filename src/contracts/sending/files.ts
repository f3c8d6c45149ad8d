// The files that go with a contract: the photos of the identity documents and the signed documents.
import { toBase64 } from '#base/base64.ts';
import { Failure } from '#base/failure.ts';
import { safeName } from '#base/safe-name.ts';
import { text } from '#base/texts.ts';
import { dataFolder, documentsFolder, type Folder } from '#device/files.ts';
import { idContHlv_caricaContrHlv } from '../papers/signed.ts';
import type { ContractData } from '../rules/contract.ts';
import { photoFolder, photoNames, signedFolder } from '../saved/folders.ts';
import type { SentFile } from './document.ts';

interface ContractFile { readonly folder: Folder; readonly path: string }

/** All files of a contract, the photos first. An older app has left copies of them among the signed documents. */
export async function filesOf(contract: ContractData): Promise<ContractFile[]> {
  const [photos, signed] = [photoFolder(contract.id_app!), signedFolder(contract)];
  const papers = (await documentsFolder.list(signed)).filter(({ name, folder }) => !folder && !name.includes('.jpg'));
  return [
    ...(await photoNames(contract.id_app!)).map((name) => ({ folder: dataFolder, path: `${photos}/${name}` })),
    ...papers.map(({ name }) => ({ folder: documentsFolder, path: `${signed}/${name}` })),
  ];
}

/** The files as they are sent. The back office expects an address as the name of each, and needs no more of it than the path. */
export const contentOf = async (files: readonly ContractFile[]): Promise<SentFile[]> =>
  Promise.all(files.map(async ({ folder, path }) => ({ name: `file:///${path}`, content: toBase64(await folder.read(path)) })));

/** Refuses a contract whose document is missing, or not completely signed. The folder of the documents is open to the user and to other programs. */
export async function requireSigned(contract: ContractData): Promise<void> {
  const papers = await idContHlv_caricaContrHlv(contract);
  const isThere = papers.some(({ name }) => name.startsWith(safeName(`${contract.cod_contratto} - `)));
  if (!isThere || papers.some(({ non_firmati }) => non_firmati > 0)) throw new Failure(text('mob.Cohv_DocumentsMissing'));
}
