import { callOutline, mailOutline, peopleOutline, phonePortraitOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { callNumber, textNumber, writeMail } from '#device/links.ts';
import { choose } from '#ui/dialogs.ts';
import { panelHead } from '#ui/page-head.ts';
import { empty, icon, listRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { isTablet } from '#ui/stack.ts';
import { kindIcon } from '../../parts/person-icons.ts';
import type { Kind } from '../../person.ts';
import { noName } from '../../rules/person-text.ts';
import type { Way } from '../rules/ways.ts';

declare global {
  interface Elements { FastContactPanel: FastContacts }
}

interface Reachable {
  readonly ways: readonly Way[];
  /** The ways to reach the customer or prospect that a contact person works for. */
  readonly owner?: readonly Way[];
  /** The heading of the people that were chosen for a case or an event. They come first. */
  readonly titoloContattiSel?: string;
}

/** Lists phone numbers and mail addresses. A tap calls or writes. */
@screen('FastContactPanel')
export class FastContacts extends Screen<Reachable> {
  override readonly panel = true;
  override readonly low = !isTablet();
  @state() private ownerShown = false;

  protected override render(): TemplateResult {
    const { ways, owner = [] } = this.params;
    const shown = this.ownerShown ? owner : ways;
    return html`
      ${panelHead(text('mob.G_Contatti'), { end: owner[0] ? this.ownerButton(owner[0]) : nothing })}
      <div class="options read" style="overflow-wrap: break-word" id=${this.ownerShown ? 'id_Fast_Manager_List' : 'FastContactList'}>
        ${shown.length === 0 ? empty(peopleOutline, text('mob.G_NoData')) : shown.map((way, i) => html`
          ${way.sn_contatto_sel === shown[i - 1]?.sn_contatto_sel ? nothing : this.group(way)}
          ${way.tipo_dato === '0nome' ? this.name(way) : this.way(way)}`)}
      </div>`;
  }

  /** From the list of the company the way back leads to the contact person first. */
  override mayLeave(): boolean {
    const leaves = !this.ownerShown;
    this.ownerShown = false;
    return leaves;
  }

  private ownerButton({ tipo_s }: Way): TemplateResult {
    const [svg, label] = kindIcon(tipo_s as Kind);
    return html`
      <button type="button" class="btn" id="id_fast_contact_manager" aria-pressed=${this.ownerShown} aria-label=${label} @click=${this.switch}>${icon(svg)}</button>`;
  }

  private readonly switch = (): void => {
    this.ownerShown = !this.ownerShown;
  };

  private group({ sn_contatto_sel }: Way): TemplateResult {
    const chosen = this.params.titoloContattiSel ?? text('mob.G_ContattiSelezionati');
    return html`<h3 class="section">${sn_contatto_sel === 'S' ? chosen : text('mob.Pra_AltriContatti')}</h3>`;
  }

  /** The person whose numbers and addresses follow. The name of a contact person leads to the company. */
  private name({ tipo, tipo_s, dato, carica, manager_name }: Way): TemplateResult {
    const kind = kindIcon(Number(tipo) === 0 ? 'C' : tipo_s as Kind);
    const name = dato?.trim() || noName();
    if (this.params.owner?.length && !this.ownerShown) {
      const owner = html`${icon(...kindIcon(tipo_s as Kind))}${manager_name}`;
      return listRow({ kind, title: name, lines: [carica ?? '', owner], open: this.switch });
    }
    return html`<h3 class="section"><strong>${icon(...kind)} ${name}</strong>${carica}</h3>`;
  }

  private way({ tipo_dato, dato, des_tipo_indirizzo, nota }: Way): TemplateResult {
    const [svg, label, reach] = kinds[tipo_dato as keyof typeof kinds];
    return listRow({ kind: [svg, text(label)], title: dato!, lines: [[des_tipo_indirizzo, nota].filter(Boolean).join(' - ')], open: () => reach(dato!) });
  }
}

async function callOrText(number: string): Promise<void> {
  const wish = await choose(number, { call: text('mob.Rubr_Chiamata'), write: text('mob.Rubr_SMS') });
  if (wish) ({ call: callNumber, write: textNumber })[wish](number);
}

const kinds = {
  '1tel': [callOutline, 'mob.CD_Tel', callNumber],
  '2cell': [phonePortraitOutline, 'mob.CD_Cell', callOrText],
  '3email': [mailOutline, 'mob.CD_Email', writeMail],
} as const;
