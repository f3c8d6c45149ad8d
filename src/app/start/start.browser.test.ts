import { expect, test } from 'vitest';
import { company, settaAziendaDefault } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { replaceSettings } from '#core/settings.ts';
import { db } from '#database/db.ts';
import { isMasked } from '#ui/mask.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import '../desktop/screens/desktop.ts';
import { idA_startApp } from './start.ts';

test('after an update nobody works until the companies are up to date: the current one may change', async () => {
  await logIn(db);
  await idS_getDitteUtente(db);
  await settaAziendaDefault(db, 2);
  await replaceSettings(db, { AUTH: 'S', url: serverAddress(['slow=getDitteUtente']) });
  const started = idA_startApp(db, true);
  await expect.poll(() => document.getElementById('idTitleAziende')?.textContent).toBe('Demo Servizi Srl');
  expect(isMasked()).toBe(true);
  await started;
  expect([company.value.id, isMasked()]).toEqual([1, false]);
});
