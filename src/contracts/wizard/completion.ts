import { asNumber, asText, listOf, needed, recordOf } from '#base/reading.ts';
import { shared } from '#base/shared.ts';
import { getUTEFI } from '#core/company/modules.ts';
import { readSent } from '#core/server/unreadable.ts';
import { idExt_readFileJson } from '#device/json-files.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { emptyCompletion, type Completion } from '../rules/completion.ts';

/** What the last step asks for. */
export const completion = shared<Completion>(emptyCompletion);

/** The name of the agent who sells for the company. */
export const seller = (): string => (getUTEFI() ?? '').split('_')[2] ?? '';

const file = 'Conthv/campagne.json';
const campaigns = recordOf({ reobj: listOf(recordOf({ num: needed(asNumber), tit: asText }), 'num') });

/** The campaigns by number. Without their file there are none. */
export async function idContrHlv_getCampagne(): Promise<Options> {
  const { reobj = [] } = readSent(campaigns, await idExt_readFileJson(file).catch(() => undefined), file) ?? {};
  return reobj.toSorted((a, b) => a.num - b.num).map(({ num, tit = '' }) => [num, tit]);
}
