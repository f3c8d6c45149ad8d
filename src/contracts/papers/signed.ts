// The documents of a contract on the device, and whether they are signed.
import { dateText } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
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
  const signatures = await checkFirme(names.map((name) => `${folder}/${name}`));
  return names.map((name) => ({ name, path: `${folder}/${name}`, ...signatures[`${folder}/${name}`]! }));
}

/** Moves the documents of all contracts aside, so that nobody who logs in later finds them among his own. The month stands where the minutes would be expected. */
export async function idContrHlv_BackupContr(): Promise<void> {
  if ((await documentsFolder.list(SIGNED)).length === 0) return;
  const now = new Date();
  const time = [now.getHours(), now.getMonth() + 1, now.getSeconds()].map((part) => String(part).padStart(2, '0')).join('');
  await documentsFolder.move(SIGNED, `${SIGNED}_BCK_${dateText(now.getTime(), '-')}_${time}`).catch(beginOwnDocuments);
}

/** Replaces a document by its signed copy, which the user chooses. The documents of all contracts have the same names, but that of another one is refused. */
export async function takeBack({ path }: SignedPaper): Promise<void> {
  const file = await pickFile('application/pdf');
  if (file && !await takeSigned(path, file, true)) throw new Failure(text('mob.Qst_noFileCorrispon'));
}
