// Files that the back office asks the user for.
import { perDevice, type Calls } from '../call.ts';

interface Request { readonly id: number; readonly info: string; readonly type: object }

const open = perDevice((): Request[] => [
  { id: 4401, info: 'Foto della targa del furgone', type: { id_tipo_allegato: 71, area_all: 'PERS', estensioni: 'jpg, png', dim_max: 5_000_000, dimensione_max: 5000, ottimizza_img: 'S' } },
  { id: 4402, info: 'Attestato del corso sulla sicurezza', type: { area_all: 'PERS', estensioni: '', dim_max: null, dimensione_max: null, ottimizza_img: 'N' } },
]);

interface Sent { readonly id_richieste_allegati_app: string; readonly file?: File }

export const attachmentRequests: Calls = {
  'res/mobile/Allegati/getRichiesteAllegati': {
    root: 'allegati',
    post: (_, { uuid }) => ({
      risultato: open(uuid).map(({ id, info, type }) => ({ id_richieste_allegati_app: id, whenlog: Date.UTC(2026, 11, 1, 9), info_allegato: info, tipo_allegato: type })),
    }),
  },
  'res/mobile/Allegati/caricaAllegatoRichiesto': {
    /** The form comes twice: first without the file, so that the request can be refused at once. */
    upload: ({ id_richieste_allegati_app, file }: Sent, { uuid }) => {
      const place = open(uuid).findIndex(({ id }) => id === Number(id_richieste_allegati_app));
      if (place < 0) return 'Richiesta non trovata';
      if (file) open(uuid).splice(place, 1);
      return 'OK';
    },
  },
};
