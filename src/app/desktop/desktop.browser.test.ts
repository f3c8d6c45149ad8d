import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { back, find, open } from '#ui/stack.ts';
import { show } from '../../../test/page.ts';
import '../app.css';
import './screens/desktop.ts';

const tile = (code: string) => page.getBySelector(`#desktop_tile${code}`);
const shown = (): string => [...document.querySelectorAll('.tiles > *')].map(({ id }) => id.replace('desktop_tile', '') || '-').join(' ');

function workFor(id: number, settings: Record<string, string>): void {
  company.value = { ...company.value, id, description: `Company ${id}`, modules: ['_GRAF'], settings };
}

test('after a long press tiles can be moved; each company keeps its own order', async () => {
  workFor(1, { GINCA: 'S', INST: 'PELSO' });
  void open('idMain');
  await expect.poll(shown).toBe('SYNCR DITTE _GRAF PELSO INCAS -');

  await tile('PELSO').click({ delay: 600 });
  await tile('INCAS').dropTo(tile('DITTE'), { targetPosition: { x: 10, y: 40 } });
  expect(shown()).toBe('SYNCR INCAS DITTE _GRAF PELSO - - -');
  await tile('DITTE').dropTo(page.getBySelector('.tiles > :last-child'));
  await page.getByText(text('mob.G_Fatto')).click();
  expect(shown()).toBe('SYNCR INCAS - _GRAF PELSO - - DITTE');

  workFor(2, {});
  await expect.poll(shown).toBe('SYNCR DITTE _GRAF -');
  workFor(1, { GINCA: 'N', INST: 'PELSO' });
  await expect.poll(shown).toBe('SYNCR - - _GRAF PELSO - - DITTE');
  workFor(1, { GINCA: 'S', INST: 'PELSO' });
  await expect.poll(shown).toBe('SYNCR INCAS - _GRAF PELSO - - DITTE');
  expect(find('idMain')!.querySelector('#idTitleAziende')!.textContent).toBe('Company 1');
});

test('the grid has as many columns as fit, also when the window becomes wider while another screen is open', async () => {
  const columns = (): string => document.querySelector<HTMLElement>('.tiles')!.style.getPropertyValue('--columns');
  onTestFinished(() => page.viewport(390, 844));
  workFor(1, {});
  void open('idMain');
  await expect.poll(shown).toBe('SYNCR DITTE _GRAF -');
  await page.viewport(700, 844);
  await expect.poll(columns).toBe('3');
  show();
  await page.viewport(390, 844);
  await back();
  await expect.poll(columns).toBe('2');
});

test('the resources of a company that has machines are shown with another icon', async () => {
  const icon = (): string | undefined => document.querySelector('#desktop_tile_RISO .icon')?.innerHTML;
  const kind = (RIIDK: string): void => { company.value = { ...company.value, id: 3, modules: ['_RISO'], settings: { RIIDK } }; };
  kind('no_ind_machine');
  void open('idMain');
  await expect.poll(icon).toBeTruthy();
  const usual = icon();
  kind('industrial_machine_2');
  await expect.poll(icon).not.toBe(usual);
  kind('');
  await expect.poll(icon).toBe(usual);
});
