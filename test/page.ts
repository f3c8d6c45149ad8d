import { html, type TemplateResult } from 'lit';
import { page, type Locator } from 'vitest/browser';
import { Screen, screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';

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
