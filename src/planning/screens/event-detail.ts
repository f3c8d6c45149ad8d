import { attachOutline, clipboardOutline, createOutline, documentTextOutline, ellipsisVertical, locationOutline, printOutline, timerOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { dateText } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { att_nuovaAttivita } from '#activities/activities.ts';
import { eventHeading, momentName } from '#activities/parts/event-heading.ts';
import { activitiesOnServer } from '#activities/server.ts';
import { attachmentsOfEvent } from '#attachments/on-server.ts';
import { openCase } from '#cases/open-case.ts';
import { kindIcon } from '#contacts/parts/person-icons.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import { isAttivoConsuntiv } from '#core/company/modules.ts';
import { idExt_OpenDocPlanning, idExt_OrdineServizio_Open } from '#core/server/pages.ts';
import { db } from '#database/db.ts';
import { resumed } from '#device/app.ts';
import { idExt_localizza } from '#device/links.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { openForms } from '#installations/forms/open.ts';
import { act, attempt } from '#ui/act.ts';
import { menu } from '#ui/dialogs.ts';
import { leavable } from '#ui/mask.ts';
import { pageHead } from '#ui/page-head.ts';
import { icon, iconButton, value, type Content } from '#ui/pieces.ts';
import { refresher } from '#ui/refresher.ts';
import { screen } from '#ui/screen.ts';
import { ServerScreen } from '#ui/server-screen.ts';
import { open } from '#ui/stack.ts';
import { idPla_editEvento, reloadEvent } from '../edit.ts';
import { idPla_mostraContattiEvento } from '../event-contacts.ts';
import { printEvent } from '../print.ts';
import type { PlanningEventDetail } from '../records.ts';
import { companyOf, eventsOnServer } from '../server.ts';

declare global {
  interface Elements { PlanningDetailPanel: EventDetail }
}

const listed = (names: readonly (string | undefined)[] = []): Content => names.filter(Boolean).join(', ');

/** A value for each kind, with its entries below each other. Entries of the same kind come one after another. */
const byKind = (entries: readonly (readonly [kind: string, name: string | undefined])[]): Content[] => [...new Set(entries.map(([kind]) => kind))].map((kind) =>
  value(kind, html`${entries.filter((entry) => entry[0] === kind).map(([, name]) => html`<div>${name}</div>`)}`));

/** An event with all its details. */
@screen('PlanningDetailPanel')
export class EventDetail extends ServerScreen<PlanningEventDetail> {
  protected override readonly tables = [...eventsOnServer, ...activitiesOnServer];
  protected override readonly load = (event: PlanningEventDetail): Promise<PlanningEventDetail | undefined> => reloadEvent(db, event);

  protected override render(): TemplateResult {
    const event = this.params;
    return html`
      ${pageHead(text('mob.Plan_Evento'), { end: this.button(event) })}
      <div class="scroll" @touchstart=${refresher(this.reload)}>
        ${eventHeading(event)}
        ${this.papers(event)}
        <div class="columns">${this.about(event)}${this.more(event)}</div>
      </div>
      ${this.canRecord(event) ? this.activities(event) : nothing}`;
  }

  /** Activities are recorded in the current company. An event of another one has customers that are unknown here. */
  private canRecord({ mostra_attivita, ditta }: PlanningEventDetail): boolean {
    return isAttivoConsuntiv() && mostra_attivita === 'S' && companyOf(ditta) === getIdDitta();
  }

  /** The print, the attachments, the documents and the forms of the event. All of them are on the server. */
  private papers(event: PlanningEventDetail): TemplateResult {
    const show = (papers: () => Promise<unknown>): Promise<void> => act(async () => {
      if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
      await papers();
    });
    const button = (svg: string, label: TextKey, papers: () => Promise<unknown>): TemplateResult =>
      html`<button type="button" class="btn upright" @click=${() => show(papers)}>${icon(svg)}${text(label)}</button>`;
    const company = companyOf(event.ditta);
    const owner = attachmentsOfEvent(db, { company, id: event.id_eve! });
    return html`
      <div class="tools"><span class="choices">
        ${button(printOutline, 'mob.Plan_StampaEvento', () => printEvent(db, event))}
        ${event.aree_all?.length ? button(attachOutline, 'mob.Plan_Allegati', () => open('allegatiPanel', { owner, adds: true })) : nothing}
        ${event.mostra_doc === 'S' && setting('SNDOC') === 'S' ? button(documentTextOutline, 'mob.Plan_Documenti', () => idExt_OpenDocPlanning(db, event.id_eve!)) : nothing}
        ${event.mostra_moduli === 'S' && setting('SNORD') === 'S'
          ? button(clipboardOutline, 'mob.Plan_Moduli', () => this.asItIsNow(({ id_eve, idpra }) => openForms(db, { company, id_eve: id_eve!, id_pratica_t: idpra })))
          : nothing}
      </span></div>`;
  }

  /** The buttons that record activities for the event, or list those that were recorded. */
  private activities({ cons_comm }: PlanningEventDetail): TemplateResult {
    return html`
      <footer class="foot"><div class="panel-foot end">
        ${cons_comm === 'S'
          ? html`<button type="button" class="btn" @click=${() => this.change(() => this.asItIsNow((event) => open('attivitaCommesseTree', { event })))}>${text('mob.Plan_Commesse')}</button>`
          : nothing}
        <button type="button" class="btn main" @click=${() => this.change((event) => (event.nr_att ? open('attivitaList', { event }) : att_nuovaAttivita(db, event)))}>
          ${icon(timerOutline)}${text('mob.Plan_Attivita')}
        </button>
      </div></footer>`;
  }

  /** Does something for the case of the event. Others may have changed it since the event was shown. */
  private async asItIsNow(work: (event: PlanningEventDetail) => Promise<unknown>): Promise<void> {
    const event = await leavable(() => this.reload());
    if (event) await work(event);
  }

  /** What can be done to the event. If it is more than one thing, the button opens a menu. */
  private button(event: PlanningEventDetail): Content {
    const { luogo, visual } = event;
    const actions = {
      edit: { icon: createOutline, text: text('mob.Plan_modificaEvento'), run: () => this.change((event) => idPla_editEvento(db, event), event) },
      map: { icon: locationOutline, text: text('mob.Plan_Localizza'), run: () => act(() => idExt_localizza(luogo!)) },
    };
    const canEdit = (visual ?? 0) > 1;
    if (canEdit && luogo) {
      return iconButton(ellipsisVertical, text('mob.G_Menu'), async (click) => {
        const wish = await menu(click, actions);
        if (wish) await actions[wish].run();
      });
    }
    const only = canEdit ? actions.edit : luogo ? actions.map : undefined;
    return only ? iconButton(only.icon, only.text, only.run) : nothing;
  }

  private about(event: PlanningEventDetail): TemplateResult {
    const { anag, tp_anag, luogo, pra, obj_o_s, tipo, caus, scaus, descr, contatti } = event;
    const names = contatti?.map(({ nom_con_cont }) => nom_con_cont) ?? [];
    const kind = tp_anag === 'P' || tp_anag === 'F' ? tp_anag : 'S';
    return html`
      <dl class="values card">
        ${value(text(kind === 'P' ? 'mob.Plan_Prospect' : 'mob.Plan_Soggetto'), anag && html`${icon(...kindIcon(kind))} ${anag}`)}
        ${value(text('mob.Plan_Luogo'), luogo)}
        ${value(text('mob.Plan_Pra'), pra && (event.apri_pra === 'S' && event.idpra ? html`<a href="#" @click=${this.openCase}>${pra}</a>` : pra))}
        ${setting('SNORD') === 'S' && obj_o_s?.length ? value(text('mob.Plan_OrdineDiServizio'), html`${obj_o_s.map(this.serviceOrder)}`) : nothing}
        ${value(text('mob.Plan_Tipo'), tipo)}
        ${value(text('mob.Plan_Causale'), [caus, scaus].filter(Boolean).join(' / '))}
        ${value(text('mob.Plan_Descr'), descr)}
        ${event.id_anag
          ? value(text('mob.Plan_Contatti'), html`
            ${listed(names)}<div><button type="button" class="btn" @click=${() => act(() => idPla_mostraContattiEvento(db, event))}>
              ${text(names.length > 0 ? 'mob.Pra_mostraContatti' : 'mob.Pra_mostraTuttiContatti')}
            </button></div>`)
          : value(text('mob.Plan_Contatti'), listed(names))}
      </dl>`;
  }

  private more({ doc, gruppi, utenti, des_esito, dt_rema, risorse, arr_pra_attr }: PlanningEventDetail): TemplateResult {
    const documents = doc?.map(({ cod, nr, data, sog, tot }) => html`<div>${[cod, nr, data && dateText(data), sog, tot].filter(Boolean).join(' ')}</div>`);
    return html`
      <dl class="values card">
        ${value(text('mob.Plan_Utenti'), listed(utenti?.map(({ des }) => des)))}
        ${value(text('mob.Plan_Gruppi'), listed(gruppi?.map(({ des }) => des)))}
        ${byKind((risorse ?? []).map(({ tp, des }) => [tp ?? '', des]))}
        ${byKind((arr_pra_attr ?? []).map(({ titolo, descrizione }) => [titolo ?? '', descrizione]))}
        ${documents?.length ? value(text('mob.Plan_Doc'), html`${documents}`) : nothing}
        ${value(text('mob.Plan_Esito'), des_esito)}
        ${value(text('mob.Plan_Promemoria'), dt_rema ? momentName(dt_rema) : '')}
      </dl>`;
  }

  private readonly openCase = (event: Event): Promise<void> => {
    event.preventDefault();
    return attempt(() => openCase(db, this.params.idpra!, companyOf(this.params.ditta)));
  };

  /** A link to the server's page of a service order. When the user comes back from there, the event may have changed. */
  private readonly serviceOrder = ({ id_ord_serv, nr_ord_serv, des_st_ord_serv }: NonNullable<PlanningEventDetail['obj_o_s']>[number]): TemplateResult => {
    const show = (event: Event): Promise<void> => {
      event.preventDefault();
      return act(async () => {
        void resumed().then(() => { if (this.isConnected) void act(() => this.reload()); });
        await idExt_OrdineServizio_Open(db, this.params.id_eve!, id_ord_serv);
      });
    };
    return html`<div><a href="#" @click=${show}>${[nr_ord_serv, des_st_ord_serv].filter(Boolean).join(' - ')}</a></div>`;
  };
}
