import { attachOutline, copyOutline, createOutline, peopleOutline, trashOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { act } from '#ui/act.ts';
import { ask, askText, askToDestroy, choose, idOrd_openConfirm_3_option, idS_mostraMessaggio, menu, tell } from '#ui/dialogs.ts';
import { typeNumber } from '#ui/fields/numpad-field.ts';
import { leavable } from '#ui/mask.ts';
import { empty } from '#ui/pieces.ts';
import { counted } from '#ui/progress-bars.ts';
import { open } from '#ui/stack.ts';

/** Buttons for everything that opens over a page. */
export function messages(): TemplateResult {
  const [title, question] = [text('mob.G_Attenzione'), text('mob.Rub_DeleteProspect')];
  const entries = {
    remove: { text: text('mob.CD_Cancella'), icon: trashOutline, danger: true }, edit: { text: text('mob.Doc_Modifica'), icon: createOutline },
    copy: { text: text('mob.Doc_Documento'), icon: copyOutline, disabled: true }, files: { text: text('mob.G_Allegati'), icon: attachOutline },
  };
  const wait = (done: () => void): Promise<void> => new Promise((resolve) => { setTimeout(() => { done(); resolve(); }, 700); });
  const ways: Record<string, (event: Event) => unknown> = {
    menu: (event) => menu(event, entries),
    choose: () => choose(title, entries, 'edit'),
    ask: () => ask(title, question, { no: text('mob.G_No'), yes: text('mob.G_Yes') }),
    ways: () => idOrd_openConfirm_3_option(title, question, [text('mob.Doc_Salva'), text('mob.Doc_Invia'), text('mob.Doc_Annulla')]),
    destroy: () => askToDestroy(title, question, text('mob.CD_Cancella')),
    text: () => askText(title, question, 'Ada', 'textarea'),
    number: (event) => typeNumber({ anchor: event.currentTarget as Element, label: text('mob.Doc_Quantita'), value: 3 }),
    failure: () => tell(text('mob.G_ImpossibileCaricareDati')),
    notice: () => idS_mostraMessaggio(text('mob.G_DatiAggiornati')),
    waiting: () => act(() => counted('mob.Load_ScaricoImg', 4, async (done) => { for (let i = 0; i < 4; i++) await wait(done); })),
    leavable: () => act(() => leavable(() => new Promise(() => {}))),
    lowPanel: () => open('toolkitLowPanel'),
    panel: () => open('toolkitPanel'),
  };
  return html`
    <div class="scroll">
      <div class="tools">${Object.entries(ways).map(([name, show]) => html`<button type="button" class="btn" id=${name} @click=${show}>${name}</button>`)}</div>
      ${empty(peopleOutline, text('mob.G_NoData'), text('mob.Rub_SearchHint'))}
    </div>`;
}
