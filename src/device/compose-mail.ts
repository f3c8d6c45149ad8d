import { Capacitor } from '@capacitor/core';
import { EmailComposer } from 'capacitor-email-composer';
import { toBase64 } from '#base/base64.ts';
import { saveFile } from './browser.ts';
import { cacheFolder, type Folder } from './files.ts';
import { idExt_annullaWebviewFileSrc, share } from './open-file.ts';

export interface Mail {
  readonly subject: string;
  readonly body: string;
  readonly files: readonly { readonly folder: Folder; readonly path: string }[];
}

/**
 * Opens a new mail in the device's mail program. Without one, or without an account in it, the user chooses another app for the files. In a browser the mail is
 * downloaded as a file that such a program opens.
 */
export async function composeMail(mail: Mail): Promise<void> {
  if (!Capacitor.isNativePlatform()) return download(mail);
  const { subject, body } = mail;
  const copies = await copied(mail);
  const shared = (): Promise<void> => share(copies, subject, body);
  if (!(await EmailComposer.hasAccount()).hasAccount) return shared();
  const attachments = copies.map((address) => ({ type: 'absolute' as const, path: decodeURIComponent(address.replace('file://', '')) }));
  await EmailComposer.open({ subject, body, isHtml: false, attachments }).catch(shared); // Android always tells of an account
}

const nameOf = (path: string): string => path.split('/').at(-1)!;

/** Copies the files to where other apps may read them, and returns the addresses. With their content in the call Android would end the app behind the mail. */
async function copied({ files }: Mail): Promise<string[]> {
  const [place, addresses]: [string, string[]] = [`mail-${Date.now()}`, []];
  for (const { folder, path } of files) {
    const copy = `${place}/${nameOf(path)}`;
    await cacheFolder.write(copy, await folder.file(path));
    addresses.push(idExt_annullaWebviewFileSrc(await cacheFolder.url(copy)));
  }
  return addresses;
}

async function download(mail: Mail): Promise<void> {
  const address = URL.createObjectURL(new Blob([await asText(mail)], { type: 'message/rfc822' }));
  saveFile(address, 'mail.eml');
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
}

const encoded = (text: string): string => `=?utf-8?B?${toBase64(text)}?=`;
const folded = (base64: string): string => base64.replace(/.{76}/g, '$&\r\n');

/** A mail as text. "X-Unsent" makes the mail program open it for editing. */
async function asText({ subject, body, files }: Mail): Promise<string> {
  const limit = `part-${Date.now()}`;
  const part = (type: string, content: string, more = ''): string => `--${limit}\r\nContent-Type: ${type}\r\nContent-Transfer-Encoding: base64\r\n${more}\r\n${folded(content)}\r\n`;
  const attached = files.map(async ({ folder, path }) => part(path.endsWith('.pdf') ? 'application/pdf' : 'image/jpeg', toBase64(await folder.read(path)),
    `Content-Disposition: attachment; filename="${encoded(nameOf(path))}"\r\n`));
  return [
    `Subject: ${encoded(subject)}\r\nX-Unsent: 1\r\nMIME-Version: 1.0\r\nContent-Type: multipart/mixed; boundary="${limit}"\r\n\r\n`,
    part('text/plain; charset=utf-8', toBase64(body)), ...await Promise.all(attached), `--${limit}--\r\n`,
  ].join('');
}
