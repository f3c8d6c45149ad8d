// Makes a reply as untidy as that of a server whose data is twenty years old.
import type { Switches } from './switches.ts';

type Members = Readonly<Record<string, unknown>>;

const isRecord = (value: unknown): value is Members => typeof value === 'object' && value !== null && !Array.isArray(value);

/** Changes each record of a reply, the innermost first, also those in texts that contain JSON. */
function eachRecord(value: unknown, change: (record: Members) => Members): unknown {
  if (typeof value === 'string' && /^\s*[[{]/.test(value)) return JSON.stringify(eachRecord(JSON.parse(value), change));
  if (Array.isArray(value)) return value.map((one) => eachRecord(one, change));
  if (!isRecord(value)) return value;
  return change(Object.fromEntries(Object.entries(value).map(([member, inner]) => [member, eachRecord(inner, change)])));
}

/** Members that are sent also when they are empty, by the names of the calls. Without them the reply would say something else. */
const alwaysSent: Readonly<Record<string, readonly string[]>> = {
  getGirovisiteSync: ['risultato'], // an empty round is not one whose stops are unknown
  getDitteUtente: [
    'imart', 'imcol', 'sndoc', 'snord', 'depra', 'depga', 'pzacc', 'amrap', 'flgrm', 'acpz0', 'tot0', 'desau', 'decpr', 'dappd', 'tvdis', 'ggblo', // without a value these settings aren't "N" or 0
    'tiposart', 'tipossog', // "N" for a class of numbers
    'ppr', 'sve', 'avsn', 'opr', 'mpr', // without them contracts can need a trade-in, and have other prices and discounts
    'prv', 'viprz', // without them documents can be provisional, and show prices
  ],
  getInfoAz: ['prv', 'viprz'],
  getAddInfoPost: ['iddest'], // a customer that comes without the list keeps its consignees
  syncRubrica: ['contatti'], // and its contact persons
  syncArticoli: ['vsn', 'ordsn', 'sn_magazzino'], // without these an article is shown and in stock, and a colour can always be ordered
  getArts: ['vsn', 'ordsn', 'sn_magazzino', 'tipo'],
  GetCatalogs: ['vsn', 'ordsn', 'sn_magazzino', 'tpcls'],
  getMagDisp: ['righe'], // nothing is in stock
  getImpiantoByIdPratica: ['IMPGE'], // "N" for a part that has a history
  getPassiByIdPratica: ['area'], // "N" for a note
  getQuestionari: ['risultato', 'workflow', 'vedi_qst_note', 'vedi_btn_all', 'sn_upload', 'tipo_relaz'], // "N" for an attribute with several values; without the others all stays or is allowed
  getCfgAttivita: ['GEATT', 'ATATT', 'ATESI', 'ATCAE'], // "N" hides something, or lets it be empty
  getEventi: ['tpOra'], // "N" for a day without times
  getDettaglioEvento: ['orario'],
  getCfgPlanning: ['cod', 'TMPPM'], // there are reminders also with 0
  getUteRisPerFiltroPlan: ['what_can_see'], // without it a calendar is the user's own
  getCfgRisorse: ['tipo_dato', 'tipo_relaz', 'MDVAL'], // "N" for numbers, and for an attribute with several values
  ricercaRisorse: ['risultato'], // nothing is found
  ricercaAttributi: ['risultato'],
};

const isEmpty = (value: unknown): boolean => [null, '', 0, 'N'].includes(value as null) || (Array.isArray(value) && value.length === 0);
/** Members that are named after an id or code belong to a list, which says something about each. */
const isName = (member: string): boolean => /^[a-z_]/i.test(member);

const bare = (call: string) => (record: Members): Members =>
  Object.fromEntries(Object.entries(record).filter(([member, value]) => !isEmpty(value) || !isName(member) || alwaysSent[call]?.includes(member)));

const zeros = (record: Members): Members => Object.fromEntries(Object.entries(record).map(([member, value]) =>
  [member, value === null || (value === '' && member.startsWith('id')) ? 0 : value]));

function otherwise(value: unknown): unknown {
  if (typeof value === 'number') return String(value);
  if (typeof value !== 'string') return value;
  if (/^(0|[1-9]\d{0,14})$/.test(value)) return Number(value);
  return /^[A-Z0-9_./-]{1,8}$/.test(value) ? `${value} ` : value;
}

const typedOtherwise = (record: Members): Members => Object.fromEntries(Object.entries(record).map(([member, value]) =>
  [member, Array.isArray(value) ? value.map(otherwise) : otherwise(value)]));

/** In these lists a record without its first member is not a broken one: an article without a season is sold in each. */
const withoutKeys = ['artord'];

/** Unknown members in each record, and in each list first a record of which nothing can be read, and one that comes again later. */
function talkative(record: Members): Members {
  const withOdd = Object.entries(record).map(([member, value]) => [member, Array.isArray(value) && isRecord(value[0]) && !withoutKeys.includes(member) ? [...oddOnes(value[0]), ...value as unknown[]] : value]);
  return { ...Object.fromEntries(withOdd) as Members, ...(Object.keys(record).every(isName) && { novita: 'n.d.', altro: { novita: 1 } }) };
}

function oddOnes(first: Members): Members[] {
  const others = Object.entries(first).slice(1).filter(([member]) => !member.startsWith('errmsg')); // an error text would refuse the whole call
  const broken = others.map(([member, value]) => [member, typeof value === 'string' ? value.repeat(5000 / (value.length + 1)) : 'n.d.']);
  return [Object.fromEntries(broken) as Members, first];
}

/** Changes a reply as the switches in the address of its call say. */
export async function untidy(response: Response, { isOn, path }: Pick<Switches, 'isOn' | 'path'>): Promise<Response> {
  const changes = [isOn('bare') && bare(path.split('/').at(-1)!), isOn('zeros') && zeros, isOn('otherwise') && typedOtherwise, isOn('talkative') && talkative].filter((change) => change !== false);
  if (changes.length === 0 || response.headers.get('content-type') !== 'application/json') return response;
  return Response.json(changes.reduce(eachRecord, await response.json()));
}
