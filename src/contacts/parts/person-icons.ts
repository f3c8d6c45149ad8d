import { businessOutline, cartOutline, cloudUploadOutline, personCircleOutline, personOutline, storefrontOutline, timeOutline } from 'ionicons/icons';
import { nothing, type TemplateResult } from 'lit';
import { text, type TextKey } from '#base/texts.ts';
import { icon } from '#ui/pieces.ts';
import type { Person } from '../person.ts';
import { changeOf } from '../rules/person-text.ts';

const icons = {
  S: [storefrontOutline, 'mob.G_Customer'],
  F: [cartOutline, 'mob.G_Supplier'],
  P: [businessOutline, 'mob.CD_Prosp'],
  C: [personOutline, 'mob.G_ContactPerson'],
  U: [personCircleOutline, 'mob.Plan_Utente'],
} as const satisfies Record<string, readonly [svg: string, label: TextKey]>;

/** The icon of a kind of person, and its name. "F" stands for suppliers. */
export function kindIcon(kind: keyof typeof icons): readonly [svg: string, label: string] {
  const [svg, label] = icons[kind];
  return [svg, text(label)];
}

/** The icon that tells what kind of person it is, and its name. */
export const personIcon = ({ tipo, tp_sog }: Pick<Person, 'tipo' | 'tp_sog'>): readonly [svg: string, label: string] =>
  kindIcon(tipo === 'S' && tp_sog === 'F' ? 'F' : tipo);

/** The icon of the customer or prospect that a contact person works for. */
export const managerIcon = ({ manager_id_json }: Person): TemplateResult => icon(...kindIcon(manager_id_json ? 'P' : 'S'));

/** Follows the name of a person with changes that have not been sent yet. */
export function changeIcon(person: Person): TemplateResult | typeof nothing {
  const change = changeOf(person);
  if (!change) return nothing;
  return change === 'new' ? icon(timeOutline, text('mob.Doc_Da_Inviare')) : icon(cloudUploadOutline, text('mob.Doc_Modificato'));
}
