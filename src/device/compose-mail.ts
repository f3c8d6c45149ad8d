import { Capacitor } from '@capacitor/core';
import { EmailComposer } from 'capacitor-email-composer';
import { toBase64 } from '#base/base64.ts';
import { saveFile } from './browser.ts';

export interface Mail {
  readonly subject: string;
  readonly body: string;
  /** The files, with their content in Base64. */
  readonly files: readonly { readonly name: string; readonly content: string }[];
}

/** Opens a new mail in the device's mail program. In a browser it is downloaded as a file that such a program opens. */
export async function composeMail({ subject, body, files }: Mail): Promise<void> {
  if (Capacitor.isNativePlatform()) {
    await EmailComposer.open({ subject, body, isHtml: false, attachments: files.map(({ name, content }) => ({ type: 'base64', path: content, name })) });
    return;
  }
  const address = URL.createObjectURL(new Blob([asText({ subject, body, files })], { type: 'message/rfc822' }));
  saveFile(address, 'mail.eml');
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
}

const encoded = (text: string): string => `=?utf-8?B?${toBase64(text)}?=`;
const folded = (base64: string): string => base64.replace(/.{76}/g, '$&\r\n');

/** A mail as text. "X-Unsent" makes the mail program open it for editing. */
function asText({ subject, body, files }: Mail): string {
  const limit = `part-${Date.now()}`;
  const part = (type: string, content: string, more = ''): string => `--${limit}\r\nContent-Type: ${type}\r\nContent-Transfer-Encoding: base64\r\n${more}\r\n${folded(content)}\r\n`;
  return [
    `Subject: ${encoded(subject)}\r\nX-Unsent: 1\r\nMIME-Version: 1.0\r\nContent-Type: multipart/mixed; boundary="${limit}"\r\n\r\n`,
    part('text/plain; charset=utf-8', toBase64(body)),
    ...files.map(({ name, content }) => part(name.endsWith('.pdf') ? 'application/pdf' : 'image/jpeg', content, `Content-Disposition: attachment; filename="${encoded(name)}"\r\n`)),
    `--${limit}--\r\n`,
  ].join('');
}
