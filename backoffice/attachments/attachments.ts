// Attachments of cases, events and articles, the printed event, and its forms.
import { perDevice, type Area, type Calls, type Caller } from '../call.ts';
import { pdf, picture } from '../files.ts';
import { attachmentRequests } from './requests.ts';
import { printsToSign } from './signed.ts';
import { addedTo, change, keep, listed, type FileOwner, type OwnerField, type Upload } from './store.ts';

const types = { 1: 'Foto', 2: 'Documenti', 11: 'Foto', 12: 'Documenti', 31: 'Foto', 32: 'Verbali', 51: 'Schede tecniche' };

/** What the server has from the beginning. */
const first: Partial<Record<OwnerField, readonly (readonly [type: number, name: string, desc: string])[]>> = {
  id_pratica_t: [[1, 'quadro.png', 'Quadro di manovra'], [1, 'porta.png', 'Porta di piano 3'], [2, 'verbale.pdf', 'Verbale di verifica periodica']],
  id_evento: [[31, 'cabina.png', 'Cabina'], [32, 'verbale.pdf', 'Verbale del sopralluogo']],
  id_art: [[51, 'scheda tecnica.pdf', 'Scheda tecnica'], [51, 'montaggio.png', 'Schema di montaggio']],
};

const filled = perDevice(() => new Set<string>());

function attachmentsOf(who: Caller, owner: FileOwner): object {
  const key = `${owner.field} ${owner.id}`;
  if (!filled(who.uuid).has(key)) {
    for (const [type, filename, desc] of first[owner.field] ?? []) {
      const isPicture = filename.endsWith('png');
      const file = new File([new Uint8Array(isPicture ? picture(key + filename) : pdf(desc))], filename, { type: isPicture ? 'image/png' : 'application/pdf' });
      keep(who, owner, { file, filename, desc, area_allegato: String(type) });
    }
    filled(who.uuid).add(key);
  }
  return { risultato: listed(who, addedTo(who, owner), types) };
}

type Ids = Readonly<Record<string, string | number>>;

/** Lists the attachments of something whose id is in this field of the call. */
const list = (root: string, sent: string, field: OwnerField) => ({ root, post: (ids: Ids, who: Caller) => attachmentsOf(who, { field, id: Number(ids[sent]) }) });

/** Stores a file for the thing that the form names. A file of a step is among those of its case. */
const upload = (...fields: readonly OwnerField[]) => ({
  upload: (sent: Upload & Ids, who: Caller) => {
    const field = fields.find((one) => sent[one])!;
    attachmentsOf(who, { field, id: Number(sent[field]) });
    keep(who, { field, id: Number(sent[field]) }, sent);
    return 'OK';
  },
});

const changes = (place: string): Calls => ({
  [`res/mobile/${place}/eliminaAllegato`]: { root: 'del_all', post: change(() => undefined) },
  [`res/mobile/${place}/modificaAllegato`]: { root: 'mod_all', post: change((file, { nome: name, descrizione: desc }) => ({ ...file, name, desc })) },
});

const calls: Calls = {
  'res/mobile/PraticheApp/getAllegatiByIdPratica': list('all_pra', 'id_pra', 'id_pratica_t'),
  'res/mobile/PraticheApp/uploadAllegatoPratiche': upload('id_pratica_t', 'id_pratica_r'),
  'res/mobile/Planning/getAllegatiByIdEvento': list('all_eve', 'id_evento', 'id_evento'),
  'res/mobile/Planning/uploadAllegatoEvento': upload('id_evento'),
  'res/mobile/Articoli/getAllegatiByIdArticolo': list('all_art', 'id_art', 'id_art'),
  'res/mobile/Planning/getStampaEvento': { root: 'stampa_eve', post: ({ id_eve }: { id_eve: number }) => ({ risultato: `stampe/Evento ${id_eve}.pdf` }) },
  'res/mobile/Impianti/uploadModuloFirmato': upload('id_pratica_t'),
  'res/mobile/Impianti/getFileImpianti': {
    root: 'imp_file',
    post: ({ id_eve }: { id_eve: number }) => ({
      risultato: ['modulo_1', 'modulo_2', 'modulo_3'].map((name) => `stampe/${id_eve}/${name}.pdf`), aree: [{ id_tipo: 2, desc: 'Documenti', dimmax: 10_000, esten: 'pdf', filtro: null, sn_upload: 'S' }],
    }),
  },
};

export const attachments: Area = { calls: [calls, changes('PraticheApp'), changes('Planning'), attachmentRequests, printsToSign], companies: [{ modules: ['_CAAL'] }, {}] };

/** A printed event or document, or a form. */
export const printed = (path: string): Response | undefined =>
  (path.startsWith('stampe/') ? new Response(new Uint8Array(pdf(decodeURIComponent(path.slice('stampe/'.length)))), { headers: { 'content-type': 'application/pdf' } }) : undefined);
