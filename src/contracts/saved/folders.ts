// The folders of a contract, with its photos and its signed documents.
import { safeName } from '#base/safe-name.ts';
import { dataFolder, documentsFolder } from '#device/files.ts';
import type { ContractData } from '../rules/contract.ts';

/** The folder with the photos of the parties' identity documents. */
export const photoFolder = (contract: number): string => `Conthv/${contract}`;

/** The names of these photos. An older app has left a folder among them. */
export const photoNames = async (contract: number): Promise<readonly string[]> =>
  (await dataFolder.list(photoFolder(contract))).filter(({ folder }) => !folder).map(({ name }) => name);

/** The folder for the signed documents of all contracts. It lies in `documentsFolder`. */
export const SIGNED = 'Contratti_Firmati';

type Named = Pick<ContractData, 'suff' | 'nr_doc_web' | 'cod_doc' | 'operazione'>;

/** The name of a contract's own folder there. It is stored when the documents are made. */
export const folderName = ({ suff, nr_doc_web, cod_doc, operazione }: Named): string => suff || `${nr_doc_web} - ${cod_doc || operazione}`;

export const signedFolder = (contract: Named): string => `${SIGNED}/${safeName(folderName(contract))}`;

/** The forms of the documents that go with that of the contract. */
const enclosures = [
  'cod_doc_inf', 'cod_all_perm', 'cod_patto_riacq', 'cod_doc_privacy', 'cod_ord_bon', 'cod_sepa_alb', 'cod_sepa_immob', 'prom_commer',
] as const satisfies readonly (keyof ContractData)[];

/** The code of the form that the document of a contract was made with, even if the company has another form by now. Each file begins with the code of its form. */
export async function formOf(contract: ContractData): Promise<string | null> {
  const { cod_contratto = null } = contract;
  const made = (await documentsFolder.list(signedFolder(contract))).flatMap(({ name }) => /^(.+?) - .*\.pdf$/i.exec(name)?.[1] ?? []);
  if (made.includes(safeName(cod_contratto ?? ''))) return cod_contratto;
  return made.find((code) => !enclosures.some((field) => safeName(contract[field] ?? '') === code)) ?? cod_contratto;
}
