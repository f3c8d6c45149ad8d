import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { idArt_estrazioneArticoli } from '#articles/query/list.ts';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { idO_openInsRiga } from '#documents/rows/prepare.ts';
import type { ColourDraft } from '#documents/rows/draft.ts';
import { open } from '#ui/stack.ts';
import { amount } from '../../../test/amount.ts';
import { orderWith } from '../../../test/order.ts';
import { button, show } from '../../../test/page.ts';
import './screens/colour-editor.ts';

test('an agent can sell ten red coats for 80 each, also if the customer usually gets 5 % off', async () => {
  company.value = { ...company.value, id: 1, code: '01', settings: { DECQT: '0', '-DOCPR': 'S', '-DOCSC': 'S' } };
  await writeReferenceFiles({ idaz: 1, iva: JSON.stringify([{ idi: '1', cdi: '22', tpi: '0', pal: '22' }]) });
  await insert(db, 'documenti', [{ id_app: 5, id_ditta: 1, id_sogg: '7' }]);
  await insert(db, 'articoli', [{ id_az_mrv: 1, visibile_sn: 'S', id_articolo: 'coat', cod_art: 'COAT', descr_art: 'Coat', um_v: 'PZ', um2_v: '', tp_qta: '', cod_iva: '22', cod_tp_taglia: '', sn_colore: 'S' }]);
  await insert(db, 'colori', [{ id_colore: 'red', id_az_mrv: 1, cod_colore: 'RED', des_colore: 'Red' }]);
  await insert(db, 'art_colori', [{ id_articolo: 'coat', id_az_mrv: 1, id_colore: 'red', cod_esercizio: '', sn_sempre_ord: 'S' }]);
  await insert(db, 'sog_listini', [{ id_az_mrv: 1, id_soggetto: '7', id_listino: '1', progressivo: 1 }]);
  await insert(db, 'listini_art', [{ id_az_mrv: 1, id_articolo: 'coat', id_listino: '1', prezzo: amount(100), sco1: amount(10), sco2: amount(0), sco3: amount(0), cod_um: 'PZ', dt_inizio: 1, dt_fine: 9e12 }]);
  const order = orderWith({ GESCO: 1, r_sco1: '5', id_iva: '1' }, { list: '1', listDiscounts: true });
  const [coat] = await idArt_estrazioneArticoli(db, { document: order.value, ids: sql`${'coat'}` });
  show();
  const closed = open('idInsRigaTC', { order, draft: await idO_openInsRiga(db, order.value, coat!) as ColourDraft });
  const type = async (...keys: string[]): Promise<void> => {
    for (const key of ['clear', ...keys, 'ok']) await page.getBySelector(`[data-key="${key}"]`).click();
    await expect.poll(() => document.querySelector('.keypad')).toBeNull();
  };
  await button(/^RED Q/).click();
  await type('1', '0');
  await button(/RED - /).click();
  const fields = () => [...document.querySelectorAll<HTMLElement & { label: string; value: number }>('.variant numpad-field')];
  await expect.poll(() => fields().length).toBeGreaterThan(3);
  for (const field of fields()) {
    const isPrice = field.label === text('mob.Doc_Unitario');
    if (!isPrice && !Number(field.value)) continue;
    field.querySelector<HTMLElement>('button, .field, input')?.click();
    await type(...isPrice ? ['8', '0'] : []); // every discount that can be seen goes
  }
  await button(text('mob.Doc_Salva')).click();
  await closed;
  expect(Number(order.value.tot_imp)).toBe(800);
});
