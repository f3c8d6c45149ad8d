import { expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { dataFolder } from '#device/files.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { logInTo } from '../../../test/log-in.ts';
import { idArt_loading_img, idArt_syncGalleriaImg, idArt_syncImgPunt } from './online.ts';

test('if the pictures of an article do not arrive, the user is told, and the old ones stay', async () => {
  await logInTo(db, 1);
  const told = (): unknown => document.querySelector('ion-toast')?.message;
  await dataFolder.write('Articoli/ImgArticoli/1/TR1/vecchia.png', '');
  address.value = serverAddress(['lost=getImgArticolo', 'refused=getImmagini']);
  await idArt_syncGalleriaImg(db, '1001', 'TR1');
  await expect.poll(told).toBe(text('mob.G_ConnFallitaVerifUrl'));
  expect(await dataFolder.list('Articoli/ImgArticoli/1/TR1')).toHaveLength(1);
  await idArt_syncImgPunt(db, [{ id_articolo: '1001', cod_art: 'TR1', whenlog_img: null }]);
  await expect.poll(told).toContain('(ARIM - Richiesta rifiutata)');
  expect(idArt_loading_img.value).toEqual([]);
});
