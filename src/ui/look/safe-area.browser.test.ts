import { html, type TemplateResult } from 'lit';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { panelHead } from '../page-head.ts';
import { Screen, screen } from '../screen.ts';
import { open } from '../stack.ts';
import { show } from '../../../test/page.ts';

declare global {
  interface Elements { edgePanel: EdgePanel }
}

@screen('edgePanel')
class EdgePanel extends Screen {
  override readonly panel = true;

  protected override render(): TemplateResult {
    return html`${panelHead('Top')}<div class="options"></div><footer class="panel-foot"><button>Bottom</button></footer>`;
  }
}

const { style } = document.documentElement;
afterEach(() => { for (const edge of ['top', 'bottom']) style.removeProperty(`--ion-safe-area-${edge}`); });

test('heads are below the notch of a phone, and everything that can be tapped is above its home bar', async () => {
  style.setProperty('--ion-safe-area-top', '47px');
  style.setProperty('--ion-safe-area-bottom', '34px');
  const within = async (...names: string[]) => {
    for (const name of names) {
      await expect.element(page.getByRole('button', { name })).toBeVisible();
      const { top, bottom } = page.getByRole('button', { name }).element().getBoundingClientRect();
      expect([top >= 47, bottom <= innerHeight - 34], `${name}`).toEqual([true, true]);
    }
  };
  show(() => html`<div class="scroll"></div><footer class="foot"><div class="actions"><button class="btn main">New</button></div></footer>`);
  await within('New');
  void open('edgePanel');
  await within('Indietro', 'Bottom');
});
