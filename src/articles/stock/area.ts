import type { Area } from '#core/area.ts';
import { idSyncMagaArt } from './download.ts';
import { idSyncMaga_isAppAttivaMaga } from './server.ts';

export const stockArea: Area = {
  code: '_MAGA', label: 'mob.Doc_Deposito', tag: 'MagaSync', section: 'maga',
  button: { id: 'idImpMagazzino', label: 'mob.Doc_Deposito', done: 'mob.G_SyncMagaTerminata' },
  isFor: ({ settings }) => idSyncMaga_isAppAttivaMaga(settings),
  run: idSyncMagaArt,
};
