// The pictures of colours.
import type { ReadonlySignal } from '@preact/signals-core';
import { getIdDitta, setting } from '#core/company/company.ts';
import { isAttivoIMCOL } from '#core/company/modules.ts';
import { dataFolder } from '#device/files.ts';
import { addressOf } from '#ui/picture-address.ts';
import { pictureFolder, pictureName } from './files.ts';

interface Colour {
  readonly cod_art: string;
  readonly cod_colore: string;
  /** The variant of the article that has this colour. */
  readonly var_col?: string | null | undefined;
}

/** The pictures that a colour can have: one of the article in this colour (A), one of the variant (V) or one of the colour (C). */
const names = { A: ({ cod_art }: Colour) => `A_${cod_art.trim()}_`, V: ({ var_col }: Colour) => `V_${var_col?.trim()}_`, C: () => 'C_' };

/** The names under which the picture of a colour is searched, in the company's order. */
export const namesOf = (colour: Colour, order: string): string[] => Array.from(order)
  .filter((letter): letter is keyof typeof names => letter in names && (letter !== 'V' || Boolean(colour.var_col?.trim())))
  .map((letter) => pictureName(names[letter](colour) + colour.cod_colore.trim()));

/** Finds the pictures of colours, and returns their addresses in the same order. A colour without a picture has none. */
export async function idArt_cercaImgColori(colours: readonly Colour[]): Promise<(ReadonlySignal<string> | undefined)[]> {
  if (!isAttivoIMCOL()) return colours.map(() => undefined);
  const folder = pictureFolder('col', getIdDitta());
  const stored = new Set((await dataFolder.list(folder)).map(({ name }) => name));
  return colours.map((colour) => {
    const name = namesOf(colour, setting('MRICO') || 'C').find((name) => stored.has(name));
    return name === undefined ? undefined : addressOf(`${folder}/${name}`);
  });
}
