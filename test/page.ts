import { html, type TemplateResult } from 'lit';
import { expect } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { db } from '#database/db.ts';
import { isMasked } from '#ui/mask.ts';
import { Screen, screen } from '#ui/screen.ts';
import { back, open } from '#ui/stack.ts';

declare global {
  interface Elements { testPage: TestPage }
}

@screen('testPage')
class TestPage extends Screen<() => TemplateResult> {
  protected override render(): TemplateResult {
    return this.params();
  }
}

/** Shows pieces on a page of their own: `show(() => html`<numpad-field …></numpad-field>`)`. The user can go back to it from other screens. */
export const show = (content = () => html``): void => void open('testPage', content);

/** The button with exactly this name. */
export const button = (name: string | RegExp): Locator => page.getByRole('button', { name, exact: true });

/** Waits until the keypad gets what is typed on a keyboard. */
export const keypadOpened = () => expect.poll(() => document.activeElement?.className).toBe('keypad');

/** Goes back once the user can: while a job runs or a message is closing, the back button does nothing. */
export async function goBack(): Promise<void> {
  await expect.poll(() => isMasked() || document.querySelector('ion-alert') !== null).toBe(false);
  await back();
}

/** Keeps the database busy, as a download does, until the returned function is called. A page that opens meanwhile has read nothing yet. */
export function keepBusy(): () => Promise<void> {
  let end!: () => void;
  const download = db.transaction(() => new Promise<void>((resolve) => { end = resolve; }));
  return () => {
    end();
    return download;
  };
}
