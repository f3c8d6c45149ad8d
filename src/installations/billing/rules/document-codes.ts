import type { SettingCode, Settings } from '#core/setting-codes.ts';

const codes = ['DRERP', 'DRER2', 'DRER3', 'DRER4', 'DRER5', 'DRER6', 'DRER7', 'DRER8'] as const satisfies readonly SettingCode[];

/** The types of documents that can be made from the work on cases. Some companies have none. */
export const documentCodes = (settings: Settings): string[] => codes.flatMap((code) => settings[code] || []);
