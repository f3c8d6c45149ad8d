import { exitOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { formatted } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act, attempt } from '#ui/act.ts';
import { ask, idOrd_openConfirm } from '#ui/dialogs.ts';
import { pageHead } from '#ui/page-head.ts';
import { amount, icon, steps } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { emptyCompletion } from '../../rules/completion.ts';
import { isMandate, type ContractData } from '../../rules/contract.ts';
import { checkNextAbilitato, DOCUMENTS, LAST, roadOf } from '../../rules/road.ts';
import { idContrHlv_inviaNumeratore, isContractUnanswered } from '../../sending/post.ts';
import { completion } from '../completion.ts';
import { draft, setup } from '../draft.ts';
import { idContrHlv_chiudiMandato, impostaSpedizioneContratto, mailDraft, verificaCateneAgenti } from '../finish.ts';
import { views } from '../parts/views.ts';
import { saveDraft } from '../save.ts';
import { goBack, goOn } from '../steps.ts';

declare global {
  interface Elements { idEditContrHlv: ContractWizard }
}

/** The wizard in which a contract or mandate is drawn up. The device's back button doesn't leave it. */
@screen('idEditContrHlv')
export class ContractWizard extends Screen<ContractData> {
  override initialize(): void {
    draft.value = this.params;
    completion.value = emptyCompletion;
  }

  override mayLeave(): boolean {
    return false;
  }

  /** Another contract can be opened over this one, from a notification. */
  override unsaved(): boolean {
    return draft.value !== this.params;
  }

  protected override render(): TemplateResult {
    const road = roadOf(draft.value, setup.value);
    const step = draft.value.step!;
    const isNew = !this.params.id_app;
    const title = isMandate(draft.value) ? (isNew ? 'mob.Cohv_NuovoMandato' : 'mob.Cohv_Mandato') : isNew ? 'mob.Cohv_NuovoContratto' : 'mob.Cohv_Contratto';
    const { heading, view } = views[step]!;
    return html`
      ${pageHead(text(title), {
        ids: { title: 'idEditContrHlvTitle' },
        start: html`<button type="button" class="btn" id="idEditContrHlvBackButton" aria-label=${text('mob.Doc_Esci')} @click=${this.leave}>${icon(exitOutline)}</button>`,
      })}
      ${steps(text(heading(isMandate(draft.value))), road.filter((each) => each <= step).length, road.length)}
      ${keyed(step, html`<div class="scroll">${view()}</div>`) /* each step begins at its top */}
      <footer class="foot">${this.foot(step, step === road[0])}</footer>`;
  }

  private foot(step: number, isFirst: boolean): TemplateResult {
    const total = views[step]!.total?.(isMandate(draft.value));
    const isComplete = checkNextAbilitato(draft.value, setup.value, completion.value);
    const next = step < LAST ? 'mob.Cohv_Avanti' : isMandate(draft.value) ? 'mob.Cohv_ChiudiContratto' : 'mob.Cohv_TrasferisciContratto';
    return html`
      <div class="panel-foot" id="idEditContrHlvButtonsContainer">
        ${total ? html`<div class="totals"><div><span>${text(total)}</span>${amount(formatted(draft.value.tot_imp!), '€', 'total')}</div></div>` : nothing}
        ${isFirst ? nothing : html`<button type="button" class="btn" id="idContrHlvPrevStepButton" @click=${this.back}>${text('mob.Cohv_Indietro')}</button>`}
        ${step < DOCUMENTS ? nothing : html`
          <button type="button" class="btn" id="idContrHlvInviaMailButton" ?disabled=${!isComplete} @click=${this.mail}>${text('mob.Cohv_InviaMail')}</button>`}
        <button type="button" class="btn main" id="idContrHlvNextStepButton" ?disabled=${!isComplete}
          @click=${step < LAST ? () => act(() => goOn(db)) : isMandate(draft.value) ? this.closeMandate : this.send}>${text(next)}</button>
      </div>`;
  }

  /** Goes back. From the documents this means that they must be made and signed again, so the user is asked. */
  private readonly back = async (): Promise<void> => {
    if (draft.value.step === DOCUMENTS && !await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Cohv_IPdfSarannoRigenerati'))) return;
    await act(() => goBack(db));
  };

  private readonly mail = (): Promise<void> => attempt(async () => {
    if (draft.value.step === LAST) verificaCateneAgenti();
    const withNotes = await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Cohv_AggiungereNoteAgenteInMail'));
    await act(() => mailDraft(db, withNotes));
  });

  private readonly closeMandate = async (): Promise<void> => {
    if (!await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Cohv_ChiudereContratto'))) return;
    await act(async () => {
      await idContrHlv_chiudiMandato(db);
      this.end(text('mob.Cohv_ContrattoChiuso'));
    });
  };

  /** Sends the contract. After a lost answer the user is told first that it may have arrived. */
  private readonly send = (): Promise<void> => act(async () => {
    verificaCateneAgenti();
    await idContrHlv_inviaNumeratore(db, draft.value);
    const question = await isContractUnanswered(db, draft.value.id_app!) ? 'mob.Cohv_MayHaveArrived' : 'mob.Cohv_SpedireContratto';
    if (!await idOrd_openConfirm(text('mob.G_Attenzione'), text(question))) return;
    this.end(await impostaSpedizioneContratto(db));
  }, text('mob.Cohv_SpedisciDocumento'));

  private end(message: string): void {
    this.close();
    void ask('', message);
  }

  /** Leaves the wizard. What can be saved is saved if the user wants it. */
  private readonly leave = async (): Promise<void> => {
    if (!await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Cohv_Leave'))) return;
    const { hotel, righeVen, operazione, step } = draft.value;
    const canBeSaved = (hotel || righeVen.length > 0 || isMandate(draft.value)) && operazione && step! < LAST;
    if (!canBeSaved || !await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Cohv_VuoiSalvareContr'))) return this.close();
    await act(async () => {
      await saveDraft(db);
      this.close();
    });
  };
}
