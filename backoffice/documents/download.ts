// The calls by which devices download documents.
import { Refusal, type Caller, type Calls } from '../call.ts';
import { reference, referencesOf } from '../contacts/address-book.ts';
import { asksFor } from '../words.ts';
import { attachmentTypes, documentLists, seasons } from './configuration.ts';
import { documentIds, documentWith, isGone } from './demo.ts';
import { lastNumbers } from './sending.ts';

interface Asked {
  /** "1|0" or "1|1766448000000" for the list, and "1" for a document. */
  readonly aziende: unknown;
  /** "S" for the list of ids. */
  readonly idprope?: 'S' | 'N';
  readonly idAnag?: string;
  readonly tpAnag?: 'S' | 'P';
  readonly id_pratica_t?: number;
  /** A single document: "ic:900" by the server's id, "ie:E9:true" by that of the ERP, with or without its rows. */
  readonly idadd?: string;
}

function getDocs({ aziende, idprope, idAnag, tpAnag, id_pratica_t, idadd = '' }: Asked, who: Caller): object[] {
  if (typeof aziende !== 'string' || aziende.includes('|') !== (idprope === 'S')) throw new Refusal('Ditta non valida');
  if (idprope === 'S') return changed(who, { ...idAnag && { [tpAnag === 'P' ? 'id_prosp' : 'id_sogg']: idAnag }, ...id_pratica_t && { id_pratica_t } });
  const [, id = '', withRows] = idadd.split(':');
  const document = documentWith(who, id);
  if (!document || document.righe_note?.some(({ descr }) => asksFor('#withdrawn', descr))) return [];
  return [withRows === 'false' ? { ...document, righe: [] } : document];
}

/** The ids of the documents that have changed since a time, or of all. A minus means that the document was deleted. */
function changed(who: Caller, of: Readonly<Record<string, string | number>>): object[] {
  return [...documentIds(who)].filter(([, time]) => time >= who.since).flatMap(([id, time]): object[] => {
    const gone = isGone(who, id);
    if (gone) return who.since && time ? [{ [id.startsWith('E') ? 'ier' : 'ics']: `-${id}` }] : [];
    const document = documentWith(who, id)!;
    if (!Object.entries(of).every(([member, value]) => String(document[member as 'id_sogg']) === String(value))) return [];
    return [id.startsWith('E') ? { ics: 0, ier: id, cdo: document.cod_doc } : { ics: id, ier: 0 }];
  });
}

/** What devices need to know of each company before they exchange documents. */
const getInfoAz = (_: object, who: Caller): object[] => [1, 2].map((company) => ({
  idaz: company, ...documentLists(company),
  vsgese: JSON.stringify(seasons(company)),
  descnt: JSON.stringify([{ cod: 'ESI', des: 'Esistenza' }]),
  aree_doc: JSON.stringify(attachmentTypes),
  num: lastNumbers({ ...who, company }),
  sogrif: referencesOf(company).map((id) => reference({ ...who, company }, id)),
}));

export const documentDownload: Calls = {
  'res/mobile/RestMobile/getDocs': { root: 'redoc', get: getDocs },
  'res/mobile/RestMobile/getInfoAz': { root: 'addinfoaz', get: getInfoAz },
};
