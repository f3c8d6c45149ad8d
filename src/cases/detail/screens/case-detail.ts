import { signal } from '@preact/signals-core';
import { mailUnreadOutline, mapOutline, peopleOutline, readerOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { keyed } from 'lit/directives/keyed.js';
import { addAttachments } from '#attachments/change.ts';
import { attachmentsOfCase } from '#attachments/on-server.ts';
import type { AttachmentOwner } from '#attachments/owner.ts';
import '#attachments/parts/attachment-list.ts';
import { Failure } from '#base/failure.ts';
import { changesOf } from '#base/table-changes.ts';
import { text, type TextKey } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { getAttivaPresaOrdini } from '#core/company/modules.ts';
import { idP_isAPEPR } from '#core/company/rights.ts';
import { refusalOf } from '#core/server/refusal.ts';
import { db } from '#database/db.ts';
import type { PraticheNoteRow } from '#database/rows.ts';
import { idExt_localizza } from '#device/links.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import '#installations/parts/installation-tab.ts';
import { shownAtFirst } from '#installations/tree/rules/shown.ts';
import '#planning/resources/parts/resource-tab.ts';
import '#questionnaires/parts/questionnaire-list.ts';
import { act, attempt } from '#ui/act.ts';
import { tell } from '#ui/dialogs.ts';
import { drawn } from '#ui/drawn.ts';
import { leavable } from '#ui/mask.ts';
import { onlineBadge } from '#ui/online-badge.ts';
import { pageHead } from '#ui/page-head.ts';
import { busy, icon, newButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import '../../cases.css';
import { currentId } from '../../current-id.ts';
import { noFilter } from '../../filter/rules/filter.ts';
import type { StepHistoryEntry } from '../../history.ts';
import { showNotifications } from '../../list/query.ts';
import { casePlace } from '../../list/rules/row.ts';
import { idPra_cambiaStatoLettura } from '../../upload/read-marks.ts';
import { sendCase } from '../../upload/send.ts';
import type { Moved } from '../../workflow/advance.ts';
import '../../workflow/parts/case-ways.ts';
import { idPra_mostraContattiPra } from '../contacts.ts';
import { attributesOf, type Attributes } from '../online.ts';
import '../parts/case-documents.ts';
import '../parts/case-history.ts';
import '../parts/linked-cases.ts';
import { caseSummary } from '../parts/summary.ts';
import { noteTimeline } from '../parts/timeline.ts';
import { readCase, type CaseContent } from '../read.ts';
import { refreshCase, type Refreshed } from '../refresh.ts';
import { firstTab, tabsOf, type Tab } from '../rules/tabs.ts';
import { settle } from '../unsettled.ts';

declare global {
  interface Elements { AvanzaPratica: CaseDetail }
}

/** A case by its server id, which is negative for one that was made on this device. */
interface Wanted { readonly id: number; readonly company: number }

const tables = ['pratiche_t', 'pratiche_r', 'pratiche_note', 'pratiche_t_log'];

const titles = { head: 'mob.Pra_Pratica', installation: 'mob.Pra_Impianti', resource: 'mob.Pra_Risorsa', history: 'mob.Pra_Passi', next: 'mob.Pra_Avanza', notes: 'mob.Pra_Note', documents: 'mob.Pra_Documenti', attachments: 'mob.Pra_Allegati', questionnaires: 'mob.Pra_Questionari', linked: 'mob.Pra_Collegate' } as const satisfies Record<Tab, TextKey>;

/** A case. It shows at once what the device knows, and is then brought into line with the server. */
@screen('AvanzaPratica')
export class CaseDetail extends Screen<Wanted> {
  /** The id that the case has now. */
  private case = 0;
  @state() private content: CaseContent | undefined;
  /** Whether the case is as on the server. It is undefined while this is being found out. */
  @state() private online: boolean | undefined;
  @state() private tab: Tab = 'head';
  /** Grows with each tap on a tab, which loads anew what it shows. */
  @state() private turns = 0;
  @state() private extras: readonly Attributes[] = [];
  /** What was searched for last, to link a case. */
  private readonly search = signal(noFilter);
  private readonly shownParts = signal(shownAtFirst);
  private changes = 0;

  override async initialize(): Promise<void> {
    this.content = this.online = undefined; // another case may have been shown before
    this.extras = [];
    this.search.value = noFilter;
    this.shownParts.value = shownAtFirst;
    this.case = this.params.id;
    const isShown = this.whileShown();
    await this.read();
    await drawn();
    if (isShown()) await this.refresh();
  }

  /** Tells later whether this case is still shown: at any moment another one may take its place. */
  private whileShown(): () => boolean {
    const { params } = this;
    return () => this.isConnected && params === this.params;
  }

  /** Brings the case into line with the server. */
  private readonly refresh = async (): Promise<void> => {
    const isShown = this.whileShown();
    const refreshed = await refreshCase(db, this.params.company, this.case);
    if (!isShown()) return;
    const isHere = await this.read();
    if (!isShown()) return;
    if (!isHere) {
      this.close();
      throw new Failure(text('mob.Pra_PraNonVisibOEliminata'));
    }
    const { head, settings, step } = this.content!;
    if (refreshed.online && step && !step.id_pratiche_r) return this.refresh(); // the user has taken it to another step meanwhile
    this.online = refreshed.online;
    if (head.letta === 0 || head.notifica) {
      await idPra_cambiaStatoLettura(db, head, true);
      await showNotifications(db);
    }
    const extras = refreshed.online ? await attributesOf(db, head, settings) : [];
    if (!isShown()) return;
    this.extras = extras;
    await this.settle(refreshed);
  };

  /** Lets the user decide about a case that the server doesn't take as it is. */
  private async settle(refreshed: Refreshed): Promise<void> {
    const isShown = this.whileShown();
    const outcome = await settle(db, this.content!.head, refreshed);
    if (!outcome || !isShown()) return;
    if (outcome === 'gone') return this.close();
    this.online = undefined;
    await this.refresh();
  }

  /** Reads the case as it is now. The result is false if the device doesn't have it. What was shown before stays then, because the user may be working on it. */
  private async read(): Promise<boolean> {
    const isNew = !this.content;
    this.changes = changesOf(tables);
    this.case = currentId(this.case);
    const isShown = this.whileShown();
    const content = await readCase(db, this.case);
    if (!content || !isShown()) return false;
    this.content = content;
    const { head, settings } = content;
    if (isNew || !tabsOf(head, settings, content).includes(this.tab)) this.tab = firstTab(head, settings);
    return true;
  }

  protected override willUpdate(): void {
    if (this.content && changesOf(tables) !== this.changes) void attempt(() => this.read());
  }

  protected override render(): TemplateResult {
    const { content, online } = this;
    if (!content) return html`${pageHead(text('mob.Pra_Pratica'))}<div class="scroll"></div>`;
    const { head, settings, notes } = content;
    const tabs = tabsOf(head, settings, content);
    return html`
      ${pageHead([text('mob.Pra_Pratica'), head.id_pratica_t > 0 && head.numero].filter(Boolean).join(' '), {
        about: head.rag_soc || head.riferimento,
        ids: { title: 'idAvanzaPraTitle' },
        end: online === undefined ? nothing : onlineBadge(online),
      })}
      ${busy(online === undefined)}
      ${tabs.length > 1 ? html`
        <nav class="tabs many" id="idContTabPanelPra">
          ${tabs.map((tab) => html`
            <button type="button" class="tab" aria-pressed=${tab === this.tab} @click=${() => this.turnTo(tab)}>
              ${text(titles[tab])}${tab === 'notes' && notes.length > 0 ? ` (${notes.length})` : nothing}
            </button>`)}
        </nav>` : nothing}
      ${keyed(this.turns, this.page(content))}
      ${this.foot(content)}`;
  }

  private page({ head, settings, notes, step }: CaseContent): TemplateResult {
    const { tab, online } = this;
    const scrolled = (part: TemplateResult | typeof nothing): TemplateResult => html`<div class="scroll">${part}</div>`;
    switch (tab) {
      case 'head': return scrolled(caseSummary(head, { settings, attributes: this.extras, edit: idP_isAPEPR(settings) ? this.idPra_modificaPratica : undefined }));
      case 'installation': return html`<installation-tab .head=${head} .settings=${settings} .shown=${this.shownParts} @loaded=${() => this.requestUpdate()}></installation-tab>`;
      case 'notes': return scrolled(noteTimeline(notes, this.writeNote));
      case 'resource': return scrolled(html`<resource-tab .resource=${head.id_risorsa} .company=${head.id_ditta}></resource-tab>`);
      case 'documents': return html`<case-documents .head=${head} @selecting=${() => this.requestUpdate()}></case-documents>`;
      case 'attachments': return scrolled(html`<attachment-list id="allegatiPraticaList" .owner=${this.attachments(head)}></attachment-list>`);
      case 'questionnaires': {
        const ofCase = { id: head.id_pratica_t, subject: Number(head.id_soggetto), isOffline: online === false };
        return html`<questionnaire-list id="questionariPraticaPanel" .company=${head.id_ditta} .ofCase=${ofCase}></questionnaire-list>`;
      }
      case 'linked': return scrolled(html`<linked-cases id="praticheCollegatePanel" .head=${head} .filter=${this.search}></linked-cases>`);
      case 'history': {
        const own = { unsent: notes.filter(({ tp_mod }) => tp_mod), change: this.writeNote, changeSent: this.changeNoteOfHistory };
        return scrolled(html`<case-history .head=${head} .notes=${own}></case-history>`);
      }
      case 'next': return scrolled(html`
        <case-ways .head=${head} .active=${step} .online=${online} .settings=${settings} .moved=${this.moved} .refresh=${this.refresh}></case-ways>`);
    }
  }

  /** Changes the head of the case, and sends the change if possible, also when there was no connection before. */
  private readonly idPra_modificaPratica = (): Promise<void> => attempt(async () => {
    if (!await open('praticheCrea', { row: this.content!.head })) return;
    this.online = undefined;
    await this.refresh();
  });

  /** Sends what was done to the case. Without an answer the case goes on without the server. The user is told what it has refused. */
  private async send(): Promise<void> {
    if (!this.online) return;
    const isShown = this.whileShown();
    try {
      this.online = idDev_checkNetwork() !== false;
      if (this.online) await sendCase(db, this.case);
    } catch (error) {
      if (!isShown()) return;
      const refusal = refusalOf(error);
      this.online = refusal !== undefined; // what was refused can be corrected, and is then sent at once
      if (refusal) void tell(refusal);
    }
  }

  private readonly moved = ({ where, refusal }: Moved, forwarded: boolean): void => {
    if (where === 'closed' || forwarded) this.close();
    else this.online = where === 'server';
    if (refusal) void attempt(() => this.settle({ online: false, refusal }));
  };

  private turnTo(tab: Tab): void {
    this.tab = tab;
    this.turns++;
  }

  /** Writes a note on the active step, or changes one of the user's own, and sends it if possible. */
  private readonly writeNote = (note?: PraticheNoteRow): Promise<void> => attempt(async () => {
    const isShown = this.whileShown();
    const { step, settings } = this.content!;
    const inHistory = settings.VSPIA?.includes('P');
    if (inHistory && !idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
    if (note && note.id_utente !== Number(setting('id_utente'))) throw new Failure(text('mob.Pra_impModNotaAltroUte'));
    if (!await open('praticheNotePanel', { step: step!, mayBePublic: settings.MODAS === 'S', ...(note && { note }) })) return;
    await act(() => leavable(() => this.send(), text('mob.Load_TrasfNotaPra'))); // the note is stored already
    if (!isShown()) return;
    this.turnTo(inHistory && this.case > 0 ? 'history' : 'notes');
    await this.read(); // a new case has this tab only as long as it has notes
  });

  private readonly changeNoteOfHistory = ({ id_pas, id_ute_ato }: StepHistoryEntry): Promise<void> => attempt(async () => {
    if (id_ute_ato !== Number(setting('id_utente'))) throw new Failure(text('mob.Pra_impModNotaAltroUte'));
    const note = this.content!.notes.find(({ id_pratica_note }) => id_pratica_note === id_pas);
    if (!note) throw new Failure(text('mob.Pra_NotaNonModificabile'));
    await this.writeNote(note);
  });

  private attachments({ id_ditta, id_pratica_t }: CaseContent['head']): AttachmentOwner {
    return attachmentsOfCase(db, { company: id_ditta!, id: id_pratica_t });
  }

  /** Attaches files to the case that have the types of its steps. */
  private readonly nuovoAllegatoRiga = (): Promise<void> => act(async () => {
    if (await addAttachments(db, { ...this.attachments(this.content!.head), area: 'PRA_R' })) this.turnTo('history');
  });

  private foot({ head, step, hasContacts, offersQuestionnaires }: CaseContent): TemplateResult {
    const sending = this.tab === 'documents' && this.querySelector('case-documents')?.foot();
    if (sending) return sending;
    const action = (id: string, svg: string, label: TextKey, tap: () => Promise<unknown>, pressed?: boolean): TemplateResult => html`
      <button type="button" class="btn upright" id=${id} aria-pressed=${pressed ?? nothing} @click=${() => attempt(tap)}>${icon(svg)}${text(label)}</button>`;
    const addOnline = (id: string, label: TextKey, tap: () => Promise<unknown>): TemplateResult => newButton(text(label), () => attempt(async () => {
      if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
      await tap();
    }), { id });
    const place = casePlace(head);
    return html`
      <footer class="foot"><div class="actions">
        ${action('idPraSetDaLeggere', mailUnreadOutline, 'mob.Pra_DaLeggere', () => idPra_cambiaStatoLettura(db, head, head.letta === 0), head.letta === 0)}
        ${step ? action('idNuovaNotaPra', readerOutline, 'mob.Pra_NuovaNotaPra', () => this.writeNote()) : nothing}
        ${place ? action('idGoogleMapsAP', mapOutline, 'mob.Plan_Localizza', () => idExt_localizza(place)) : nothing}
        ${hasContacts ? action('idContattiPra', peopleOutline, 'mob.Pra_Contatti', () => idPra_mostraContattiPra(db, head)) : nothing}
        ${this.tab === 'linked' ? addOnline('idAggiungiPraCollegata', 'mob.Pra_CorrelazionePratiche', () => this.querySelector('linked-cases')!.collegaPratica()) : nothing}
        ${this.tab === 'documents' && getAttivaPresaOrdini() && (head.id_soggetto || head.id_prospect) ? newButton(text('mob.Doc_NuovoDoc'), () => this.querySelector('case-documents')!.add()) : nothing}
        ${this.tab === 'attachments' ? addOnline('idAggiungiAllegatiPra', 'mob.Pra_NuovoAllegato', () => this.querySelector('attachment-list')!.nuovoAllegato()) : nothing}
        ${this.tab === 'history' ? addOnline('idAggiungiAllegatiPraRiga', 'mob.Pra_NuovoAllegato', this.nuovoAllegatoRiga) : nothing}
        ${this.tab === 'questionnaires' && offersQuestionnaires
          ? newButton(text('mob.Qst_Questionario'), () => this.querySelector('questionnaire-list')!.nuovoQuestionario())
          : nothing}
        ${this.tab === 'installation' ? this.querySelector('installation-tab')?.documentButton() : nothing}
      </div></footer>`;
  }
}
