/*
 * Draws the person that datiSog holds, with its name, its buttons and its tiles, and nothing while
 * no person is open. It takes no properties: the subject comes from the shared value, and the
 * actions get the one that was drawn. They run through act, and a tile's own open function decides
 * where it leads.
 */
import { homeOutline, peopleOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { icon, iconButton, tile } from '#ui/pieces.ts';
import { find } from '#ui/stack.ts';
import { View } from '#ui/view.ts';
import { datiSog } from '../../opened.ts';
import { idP_spedisciProspectToMrv } from '../../prospects/send.ts';
import { idExt_FastContactOpenPopup } from '../../reach/fast-contacts.ts';
import { nameLines, noName } from '../../rules/person-text.ts';
import type { SubjectData } from '../../subject.ts';
import { tilesOf } from './subject-tiles.ts';

/** The person that is open, with a tile for each module that shows something about it. */
@customElement('subject-panel')
export class SubjectPanel extends View {
  protected override render(): TemplateResult | typeof nothing {
    const subject = datiSog.value;
    if (!subject) return nothing;
    const { tipo, modificato, id_destinatario, rag_dest } = subject;
    return html`
      <header class="subject" id="idTesta">
        <h2>
          <span id="idNameMattonella">${nameLines(subject).join(' ')}</span>
          ${id_destinatario ? html`<small id="idDestMattonella">${icon(homeOutline)} ${rag_dest || noName()}</small>` : nothing}
        </h2>
        ${tipo === 'P' && modificato
          ? html`<button type="button" class="btn main" id="idSpedProspect" @click=${() => this.send(subject)}>${text('mob.Doc_Invia')}</button>`
          : nothing}
        ${iconButton(peopleOutline, text('mob.G_Contatti'), () => act(() => idExt_FastContactOpenPopup(db, subject)), '')}
      </header>
      <div class="tiles" id="idContactsMenuList" style="--tile: 112px">
        ${tilesOf(subject).map(([code, { icon, label, open }]) => tile(code, icon, text(label).toUpperCase(), () => act(() => open(subject))))}
      </div>`;
  }

  /**
   * Only a changed prospect has the button that leads here, so id_qel is taken to be set.
   */
  private async send({ id_qel }: SubjectData): Promise<void> {
    await act(async () => {
      await idP_spedisciProspectToMrv(db, id_qel!);
      // Comes after the sending, so that the list is searched again with its result; if the
      // sending fails, this is not reached. The page may not be open, hence the optional call.
      find('mainContacts')?.cerca();
    }, text('mob.Load_InvioProspect'));
  }
}
