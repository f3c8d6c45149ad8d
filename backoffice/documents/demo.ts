// The documents of the demo companies: orders that agents have sent, and documents of the ERP.
import type { DocumentRecord, RowRecord } from '../../src/documents/storage/record.ts';
import { article } from '../articles/demo.ts';
import type { Who } from '../call.ts';
import { changeable } from '../changes.ts';
import { customers } from '../contacts/people.ts';
import { DAY, today } from '../days.ts';
import { Random } from '../random.ts';
import { payments, seasons, vatId } from './configuration.ts';
import { odd, type Plain } from './odd.ts';

const changes = changeable<DocumentRecord>();

/**
 * Changes, adds or removes a document by its server id, or by its ERP id if it has no other: `changeDocument(who, '900', { fields: { cod_pag: 'CONT' } })`.
 * Other devices don't see the change.
 */
export const changeDocument = changes.change;

const FIRST = 901;
const count = { small: 40, large: 10_000 };
/** The odd documents follow the others. */
const firstOdd = ({ company, size }: Who): number => (company === 1 ? count[size] : 10);
const countOf = (who: Who): number => firstOdd(who) + odd(who.company).length;

/** Every third document comes from the ERP. */
const idOf = (number: number): string => (number % 3 === 2 ? `E${FIRST + number}` : String(FIRST + number));
const numberOf = (id: string): number => Number(id.replace('E', '')) - FIRST;
const isFromStart = (who: Who, id: string): boolean => numberOf(id) >= 0 && numberOf(id) < countOf(who) && idOf(numberOf(id)) === id;

/** The ids of all documents with the time of their last change. It is 0 if there was none since the demo began. */
export function documentIds(who: Who): Map<string, number> {
  const ids = new Map(Array.from({ length: countOf(who) }, (_, number) => [idOf(number), 0]));
  for (const [id, time] of changes.times(who)) ids.set(id, time);
  return ids;
}

export const isGone = (who: Who, id: string): boolean => changes.isGone(who, id);

export const documentWith = (who: Who, id: string): DocumentRecord | undefined => changes.now(who, id, isFromStart(who, id) ? make(who, id) : undefined);

function make(who: Who, id: string): DocumentRecord {
  const { company } = who;
  const number = numberOf(id);
  const own = odd(company)[number - firstOdd(who)];
  const random = new Random('document', company, id);
  const [cod_pag, des_pag] = random.of(payments);
  const righe = own?.righe ?? Array.from({ length: who.size === 'large' ? 30 : 1 + random.below(5) }, (_, i) => makeRow(who, random, FIRST + number * 100 + i));
  const total = righe.reduce((sum, { qta = 0, qta2 = 0, unitario = 0, tp_prezzo }) => sum + Number(tp_prezzo === 'S' ? qta2 : qta) * Number(unitario), 0);
  const isErp = id.startsWith('E');
  const dt_ord = today() - (own ? 80 : random.below(80)) * DAY;
  return {
    id_mrv: isErp ? 0 : Number(id), id_doc_erp: isErp ? id : '0', id_ditta: company, id_prosp: 0, id_sogg: String(101 + random.below(customers[who.size] / (company === 1 ? 1 : 20))),
    cod_doc: isErp ? random.of(['OC', 'FT']) : 'ORD', nr_doc_web: isErp ? 0 : 7 + number, nr_doc_erp: isErp ? 5000 + number : 0, suff: '', dt_ord,
    dt_cons: dt_ord + 10 * DAY, id_ese_stag: String(seasons(company)[0]!.ide), ese_doc_erp: seasons(company)[0]!.idi, cod_pag, des_pag,
    id_dest: '0', id_iva: vatId(company, '22'), cod_dep: '01', stato: 'C', st_eva: random.of(['E', 'N', 'P']), id_mob_crea: isErp ? 0 : 99, // a device of another agent
    tot_imp: total, tot_iva: total * 22 / 100, whenlog: dt_ord, righe, righe_note: number % 4 ? [] : [{ tipo: '', descr: 'Consegnare al mattino' }], ...own,
  } satisfies Plain<DocumentRecord> as unknown as DocumentRecord;
}

function makeRow(who: Who, random: Random, id_rigo_mrv: number): Plain<RowRecord> {
  const id_articolo = String(1001 + random.below(90));
  const { cda, uve, car = [], tag = [] } = article(who, id_articolo) ?? {};
  const qta = 1 + random.below(20);
  return {
    id_rigo_mrv, id_articolo, cod_art: cda, tipo_r: 'A', cod_um: uve, qta, unitario: 5 + random.below(90), id_iva: vatId(who.company, '22'), tp_movimento: 'N', tp_prezzo: 'P', cod_dep: '01',
    id_colore: car[0]?.idc, taglie: tag.slice(0, 1).map(({ idt }) => ({ id_r_tg_mrv: id_rigo_mrv, id_taglia: idt, qta, unitario: 0 })),
  };
}
