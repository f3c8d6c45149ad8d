// The folders of a contract, with its photos and its signed documents.
import { safeName } from '#base/safe-name.ts';
import { dataFolder } from '#device/files.ts';
import type { ContractData } from '../rules/contract.ts';

/** The folder with the photos of the parties' identity documents. */
export const photoFolder = (contract: number): string => `Conthv/${contract}`;

export const photoNames = async (contract: number): Promise<readonly string[]> => (await dataFolder.list(photoFolder(contract))).map(({ name }) => name);

/** The folder for the signed documents of all contracts. It lies in `documentsFolder`. */
export const SIGNED = 'Contratti_Firmati';

type Named = Pick<ContractData, 'suff' | 'nr_doc_web' | 'cod_doc' | 'operazione'>;

/** The name of a contract's own folder there. It is stored when the documents are made. */
export const folderName = ({ suff, nr_doc_web, cod_doc, operazione }: Named): string => suff || `${nr_doc_web} - ${cod_doc || operazione}`;

export const signedFolder = (contract: Named): string => `${SIGNED}/${safeName(folderName(contract))}`;
