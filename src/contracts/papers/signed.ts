// The documents of a contract on the device, and whether they are signed.
import { isCopyOf } from '#attachments/rules/limits.ts';
import { dateText } from '#base/dates.ts';
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { beginOwnDocuments, documentsFolder } from '#device/files.ts';
import { checkFirme, takeSigned } from '#device/pdf.ts';
import { pickFile } from '#device/pick-file.ts';
import type { ContractData } from '../rules/contract.ts';
import { SIGNED, signedFolder } from '../saved/folders.ts';

export interface SignedPaper {
  readonly name: string;
  /** Its path in `documentsFolder`. */
  readonly path: string;
  /** The fields that are signed, and those that are not. */
  readonly firmati: number;
  readonly non_firmati: number;
}

/** Lists the documents of a contract. */
export async function idContHlv_caricaContrHlv(contract: ContractData): Promise<SignedPaper[]> {
  const folder = signedFolder(contract);
  const names = (await documentsFolder.list(folder)).map(({ name }) => name).filter((name) => /\.pdf$/i.test(name)).toSorted();
  const signatures = await step('NO_FILE', checkFirme(names.map((name) => `${folder}/${name}`)), 'mob.Cohv_ErroreControlloDocumenti');
  return names.map((name) => ({ name, path: `${folder}/${name}`, ...signatures[`${folder}/${name}`]! }));
}

/** Moves the documents of all contracts aside, so that nobody who logs in later finds them among his own. The month stands where the minutes would be expected. */
export async function idContrHlv_BackupContr(): Promise<void> {
  if ((await documentsFolder.list(SIGNED)).length === 0) return;
  const now = new Date();
  const time = [now.getHours(), now.getMonth() + 1, now.getSeconds()].map((part) => String(part).padStart(2, '0')).join('');
  await documentsFolder.move(SIGNED, `${SIGNED}_BCK_${dateText(now.getTime(), '-')}_${time}`).catch(beginOwnDocuments);
}

/**
 * Replaces a document by its signed copy, which the user chooses from all those of the contract. What says something else is refused, as the document of another
 * contract does. Forms without texts all say the same, but the name of the copy can tell that it belongs to another one.
 */
export async function takeBack(paper: SignedPaper, papers: readonly SignedPaper[]): Promise<void> {
  const file = await pickFile('application/pdf');
  if (!file) return;
  const isNamed = ({ name }: SignedPaper): boolean => isCopyOf(name, file.name);
  const isOther = !isNamed(paper) && papers.some(isNamed);
  if (isOther || !await takeSigned(paper.path, file, true)) throw new Failure(text('mob.Qst_noFileCorrispon'));
}
