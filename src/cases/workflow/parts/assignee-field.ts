/*
 * Shows who is to get a case and lets the user change it. Picking a kind and finding somebody by
 * search both end in the same method, which replaces `value` and then reports it, so a parent
 * reads the new choice from the event's target. The search runs in a screen of its own, which is
 * told the company, the case and the target step.
 */
import { searchOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { icon, type Changed } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import { View } from '#ui/view.ts';
import type { Chosen } from '../rules/assignee.ts';

/** The fields for who gets a case. A change is reported with `ionChange`. */
@customElement('assignee-field')
export class AssigneeField extends View {
  @property({ attribute: false }) value: Chosen = { kind: 'U' };
  @property({ attribute: false }) company!: number;
  /** The server id of the case, unless it is new. */
  @property({ attribute: false }) case?: number | undefined;
  /** The step that the case goes to. Then only a user can be chosen. */
  @property({ attribute: false }) target?: number | undefined;
  /** Whether the workflow has decided. */
  @property({ type: Boolean }) fixed = false;

  protected override render(): TemplateResult {
    const { value: { kind, name }, target, fixed } = this;
    const label = target ? text('mob.Pra_AssegnaA') : `${text(kind === 'G' ? 'mob.Pra_selezionaGruppo' : 'mob.Pra_selezionaUtente')}*`;
    return html`
      ${target ? nothing : html`
        <select-field id="inoltraAMeUteGrpSelect" label=${text('mob.Pra_InoltraA')} .value=${kind}
          .options=${[['M', text('mob.Pra_Me')], ['G', text('mob.Pra_Gruppo')], ['U', text('mob.Pra_Utente')]]}
          @ionChange=${({ target }: Changed<SelectField>) => this.choose({ kind: target.value as Chosen['kind'] })}></select-field>`}
      ${kind === 'M' ? nothing : html`
        <button type="button" class="field ${target ? 'long' : ''}" id="cercaUteGrpBtn" data-field="in_carico" ?disabled=${fixed} @click=${this.search}>
          <span class="label">${label}</span><span class="chosen">${name}${icon(searchOutline)}</span>
        </button>`}`;
  }

  /**
   * The value is set before the event goes out, because a listener reads it from the element. It
   * is replaced as a whole: changing from U with id 7 to G leaves `{ kind: 'G' }`, without an id.
   */
  private choose(value: Chosen): void {
    this.value = value;
    this.dispatchEvent(new Event('ionChange'));
  }

  /**
   * If the search screen closes without an answer, the earlier choice stays as it was.
   */
  private async search(): Promise<void> {
    const { value: { kind }, company, case: id, target } = this;
    const found = await open('ricercaUteGrpAvanzaInoltraPra', { company, kind: kind === 'G' ? 'G' : 'U', ...(id && { id }), ...(target && { target }) });
    if (found) this.choose({ kind, id: found.id_ute_grp, name: found.descrizione });
  }
}
