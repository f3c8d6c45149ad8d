// What is synchronised, in this order. A subsystem takes part with an entry here.
import { articleAreas } from '#articles/areas.ts';
import { stockArea } from '#articles/stock/area.ts';
import { idPra_syncPratiche } from '#cases/synchronise.ts';
import { idSca_syncScadenze } from '#contacts/deadlines/download.ts';
import { giri_syncGiriVisitePerDitta } from '#contacts/visits/download.ts';
import { idContHlv_syncDatiContratti } from '#contracts/download/contracts.ts';
import type { Area } from '#core/area.ts';
import { idSca_getScadAuto } from '#core/company/automatic-deadlines.ts';
import { importaAgenti } from '#database/flags.ts';
import { documentArea } from '#documents/exchange/area.ts';
import { questionnaireArea } from '#questionnaires/area.ts';
import { idS_eseguiRubr } from './contacts.ts';

export const areas: readonly Area[] = [
  {
    code: '_RUBR', label: 'mob.G_Rubrica', tag: 'RubrSync', modules: ['_RUBR'], section: 'sog',
    button: { id: 'idButton', label: 'mob.G_Rubrica', done: 'mob.G_SyncRubrTerminata' },
    run: idS_eseguiRubr,
    async forget(_, company) {
      importaAgenti.value = importaAgenti.value.filter((id) => Number(id) !== company);
    },
  },
  {
    code: '_GIRI', label: 'mob.G_SyncGiriVisite', tag: 'GVIS', modules: ['_GIRI'],
    button: { id: 'idSyncGiriVisite', label: 'mob.G_SyncGiriVisite' },
    run: giri_syncGiriVisitePerDitta,
  },
  {
    code: '_SURF', label: 'mob.G_Scadenze', tag: 'Scadenze', modules: ['_SURF'], section: 'appver',
    button: { id: 'idImpScadenze', label: () => (idSca_getScadAuto() ? 'mob.G_Scadenze' : 'mob.G_ScadenzeManuale') },
    isAutomatic: idSca_getScadAuto,
    run: idSca_syncScadenze,
  },
  ...articleAreas,
  stockArea,
  {
    code: '_COHV', label: 'mob.G_Contratti', tag: 'ContrSync', modules: ['_COHV'],
    button: { id: 'idImpContrattiHlv', label: 'mob.G_Contratti', done: 'mob.G_SyncContrattiTerminata' },
    run: idContHlv_syncDatiContratti,
  },
  {
    code: '_PRCR', label: 'mob.G_Pratiche', tag: 'PRA', modules: ['_PRCR'], section: 'pra', mayFail: true,
    button: { id: 'idImpPratiche', label: 'mob.G_Pratiche', done: 'mob.G_SyncPraticheTerminata' },
    run: (db, company, since) => idPra_syncPratiche(db, company, { since }),
  },
  questionnaireArea,
  documentArea,
];
