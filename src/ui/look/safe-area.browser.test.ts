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
const safe = { top: 47, right: 20, bottom: 34, left: 59 };
afterEach(() => { for (const edge of Object.keys(safe)) style.removeProperty(`--ion-safe-area-${edge}`); });

test('everything that can be tapped is beside the notch of a phone, and above its home bar', async () => {
  for (const [edge, width] of Object.entries(safe)) style.setProperty(`--ion-safe-area-${edge}`, `${width}px`);
  const within = async (...names: string[]) => {
    for (const name of names) {
      await expect.element(page.getByRole('button', { name })).toBeVisible();
      const { top, right, bottom, left } = page.getByRole('button', { name }).element().getBoundingClientRect();
      expect([top >= safe.top, right <= innerWidth - safe.right, bottom <= innerHeight - safe.bottom, left >= safe.left], `${name}`).toEqual([true, true, true, true]);
    }
  };
  show(() => html`<header class="bar"><button>First</button></header><div class="scroll"></div><footer class="foot"><div class="actions"><button class="btn main">New</button></div></footer>`);
  await within('First', 'New');
  void open('edgePanel');
  await within('Indietro', 'Bottom');
});
