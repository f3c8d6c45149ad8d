// Plugins that hand something to another app of the phone: the browser, a viewer, the mail program.
import { join } from 'node:path';
import { pathOf, typeOf } from './files.ts';
import { Rejection, type Handset, type Options, type Plugin } from './plugin.ts';

export function otherApps(phone: Handset): Readonly<Record<string, Plugin>> {
  const isAndroid = phone.system === 'android';

  /** Makes sure that the other app can read a file. Android hands out only the cache and what is outside the app's own folder. */
  async function lend(file: string): Promise<void> {
    const path = pathOf(file);
    if (!await typeOf(path)) throw new Rejection('File not found');
    if (isAndroid && !['cache', 'sdcard'].some((place) => path.startsWith(join(phone.folder, place)))) throw new Rejection(`Failed to find configured root that contains ${path}`);
  }
  return {
    Browser: { open: ({ url }) => phone.hand({ by: 'Browser', url }) },
    FileOpener: {
      async open({ filePath, contentType }) {
        if (!await typeOf(pathOf(filePath))) throw new Rejection('File not found', '9');
        phone.hand({ by: 'FileOpener', filePath, contentType });
      },
    },
    Share: {
      async share({ title, text, url, files = [] }) {
        if (!text && !url && files.length === 0) throw new Rejection('Must provide a URL or Message or files');
        for (const file of files) {
          if (!file.startsWith('file:')) throw new Rejection('only file urls are supported');
          await lend(file);
        }
        if (phone.cancels) throw new Rejection('Share canceled');
        phone.hand({ by: 'Share', title, text, url, files });
        return { activityType: '' };
      },
    },
    EmailComposer: {
      hasAccount: () => ({ hasAccount: true }),
      async open({ subject, body, attachments = [] }) {
        for (const { path } of attachments as Options[]) await lend(path);
        phone.hand({ by: 'EmailComposer', subject, body, attachments });
      },
    },
    NativeSettings: {
      open({ optionAndroid, optionIOS }) {
        phone.hand({ by: 'NativeSettings', option: isAndroid ? optionAndroid : optionIOS });
        return { status: true };
      },
    },
  };
}
