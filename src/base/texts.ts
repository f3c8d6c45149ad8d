import type { Signal } from '@preact/signals-core';
import italian from '../../resources/json/glossarioIT.json';
import { shared } from './shared.ts';

export { italian };
export type TextKey = keyof typeof italian;

/** The texts of the user's language. */
export const allGlossario: Signal<Readonly<Record<TextKey, string>>> = shared(italian);

/** The text of a key: `text('mob.G_Yes')`. */
export const text = (key: TextKey): string => allGlossario.value[key];
