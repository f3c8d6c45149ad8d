import { dataFolder } from '#device/files.ts';

/** The folder with the photos of the identity documents of a contract's parties. */
export const photoFolder = (contract: number): string => `Conthv/${contract}`;

export const photoNames = async (contract: number): Promise<readonly string[]> => (await dataFolder.list(photoFolder(contract))).map(({ name }) => name);
