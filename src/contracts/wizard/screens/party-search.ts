/*
 * Offers the rows that match a typed name for one role in a contract, and closes with the row that
 * is tapped. Each search puts a new source into state, and the paged list reads its rows from
 * there. A tapped row passes through `choose`, which either throws a Failure or closes the panel
 * with that row.
 */
import { signal } from '@preact/signals-core';
import { addOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { personIcon } from '#contacts/parts/person-icons.ts';
import type { Person } from '#contacts/person.ts';
import { placeLine } from '#contacts/rules/person-text.ts';
import { db } from '#database/db.ts';
import type { VsgAnasogRow } from '#database/rows.ts';
import { attempt } from '#ui/act.ts';
import { panelHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { iconButton, listRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { searchField } from '#ui/search-field.ts';
import { open } from '#ui/stack.ts';
import { isParty, type Role } from '../../rules/parties.ts';
import { draft } from '../draft.ts';
import { cercaIntestatario } from '../party-search.ts';

declare global {
  interface Elements { idEditContrHlvIntestPanel: PartySearch }
}

/** Searches the address book for a party of the contract, and answers with the one that is tapped. */
@screen('idEditContrHlvIntestPanel')
export class PartySearch extends Screen<{ readonly party: Role }, VsgAnasogRow> {
  override readonly panel = true;
  private readonly typed = signal('');
  @state() private source = cercaIntestatario(db, '');

  protected override render(): TemplateResult {
    // Reads the signal at the moment of the search, so the text typed last is what counts.
    const search = (): void => { this.source = cercaIntestatario(db, this.typed.value); };
    return html`
      ${panelHead(text(this.params.party === 'INT' ? 'mob.Cohv_CercaIntestatari' : 'mob.Cohv_CercaSoggettFatturaz'), {
        end: iconButton(addOutline, text('mob.G_NewProspect'), () => attempt(() => open('idProspectPanel', 'contract')), ''),
      })}
      <div class="tools">
        ${searchField({
          placeholder: text('mob.Cohv_CognomeNome'), typed: this.typed, search, whileTyping: true, autofocus: true, ids: { field: 'idEditContrIntestRagSocField' },
        })}
      </div>
      <paged-list id="idEditContrIntestatariGrid" .source=${this.source} .row=${this.row}></paged-list>`;
  }

  /**
   * An arrow function in a field keeps `this` when the list calls it, and stays the same object
   * from one render to the next.
   */
  private readonly row = (person: VsgAnasogRow): TemplateResult => listRow({
    kind: personIcon(person as Person), title: person.rag_soc_ric ?? '', lines: [person.indirizzo ?? '', placeLine(person as Person)],
    // The async wrapper turns a Failure thrown by `choose` into a rejected promise, so `attempt`
    // receives it instead of the tap handler.
    open: () => attempt(async () => this.choose(person)),
  });

  /** Only customers and prospects can sign a contract, and the holder is not asked for as the one who gets the invoices. */
  private choose(person: VsgAnasogRow): void {
    if (person.tipo !== 'S' && person.tipo !== 'P') throw new Failure(text('mob.Plan_selezSogProsp'));
    // With 'FAT', a person who already is the 'INT' of the draft is refused.
    if (this.params.party === 'FAT' && isParty(draft.value, 'INT', person)) throw new Failure(text('mob.Cohv_SogSceltoUgualeIntestatario'));
    // Reached once both checks have passed; after a Failure the panel stays open for another tap.
    this.close(person);
  }
}
