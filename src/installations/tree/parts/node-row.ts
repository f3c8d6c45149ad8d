import { alertCircleOutline, constructOutline, ellipsisVertical } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { icon, iconButton, treeRow, type Content } from '#ui/pieces.ts';
import { isTablet } from '#ui/stack.ts';
import type { InstallationNode } from '../node.ts';

interface NodeRow {
  /** Whether the parts below it are shown; undefined if there are none. */
  readonly unfolded: boolean | undefined;
  turn(): void;
  /** Opens the work on it. Without this it has none. */
  readonly work?: (() => void) | undefined;
  readonly menu?: ((event: Event) => void) | undefined;
}

/** A part of an installation. */
export function nodeRow(node: InstallationNode, { unfolded, turn, work, menu }: NodeRow): TemplateResult {
  const { livello, sel, cod_art, nr_pra_art } = node;
  const count = nr_pra_art > 0 && html`${nr_pra_art}`;
  return treeRow({
    level: livello, unfolded, turn, quiet: sel !== 'S', code: cod_art ?? '', title: nameOf(node),
    lines: [...factsOf(node), ...(!isTablet() && work && count ? [html`<span class="badge">${icon(constructOutline, text('mob.Pra_Ricambi'))}${count}</span>`] : [])],
    end: html`
      ${isTablet() && work ? html`<button type="button" class="btn" @click=${work}>
        ${icon(constructOutline, text('mob.Pra_Ricambi'))}${count ? html`<span class="count">${count}</span>` : nothing}</button>` : nothing}
      ${menu ? iconButton(ellipsisVertical, text('mob.G_Menu'), menu) : isTablet() ? html`<span class="btn bare"></span>` : nothing /* so that the buttons before it are aligned */}`,
  });
}

export const nameOf = ({ descr, titolo }: InstallationNode): string => [descr, titolo].filter(Boolean).join(' ');

/** What identifies a part: its maintenance plan, its contract and its serial number. */
export function factsOf({ eti_cod_pian, cod_pian, num_doc_erp, cod_doc_erp, dt_scad_con, matri }: InstallationNode): Content[] {
  const ends = dt_scad_con ? html` <span class="late">${icon(alertCircleOutline)}${dt_scad_con}</span>` : nothing;
  return [
    ...(cod_pian ? [html`${eti_cod_pian} <b>${cod_pian}</b>`] : []),
    ...(num_doc_erp ? [html`${text('mob.Pra_DocumentoSigla')} <b>${cod_doc_erp} ${num_doc_erp}</b>${ends}`] : []),
    ...(matri ? [html`${text('mob.Pra_MatricolaSigla')} <b>${matri}</b>`] : []),
  ];
}
