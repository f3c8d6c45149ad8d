import { all_apriAllegato } from '#attachments/open.ts';
import { address } from '#core/server/request.ts';
import type { InstallationFile } from './node.ts';

/** Downloads a file of an installation, and opens it in another app. */
export const openFile = ({ name, path, mime_type }: InstallationFile): Promise<void> => all_apriAllegato(address.value + path, name ?? '', mime_type ?? '');
