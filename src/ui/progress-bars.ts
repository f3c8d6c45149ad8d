import { html, nothing, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { shared } from '#base/shared.ts';
import { text, type TextKey } from '#base/texts.ts';
import { progress } from './pieces.ts';
import { View } from './view.ts';

interface Bar { readonly done: number; readonly all: number }

/** The long jobs under way by their label, in the order in which they began. */
const bars = shared<ReadonlyMap<TextKey, Bar>>(new Map());

/** A bar that reaches its end goes. */
function count(label: TextKey, done: number, all = 0): void {
  const bar = bars.value.get(label) ?? { done: 0, all: 0 };
  const next = { done: bar.done + done, all: bar.all + all };
  const others = new Map(bars.value).set(label, next);
  if (next.done === next.all) others.delete(label);
  bars.value = others;
}

/**
 * Shows how far a long job is: `counted('mob.Load_ScaricoImg', images.length, async (done) => { for (const image of images) { await load(image); done(); } })`.
 * Several parts of a job may go on under one label: they share a bar.
 */
export async function counted<T>(label: TextKey, items: number, work: (done: (items?: number) => void) => Promise<T>): Promise<T> {
  let left = items;
  const done = (some = 1): void => {
    left -= some;
    count(label, some);
  };
  count(label, 0, items);
  try {
    return await work(done);
  } finally {
    done(left); // what failed holds nobody's bar up
  }
}

/** The bars of the long jobs, one above the other at the bottom edge. */
@customElement('progress-bars')
export class ProgressBars extends View {
  protected override render(): TemplateResult | typeof nothing {
    if (bars.value.size === 0) return nothing; // even empty it would take the taps on the strip of the home bar
    return html`<div class="progress-stack">${[...bars.value].map(([label, { done, all }]) => progress(text(label), done / all))}</div>`;
  }
}
