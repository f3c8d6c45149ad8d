import { html, type TemplateResult } from 'lit';
import { attempt } from './act.ts';

/** Lets the user pull a page down to load it again: `<ion-content>${refresher(() => this.load())} …`. */
export function refresher(load: () => Promise<unknown>): TemplateResult {
  const refresh = async ({ target }: CustomEvent & { target: HTMLIonRefresherElement }): Promise<void> => {
    await attempt(load);
    await target.complete();
  };
  return html`<ion-refresher slot="fixed" @ionRefresh=${refresh}><ion-refresher-content></ion-refresher-content></ion-refresher>`;
}
