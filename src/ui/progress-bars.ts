import { html, nothing, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { shared } from '#base/shared.ts';
import { text, type TextKey } from '#base/texts.ts';
import { progress } from './pieces.ts';
import { View } from './view.ts';

interface Bar { readonly done: number; readonly all: number }

/** The running long jobs by their label, in the order in which they started. */
const bars = shared<ReadonlyMap<TextKey, Bar>>(new Map());

/** Moves a bar forward, and removes it when it has reached its end. */
function count(label: TextKey, done: number, all = 0): void {
  const bar = bars.value.get(label) ?? { done: 0, all: 0 };
  if (bar.all + all === 0) return; // the bar has gone already
  const next = { done: bar.done + done, all: bar.all + all };
  const others = new Map(bars.value).set(label, next);
  if (next.done === next.all) others.delete(label);
  bars.value = others;
}

/**
 * Shows how far a long job is: `counted('mob.Load_ScaricoImg', images.length, async (done) => { for (const image of images) { await load(image); done(); } })`.
 * Several parts of a job can run at the same time under one label. They share a bar.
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
    done(left); // so that the bar also ends after a failure
  }
}

/** The progress of long jobs, one bar above the other at the bottom edge. */
@customElement('progress-bars')
export class ProgressBars extends View {
  protected override render(): TemplateResult | typeof nothing {
    if (bars.value.size === 0) return nothing; // even an empty element would take the taps at the home bar
    return html`<div class="progress-stack">${[...bars.value].map(([label, { done, all }]) => progress(text(label), done / all))}</div>`;
  }
}
