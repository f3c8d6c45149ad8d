import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { refusalOf } from '#core/server/refusal.ts';
import { within } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { act } from '#ui/act.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { screen } from '#ui/screen.ts';
import { back } from '#ui/stack.ts';
import type { WorkRow } from '../rules/work-row.ts';
import { idImp_verificaMatricole, serialsOf } from '../serials.ts';

declare global {
  interface Elements { idmPanelMatr: SerialNumbers }
}

/** So many milliseconds the user waits for the server. On a dead line it would be minutes. */
const PATIENCE = 10_000;

interface Wanted { readonly company: number; readonly row: WorkRow }

/** Asks for a serial number for each piece of a spare part, and answers with all of them. The server checks them if it can be reached. */
@screen('idmPanelMatr')
export class SerialNumbers extends FormScreen<Wanted, readonly string[]> {
  override readonly panel = true;
  override readonly low = true;
  override readonly firm = true;
  @state() private serials: readonly string[] = [];

  protected override entries(): unknown {
    return this.serials;
  }

  override async initialize(): Promise<void> {
    const { qta, id_pratica_art_app } = this.params.row;
    const stored = await serialsOf(db, id_pratica_art_app);
    this.serials = Array.from({ length: Math.floor(qta ?? 0) }, (_, i) => stored[i] ?? '');
  }

  protected override render(): TemplateResult {
    return html`
      <header class="panel-head"><h2>${text('mob.Pra_Matricole')}</h2><span>${this.params.row.article!.cod_art}</span></header>
      <div class="panel-body"><div class="fields">
        ${this.serials.map((serial, i) => html`
          <label class="field long">
            <span class="label">${text('mob.Pra_MatricolaSigla')} ${i + 1}</span>
            <input id="campoMatricole_${i}" maxlength="100" autocapitalize="off" autocorrect="off" spellcheck="false" .value=${serial}
              @input=${({ target }: Event) => this.type(i, (target as HTMLInputElement).value)} />
          </label>`)}
      </div></div>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${back}>${text('mob.G_Annulla')}</button>
        <button type="button" class="btn main" @click=${() => act(() => this.save())}>${text('mob.Doc_Salva')}</button>
      </footer>`;
  }

  private type(at: number, serial: string): void {
    this.serials = this.serials.with(at, serial);
  }

  private async save(): Promise<void> {
    const { company, row } = this.params;
    this.serials = this.serials.map((serial) => serial.trim());
    const checked = (): Promise<readonly string[]> => within(PATIENCE, idImp_verificaMatricole(db, company, row.article!.id_articolo, this.serials)).catch((error) => {
      if (refusalOf(error) !== undefined) throw error;
      return []; // there can be a network, but no way to the server
    });
    const wrong = idDev_checkNetwork() ? await checked() : [];
    if (wrong.length > 0) {
      const named = this.serials.filter((serial) => wrong.includes(serial));
      this.serials = this.serials.map((serial) => (wrong.includes(serial) ? '' : serial));
      throw new Failure([`${text('mob.Imp_MatrNonValide')} :`, ...named.map((serial) => `- ${serial}`)].join('<br>'));
    }
    this.close(this.serials);
  }
}
