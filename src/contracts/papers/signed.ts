// The documents of a contract on the device, and whether they are signed.
import { dateText } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { resumed } from '#device/app.ts';
import { documentsFolder } from '#device/files.ts';
import { getOsType } from '#device/identity.ts';
import { all_apriFile } from '#device/open-file.ts';
import { checkFirme } from '#device/pdf.ts';
import { pickFile } from '#device/pick-file.ts';
import type { ContractData } from '../rules/contract.ts';
import { SIGNED, signedFolder } from '../saved/files.ts';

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
  await documentsFolder.move(SIGNED, `${SIGNED}_BCK_${dateText(now.getTime(), '-')}_${time}`);
}

/** Hands a document to the program that signs it. On Android this program writes into the same file, and the user comes back from it. */
export async function openPaper({ path, name }: SignedPaper): Promise<void> {
  await all_apriFile(await documentsFolder.url(path), 'application/pdf', name);
  if (getOsType() === 'Android') await resumed();
}

/** Replaces a document by its signed copy, which the user chooses. Another PDF, with fewer fields for signatures, is refused. */
export async function takeBack({ path, firmati, non_firmati }: SignedPaper): Promise<void> {
  const file = await pickFile('application/pdf');
  if (!file) return;
  const before = await documentsFolder.read(path);
  await documentsFolder.write(path, file);
  const { [path]: now } = await checkFirme([path]).catch(() => ({ [path]: undefined }));
  if (now && now.firmati + now.non_firmati >= firmati + non_firmati) return;
  await documentsFolder.write(path, before);
  throw new Failure(text('mob.Cohv_ErroreControlloDocumenti'));
}
