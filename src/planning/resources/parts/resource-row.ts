import { html, type TemplateResult } from 'lit';
import { dateText } from '#base/dates.ts';
import { listRow } from '#ui/pieces.ts';
import '../../planning.css';
import type { ResourceConfig, ResourceRow } from '../records.ts';
import { descriptionOf } from '../rules/resource.ts';

const more = ['tag', 'ubicazione', 'ute_inc', 'dt_ini_val', 'dt_fi_val', 'attr1', 'attr2', 'attr3', 'attr4', 'attr5', 'attr6'] as const;

/** A resource in a list. The company decides which of its fields are shown. */
export function resourceRow({ colonne }: ResourceConfig, resource: ResourceRow, open: () => void): TemplateResult {
  const columns = colonne?.[resource.tipo] ?? {};
  const shown = (field: keyof ResourceRow): string => {
    const value = columns[field] && resource[field];
    if (!value) return '';
    return field === 'dt_ini_val' || field === 'dt_fi_val' ? dateText(Number(value)) : String(value);
  };
  const [code, description] = [shown('nome_breve'), columns.descrizione ? descriptionOf(resource) : ''];
  const values = more.filter((field) => shown(field)).map((field) => html`<span>${columns[field]} : ${shown(field)}</span> `);
  return listRow({
    ...(description && { code }), title: description || code, name: [code, description].filter(Boolean).join(', '), open,
    lines: values.length > 0 ? [html`<span class="labelled">${values}</span>`] : [], end: shown('raggr'),
  });
}
