import { createOutline, ellipsisVertical, homeOutline, locationOutline, peopleOutline, sendOutline, syncOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text, type TextKey } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { showsTerms } from '#core/company/modules.ts';
import { idExt_Attributi_Open } from '#core/server/pages.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { menu } from '#ui/dialogs.ts';
import { pageHead } from '#ui/page-head.ts';
import { icon, iconButton, value } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import { datiSog, infoComm } from '../../opened.ts';
import { subjectHeading } from '../../parts/subject-heading.ts';
import '../../parts/subject-pages.ts';
import { idP_spedisciProspectToMrv } from '../../prospects/send.ts';
import { idExt_FastContactOpenPopup } from '../../reach/fast-contacts.ts';
import { isHuman } from '../../rules/person-text.ts';
import { idRubr_localizzaAnagrafica, type SubjectData } from '../../subject.ts';
import { idSO_lanciaSyncPunt } from '../../subject-sync/areas.ts';
import { identity } from '../parts/identity.ts';
import { terms } from '../parts/terms.ts';
import { entriesFor, type CardEntry } from '../rules/menu.ts';

declare global {
  interface Elements { idCardDetail: CardDetail }
}

const entries = {
  sync: [syncOutline, 'mob.G_Syncro'], contacts: [peopleOutline, 'mob.G_Contatti'], consignees: [homeOutline, 'mob.CD_Destinatari'],
  edit: [createOutline, 'mob.Doc_Modifica'], send: [sendOutline, 'mob.Doc_Invia'],
} as const satisfies Record<CardEntry, readonly [svg: string, label: TextKey]>;

/** All that is known about the person that is open in the address book. */
@screen('idCardDetail')
export class CardDetail extends Screen {
  protected override updated(): void {
    super.updated();
    if (!datiSog.value) this.close(); // it was deleted
  }

  protected override render(): TemplateResult | typeof nothing {
    const subject = datiSog.value;
    if (!subject) return nothing;
    const hasPlace = subject.tipo !== 'C' && Boolean(subject.indirizzo || subject.localita);
    const map = (): void => void act(() => idRubr_localizzaAnagrafica(subject));
    return html`
      ${pageHead(text('mob.CD_Title'), {
        ids: { back: 'idBackCardDetail', title: 'idCardTitle' },
        end: html`<button type="button" class="btn" id="id_Contacts_Menu_Button2" aria-label=${text('mob.G_Menu')} @click=${this.openMenu}>${icon(ellipsisVertical)}</button>`,
      })}
      <div class="scroll">
        ${subjectHeading(subject, hasPlace ? html`<span id="idCardMapButton">${iconButton(locationOutline, text('mob.Plan_Localizza'), map, '')}</span>` : nothing)}
        <div class="columns">
          <section id="idCardSogg">${identity(subject)}${this.characteristics(subject)}</section>
          ${!isHuman(subject) && showsTerms() ? html`<section id="idCardComm">${terms(infoComm.value ?? {})}</section>` : nothing}
        </div>
      </div>
      <footer class="foot"><subject-pages page="Scheda" .subject=${subject}></subject-pages></footer>`;
  }

  /** The server has a page with the attributes of a customer. */
  private characteristics({ id_sogg }: SubjectData): TemplateResult | typeof nothing {
    if (!id_sogg || setting('CLSSW') !== 'S') return nothing;
    return html`
      <dl class="values card" id="idRubAttr">
        ${value(text('mob.Rub_Attributi'), html`
          <button type="button" class="btn" @click=${() => act(() => idExt_Attributi_Open(db, id_sogg))}>${text('mob.Rub_VisualizzaTutti')}</button>`)}
      </dl>`;
  }

  private readonly openMenu = async (event: Event): Promise<void> => {
    const subject = datiSog.value!;
    const offered = entriesFor(subject, setting('-PRPGE') === 'S').map((key) => [key, { icon: entries[key][0], text: text(entries[key][1]) }]);
    switch (await menu<CardEntry>(event, Object.fromEntries(offered))) {
      case 'sync': return act(() => idSO_lanciaSyncPunt(db, subject, '_RUBR'));
      case 'contacts': return act(() => idExt_FastContactOpenPopup(db, subject));
      case 'consignees': return void open('idDestinatariPanel', subject);
      case 'edit': return void open('idProspectPanel', subject);
      case 'send': return act(() => idP_spedisciProspectToMrv(db, subject.id_qel!), text('mob.Load_InvioProspect'));
      case undefined:
    }
  };
}
