import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import type { Party, SubjectData } from '#contacts/subject.ts';
import { company } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { idOrdWriteJSON } from '#device/json-files.ts';
import { attempt } from '#ui/act.ts';
import { find } from '#ui/stack.ts';
import { amount } from '../../test/amount.ts';
import { orderWith } from '../../test/order.ts';
import { button, show } from '../../test/page.ts';
import { Desk_openCatalogo, openForSubject } from './open.ts';
import './screens/catalogue-filter.ts';
import './screens/catalogue-page.ts';

/** A catalogue of the season 2026 with hammers and saws. It has a price list in dollars, where the saw costs 0, and the customer 7 has one in euros. */
beforeEach(async () => {
  company.value = { ...company.value, id: 1, code: '01', settings: { ESIST: 'ESI' } };
  await insert(db, 'articoli', ['Claw hammer', 'Sledge hammer', 'Saw'].map((name, i) => (
    { id_articolo: String(i + 1), id_az_mrv: 1, cod_art: `A${i + 1}`, descr_art: name, visibile_sn: 'S', um_v: 'PZ' })));
  await insert(db, 'catalogo', [{ id_padre: 5, id_az_mrv: 1, descr: 'Tools', idese: '2026' }]);
  await insert(db, 'catalogo_art', ['1', '2', '3'].map((id_articolo) => ({ id_padre: 5, id_catalogo: id_articolo === '3' ? 52 : 51, id_articolo })));
  await insert(db, 'catalogo_listini', [{ id_padre: 5, id_az_mrv: 1, id_listino: '1' }]);
  await insert(db, 'listini', ['USD', 'EU'].map((cod_divisa, i) => ({ id_listino: i + 1, id_ditta: 1, cod_divisa })));
  await insert(db, 'listini_art', [['1', '1', 10], ['1', '2', 8], ['3', '1', 0]].map(([article, list, price]) => (
    { id_az_mrv: 1, id_articolo: String(article), id_listino: String(list), prezzo: amount(Number(price)), cod_um: 'PZ', dt_inizio: 0, dt_fine: 9e12 })));
  await insert(db, 'sog_listini', [{ id_az_mrv: 1, id_soggetto: '7', id_listino: '2', progressivo: 1 }]);
  await insert(db, 'attributi', [['1', 'A', 0.5], ['2', 'B', 0], ['3', 'C', 2], ['9', 'Z', 2]].flatMap(([id, make, weight]) => [
    { id_az_mrv: 1, area: 'art', id_oggetto: String(id), cod_cls: 'M', codice: String(make), descrizione: `Make ${make}` },
    { id_az_mrv: 1, area: 'art', id_oggetto: String(id), cod_cls: 'W', codice: '', descrizione_n: amount(Number(weight)) },
  ]));
  await idOrdWriteJSON('Cataloghi', '5', {
    items: [{ text: 'Hand tools', idcat: 50, im: true, items: [{ text: 'Hammers', idcat: 51, im: true, leaf: true }, { text: 'Saws', idcat: 52, leaf: true }] }],
    flt: [{ cdt: 'M', tpcls: 'V', dlt: 'Make', tip: 'G' }, { cdt: 'W', tpcls: 'N', des: 'Weight', tip: 'G' }, { cdt: 'T', tpcls: '?', des: 'Tint', tip: 'G' }, { cdt: 'W', tip: 'D' }],
  });
  show();
});

const listed = (): string[] => [...document.querySelectorAll('#idCatalogItemCont :is(h3, .price)')].map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim());
const isOpen = () => expect.poll(() => find('idCatalogPage'));

test('the user goes down by tiles and back by the path; the tree follows', async () => {
  void Desk_openCatalogo(db);
  await expect.poll(listed).toEqual(['Hand tools']);
  await button('Hand tools').last().click();
  await expect.poll(listed).toEqual(['Hammers', 'Saws']);
  await button('Hammers').last().click();
  await expect.poll(listed).toEqual(['Claw hammer', '10,00USD/PZ', 'Sledge hammer', text('mob.CT_DetNoPrice')]);
  await button(text('mob.Doc_Catalogo')).first().click();
  await expect.poll(() => [...document.querySelectorAll('.tree')].map((row) => `${row.textContent.trim()}${row.matches('.selected') ? '!' : ''}`)).toEqual(['Hand tools', 'Hammers!', 'Saws']);
  await button('Saws').first().click(); // on a phone the articles come back
  await expect.poll(listed).toEqual(['Saw', text('mob.CT_DetNoPrice')]);
  await button('Hand tools').last().click();
  await expect.poll(listed).toEqual(['Hammers', 'Saws']);
});

test('the filter finds articles in the whole catalogue or in the open node, by its own classes; 0 is a limit, too', async () => {
  void Desk_openCatalogo(db);
  const filter = page.getByRole('button', { name: text('mob.Plan_Filtro') }); // with the number of conditions
  const search = button(text('mob.Ris_Ricerca'));
  await filter.click();
  await expect.element(page.getByText('Tint')).toBeVisible(); // of a kind that the app doesn't know
  await button('Make').click();
  await expect.poll(() => [...document.querySelectorAll('.option')].map(({ textContent }) => textContent.trim())).toEqual(['A - Make A', 'B - Make B', 'C - Make C']);
  await page.getByRole('option', { name: 'C - Make C' }).click();
  await search.click();
  await expect.poll(listed).toEqual(['Saw', text('mob.CT_DetNoPrice')]);
  await expect.element(button('Make: C - Make C')).toBeVisible();
  await filter.click();
  await button(text('mob.CD_Cancella')).click();
  await button(`Weight - ${text('mob.G_A')}`).click();
  for (const key of ['0', 'OK']) await button(key).click();
  await search.click();
  await expect.poll(listed).toEqual(['Sledge hammer', text('mob.CT_DetNoPrice')]);
});

const rossi: Party = { subject: { tipo: 'S', id_sogg: '7', rag_soc_ric: 'Rossi' } as SubjectData, terms: {} };

test('prices are those of the customer', async () => {
  void openForSubject(db, rossi);
  await button('Hand tools').last().click();
  await button('Hammers').last().click();
  await expect.poll(() => listed()[1]).toBe('8,00€/PZ');
  await expect.element(page.getByText('Rossi')).toBeVisible();
});

test('in a document only the catalogues of its season are offered, unless its type mixes seasons', async () => {
  await expect(Desk_openCatalogo(db, { order: orderWith({ cod_ese_stag: '2027', VICOS: 'S' }) })).rejects.toThrow(text('mob.CT_NoCat'));
  void Desk_openCatalogo(db, { order: orderWith({ cod_ese_stag: '2027', VICOS: 'N' }) });
  await isOpen().toBeTruthy();
});

test('a catalogue whose file is missing does not open, and the user is told', async () => {
  await db.run(sql`UPDATE catalogo SET id_padre = 6`);
  void attempt(() => Desk_openCatalogo(db));
  await expect.element(page.getByText(/LoadClsCat/)).toBeVisible();
  await isOpen().toBeUndefined();
});
