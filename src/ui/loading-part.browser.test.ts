import { html, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { button, show } from '../../test/page.ts';
import { act } from './act.ts';
import { LoadingPart } from './loading-part.ts';
import { isMasked, leavable } from './mask.ts';
import { back, find } from './stack.ts';
import type { View } from './view.ts';

interface Request { answer(news: string): void; refuse(reason: Error): void }
const requests: Request[] = [];
const ask = (): Promise<string> => new Promise((answer, refuse) => { requests.push({ answer, refuse }); });

@customElement('test-news')
class News extends LoadingPart<string> {
  protected override load(meanwhile: (content: string) => void): Promise<string> {
    void Promise.resolve().then(() => meanwhile('Yesterday'));
    return ask();
  }

  protected override draw(news: string): TemplateResult {
    return html`<p>${news}</p>`;
  }
}

test('a part of a page shows what is known until it is loaded, can be loaded again, and blocks nothing else', async () => {
  show(() => html`<test-news></test-news>`);
  await expect.element(page.getByText('Yesterday')).toBeVisible();
  expect(isMasked()).toBe(false);
  requests[0]!.refuse(new Failure('Too busy'));
  await expect.element(page.getByText('Too busy')).toBeVisible();
  await button(text('mob.G_Riprova')).click();
  void document.querySelector<News>('test-news')!.initialize();
  requests[2]!.answer('Today');
  requests[1]!.answer('Too late');
  await expect.element(page.getByText('Today')).toBeVisible();
});

test('the user needn’t wait for what is only read: nothing opens then, and he stays on his page', async () => {
  show();
  const opened: string[] = [];
  const waiting = (): Promise<void> => act(async () => { opened.push(await leavable(ask)); });
  const first = waiting();
  await back();
  await first;
  const second = waiting();
  const cancel = button(text('mob.G_Annulla'));
  await document.querySelector<View>('app-mask')!.updateComplete;
  const { x, y } = document.querySelector('app-mask button')!.getBoundingClientRect();
  expect(document.elementFromPoint(x + 5, y + 5)!.localName).toBe('div'); // an impatient second tap reaches neither the button nor the page
  for (const animation of document.getAnimations()) animation.finish(); // the user has waited
  await cancel.click();
  await second;
  for (const { answer } of requests) answer('Late');
  await expect.poll(isMasked).toBe(false);
  expect([opened, document.querySelector('ion-alert'), find('testPage') !== undefined]).toEqual([[], null, true]);
});
