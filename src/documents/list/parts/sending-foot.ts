import type { Signal } from '@preact/signals-core';
import { checkmarkDoneOutline, closeOutline, sendOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { icon } from '#ui/pieces.ts';
import { allOf, type Source } from '#ui/source.ts';
import { idO_inviaDocumenti } from '../../exchange/send.ts';
import type { ListedDocument } from '../documents.ts';

interface Selecting {
  /** The local ids of the ticked documents. */
  readonly selected: Signal<ReadonlySet<unknown>>;
  readonly source: Source<ListedDocument>;
  /** Ends the selection. */
  readonly leave: () => void;
}

/** The foot of a list in which documents are ticked to be sent together. */
export const sendingFoot = ({ selected, source, leave }: Selecting): TemplateResult => html`
  <footer class="foot"><div class="actions">
    <button type="button" class="btn upright" @click=${() => act(() => tickAll(selected, source))}>${icon(checkmarkDoneOutline)}${text('mob.Doc_Tutti')}</button>
    <button type="button" class="btn upright" @click=${leave}>${icon(closeOutline)}${text('mob.Doc_Esci')}</button>
    <button type="button" class="btn main" @click=${() => act(async () => { if (await send(selected.value)) leave(); })}>
      ${icon(sendOutline)}${text('mob.Doc_Invia')} <span class="count" id="nrDocSelLabel">${selected.value.size}</span>
    </button>
  </div></footer>`;

/** Ticks all documents, or none if all are ticked. */
async function tickAll(selected: Selecting['selected'], source: Source<ListedDocument>): Promise<void> {
  const all = await allOf(source);
  selected.value = new Set(selected.value.size < all.length ? all.map(({ id_app }) => id_app) : []);
}

function send(ids: ReadonlySet<unknown>): Promise<boolean> {
  if (ids.size === 0) throw new Failure(text('mob.Doc_NessunDocSelezionato'));
  return idO_inviaDocumenti(db, [...ids] as number[]);
}
