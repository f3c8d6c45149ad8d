import type { Signal } from '@preact/signals-core';
import { closeCircle, searchOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { text } from '#base/texts.ts';
import { empty, icon, iconButton } from './pieces.ts';

interface Search {
  placeholder: string;
  /** The typed text. Views that read it while they are drawn are updated at every letter. */
  typed: Signal<string>;
  /** Starts the search, after Enter or a tap on the button. */
  search: () => void;
  /** Also searches when the user pauses or empties the field, for searches that take no time. */
  whileTyping?: boolean;
  autofocus?: boolean;
  ids?: { readonly field?: string; readonly button?: string };
}

let pause: ReturnType<typeof setTimeout> | undefined;

/** The search field above a list. One tap empties it. It never corrects names and codes; with a spelling check an iPhone would also type ’ for an apostrophe. */
export function searchField({ placeholder, typed, search, whileTyping = false, autofocus = false, ids = {} }: Search): TemplateResult {
  const soon = (): void => {
    clearTimeout(pause);
    const wanted = typed.value;
    if (whileTyping) pause = setTimeout(() => { if (typed.value === wanted) search(); }, 150);
  };
  const now = (event: Event): void => {
    event.preventDefault();
    clearTimeout(pause);
    inputOf(event).blur(); // closes the keyboard, so that there is room for the results
    search();
  };
  const empty = (event: Event): void => {
    typed.value = '';
    inputOf(event).focus();
    soon();
  };
  return html`
    <form class="search" role="search" @submit=${now}>
      <input type="search" id=${ids.field ?? nothing} enterkeyhint="search" autocapitalize="off" autocomplete="off" autocorrect="off" spellcheck="false"
        placeholder=${placeholder} ?autofocus=${autofocus}
        .value=${live(typed.value)} @input=${({ target }: InputEvent) => { typed.value = (target as HTMLInputElement).value; soon(); }} />
      ${iconButton(closeCircle, text('mob.G_SvuotaCampo'), empty, 'bare clear')}
      <button type="submit" class="btn bare" id=${ids.button ?? nothing} aria-label=${text('mob.Ris_Ricerca')}>${icon(searchOutline)}</button>
    </form>`;
}

const inputOf = ({ currentTarget }: Event): HTMLInputElement => (currentTarget as Element).closest('form')!.querySelector('input')!;

/** Stands below a search field until the user searches or wants to see everything. */
export const searchHint = (showAll: () => unknown): TemplateResult => empty(searchOutline, text('mob.Rub_SearchHint'), '', html`
  <button type="button" class="btn" @click=${showAll}>${text('mob.Rub_VisualizzaTutti')}</button>`);
