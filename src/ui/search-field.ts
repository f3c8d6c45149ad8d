import type { Signal } from '@preact/signals-core';
import { closeCircle, searchOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { text } from '#base/texts.ts';
import { icon, iconButton } from './pieces.ts';

interface Search {
  placeholder: string;
  /** What is typed. Views that read it while they are drawn follow each letter. */
  typed: Signal<string>;
  /** Looks for it: after Enter or a tap on the button. */
  search: () => void;
  /** Search as soon as the user pauses, too, and when the field is emptied: where it takes no time. */
  whileTyping?: boolean;
  autofocus?: boolean;
  ids?: { readonly field?: string; readonly button?: string };
}

let pause: ReturnType<typeof setTimeout> | undefined;

/** The field above a list: what is typed is looked for, and one tap empties it. */
export function searchField({ placeholder, typed, search, whileTyping = false, autofocus = false, ids = {} }: Search): TemplateResult {
  const soon = (): void => {
    clearTimeout(pause);
    const wanted = typed.value;
    if (whileTyping) pause = setTimeout(() => { if (typed.value === wanted) search(); }, 150);
  };
  const now = (event: Event): void => {
    event.preventDefault();
    clearTimeout(pause);
    inputOf(event).blur(); // the keyboard makes room for what is found
    search();
  };
  const empty = (event: Event): void => {
    typed.value = '';
    inputOf(event).focus();
    soon();
  };
  return html`
    <form class="search" role="search" @submit=${now}>
      <input type="search" id=${ids.field ?? nothing} enterkeyhint="search" autocomplete="off" placeholder=${placeholder} ?autofocus=${autofocus}
        .value=${live(typed.value)} @input=${({ target }: InputEvent) => { typed.value = (target as HTMLInputElement).value; soon(); }} />
      ${iconButton(closeCircle, text('mob.G_SvuotaCampo'), empty, 'bare clear')}
      <button type="submit" class="btn bare" id=${ids.button ?? nothing} aria-label=${text('mob.Ris_Ricerca')}>${icon(searchOutline)}</button>
    </form>`;
}

const inputOf = ({ currentTarget }: Event): HTMLInputElement => (currentTarget as Element).closest('form')!.querySelector('input')!;
