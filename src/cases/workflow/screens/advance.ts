/*
 * Collects the assignee and a note for a case and hands both to the `move` function that the
 * opener passed in. The choice starts from the user whom the way names, if there is one, and is
 * changed afterwards by the assignee field or the toggle for taking the case oneself, which both
 * write `chosen`. Confirming checks the entries, waits for the move and closes the panel with its
 * result.
 */
import { arrowForwardOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { act } from '#ui/act.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { icon, type Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { back } from '#ui/stack.ts';
import type { CaseListRow } from '../../case.ts';
import type { Assignee, Moved } from '../advance.ts';
import type { StepLink } from '../next-steps.ts';
import '../parts/assignee-field.ts';
import type { AssigneeField } from '../parts/assignee-field.ts';
import type { Chosen } from '../rules/assignee.ts';

declare global {
  interface Elements { praticaAvanzaInoltra: AdvancePanel }
}

interface Wanted {
  readonly head: CaseListRow;
  /** The way that the case takes. Without one it is forwarded. */
  readonly link: StepLink | undefined;
  /**
   * A result of undefined also closes the panel: the case is then no longer at the step where the
   * user decided. A rejection leaves it open.
   */
  move(assignee: Assignee): Promise<Moved | undefined>;
}

/** Asks who gets a case and what this person should know, and moves the case. If this fails, the entries stay. */
@screen('praticaAvanzaInoltra')
export class AdvancePanel extends FormScreen<Wanted, Moved> {
  override readonly panel = true;
  override readonly low = true;
  override readonly firm = true;
  @state() private chosen: Chosen = { kind: 'U' };
  @state() private note = '';
  /**
   * A number, because it is compared strictly with the id in `chosen`.
   */
  private readonly me = Number(setting('id_utente'));

  protected override entries(): unknown {
    return [this.chosen, this.note];
  }

  /**
   * A way without a predefined user leaves the choice at a user without an id.
   */
  override initialize(): void {
    const { id_ute_predef: id, cognome_nome_ute_predef: name = '' } = this.params.link ?? {};
    if (id) this.chosen = { kind: 'U', id, name };
  }

  /**
   * If the way doesn't let the user choose, the field is shown but fixed, and it is left out when
   * nobody is chosen either. The target falls back to `id_wf_r_to`, since ways of the stored
   * workflow have no `id_wf_r`.
   */
  protected override render(): TemplateResult {
    const { params: { head, link }, chosen } = this;
    const isFree = !link || link.can_sel_ute === 'S';
    return html`
      <header class="panel-head">
        <h2>${text(link ? 'mob.Pra_AvanzaPratica' : 'mob.Pra_InoltraPratica')}</h2>
        ${link ? html`<span>${head.titolo_wf_r} ${icon(arrowForwardOutline)} <b>${link.titolo_r}</b></span>` : html`<span>${head.numero}</span>`}
      </header>
      <div class="panel-body">
        ${link?.avanza_e_prendi === 'S' ? html`
          <ion-toggle id="checkAvaPrendiInCarico" justify="space-between" .checked=${chosen.id === this.me} @ionChange=${this.takeOver}>${text('mob.Pra_PrendiInCarico')}</ion-toggle>` : nothing}
        <div class="fields">
          ${isFree || chosen.id ? html`
            <assignee-field .value=${chosen} .company=${head.id_ditta!} .case=${head.id_pratica_t} .target=${link?.id_wf_r ?? link?.id_wf_r_to} ?fixed=${!isFree}
              @ionChange=${({ target }: Changed<AssigneeField>) => { this.chosen = target.value; }}></assignee-field>` : nothing}
          <label class="field long">
            <span class="label">${text('mob.Pra_Note')}</span>
            <textarea rows="4" maxlength="250" .value=${this.note} @input=${({ target }: Event) => { this.note = (target as HTMLTextAreaElement).value; }}></textarea>
          </label>
        </div>
      </div>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${back}>${text('mob.Pra_Annulla')}</button>
        <button type="button" class="btn main" @click=${() => act(() => this.confirm(), text('mob.Load_AvanzaPra'))}>${text('mob.Pra_Conferma')}</button>
      </footer>`;
  }

  private readonly takeOver = ({ target }: Changed<HTMLIonToggleElement>): void => {
    // Does nothing if the toggle merely follows the choice. When the user has switched it on and
    // then searches for user 7, it is rendered as off; without this check, a change event from
    // that would wipe out user 7.
    if (target.checked !== (this.chosen.id === this.me)) this.chosen = target.checked ? { kind: 'U', id: this.me, name: text('mob.Pra_Me') } : { kind: 'U' };
  };

  private async confirm(): Promise<void> {
    const { chosen: { kind, id, name }, note } = this;
    // Only forwarding to somebody else needs an id. M goes out without user and group, and so does
    // a way for which nobody is chosen; the server decides then.
    if (!this.params.link && kind !== 'M' && !id) throw new Failure(text('mob.Pra_CampiObbligatoriMancanti'));
    // The kind selects the property: G with id 12 becomes `group: 12`, and U with id 7 becomes
    // `user: 7`. The name goes along only with an id.
    this.close(await this.params.move({ note, ...(id && { [kind === 'G' ? 'group' : 'user']: id, ...(name && { name }) }) }));
  }
}
