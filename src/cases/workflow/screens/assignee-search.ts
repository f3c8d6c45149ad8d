/*
 * Lets the user type a filter and lists the users or groups that the server finds for it. Starting
 * a search replaces `source`, which makes the list appear in place of the hint, and tapping a row
 * closes the screen with that candidate. The opener decides by `kind` whether users or groups are
 * wanted, and by `target` whether the case advances or is forwarded.
 */
import { signal } from '@preact/signals-core';
import { peopleOutline, personOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { among, asNumber, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { db } from '#database/db.ts';
import { panelHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { empty, listRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { searchField, searchHint } from '#ui/search-field.ts';
import { onePage, type Source } from '#ui/source.ts';

declare global {
  interface Elements { ricercaUteGrpAvanzaInoltraPra: AssigneeSearch }
}

/** A user or group that may get a case. */
const candidate = recordOf({ id_ute_grp: needed(asNumber), descrizione: asText, tipo: among('U', 'G') });
type Candidate = Read<typeof candidate>;

interface Wanted {
  readonly company: number;
  /** The case, unless it is new. */
  readonly id?: number;
  /**
   * The kind M of the assignee field has no place here, as that field hides its search button for
   * it.
   */
  readonly kind: 'U' | 'G';
  /** The step that the case goes to. Without it the case is forwarded. */
  readonly target?: number;
}

/** Searches for a user or group that may get a case, and answers with the one that is tapped. */
@screen('ricercaUteGrpAvanzaInoltraPra')
export class AssigneeSearch extends Screen<Wanted, Candidate> {
  override readonly panel = true;
  /**
   * Undefined until the first search.
   */
  @state() private source: Source<Candidate> | undefined;
  private readonly typed = signal('');

  /**
   * The key of a row joins type and id, so that user 5 and group 5 stay two different rows, U5 and
   * G5.
   */
  protected override render(): TemplateResult {
    const { kind } = this.params;
    return html`
      ${panelHead(`${text('mob.Pra_Ricerca')} ${text(kind === 'U' ? 'mob.Pra_Utenti' : 'mob.Pra_Gruppi')}`)}
      <div class="tools">
        ${searchField({ placeholder: text('mob.G_CodDescCerca'), typed: this.typed, search: this.search, autofocus: true, ids: { field: 'riceUteGrpAvaInoPraDescr', button: 'riceUteGrpAvaInoPraSearchBtn' } })}
      </div>
      ${this.source
        ? html`
          <paged-list id="riceUteGrpAvaInoPraList" .source=${this.source} .key=${({ tipo, id_ute_grp }: Candidate) => `${tipo}${id_ute_grp}`} .row=${this.row}
            .none=${empty(kind === 'U' ? personOutline : peopleOutline, text('mob.G_NoData'))}></paged-list>`
        : html`<div class="scroll">${searchHint(this.search)}</div>`}`;
  }

  /**
   * A candidate without a type gets the icon of the kind that was searched for.
   */
  private readonly row = (one: Candidate): TemplateResult => listRow({
    kind: [(one.tipo ?? this.params.kind) === 'U' ? personOutline : peopleOutline, ''], title: one.descrizione ?? '', open: () => this.close(one),
  });

  private readonly search = (): void => {
    const { company, id, kind, target } = this.params;
    // Read once when the search starts, so typing on doesn't change the filter of a source that
    // already exists.
    const filtro = this.typed.value.trim();
    this.source = onePage([], async () => {
      const { risultato = [] } = await callServer(db, 'res/mobile/PraticheApp/ricercaUtentiGruppiAvanzaInoltra', {
        aziende: company, tipo: kind, avanza_inoltra: target ? 'A' : 'I', id_wf_r_dest: target ?? '', id_pratica_t: id ?? '', filtro,
      }, 'utenti_ava_ino', recordOf({ risultato: listOf(candidate, 'id_ute_grp', 'tipo') }));
      return risultato;
    });
  };
}
