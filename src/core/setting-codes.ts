// All settings of the app. Most come from the server: each has its code, and the value that applies when the server sends none.

/** Without a value from the server the stored setting stays. */
export const kept = undefined;
/** Without a value from the server the setting is deleted. */
const absent = null;

type Group = Readonly<Record<string, string | typeof kept | typeof absent>>;

const always = {
  nomeUtente: '', // first name of the user
  cognomeUtente: '', // surname of the user
  id_utente: '', // the user's id on the server
  APPVER: '', // newest version of the app
  APPCS: '', // colours of the app: MAR = brown
  PROSP: '', // S = prospects in filters and pickers
  '-PRPGE': '', // right: create prospects
  JSONP: 'N', // always S in a desktop browser
  versione_svn: absent, // version of the server, for its web pages
  '-DOCPR': kept, '-DOCSC': kept, '-DOCST': kept, '-LPROM': kept, // these rights come with every section, not only with that of documents
};

const company = {
  AZCOL: 'N', // S = column of colours in documents
  AZTAG: 'N',
  INST: '', // edition of the app
  KYGEO: String(import.meta.env.VITE_MAP_KEY ?? ''), // key of the map service
  RFIDB: 'N', // S = NFC tags start and stop activities
  SNDOC: 'S', // S = documents button in an event of the calendar
  FOSYN: 'N', // S = a full synchronisation every day
  RIIDK: '', // kind of resources: ind_machine…, industrial_machine… = machines
  SNORD: 'S', // S = service-order and modules buttons in an event of the calendar
};

const cases = {
  ATORC: '', // order of the list, upper case descending: S due date, P priority, D opening, N number, T title, Z due date of the step, K scheduled date
  MODAS: 'N', // S = notes may be public
  ATMAN: 'N',
  VSPIA: '', // letters: P steps and attributes of installations, T attributes of cases
  PRDMC: 'N', // S = the list shows and filters who is in charge
  PRAPI: 'N', // S = cases may be forwarded
  PRDNA: 'N', // S = whoever advances a step chooses who does the next one
  DEPRA: 'S', // S = the description is shown
  PRDTS: 'N', // date in the list: N due date, O scheduled date and time, else scheduled date
  IMS1E: 'N', // S = no spare parts on the nodes of installations
  GEIVA: 'N', // S = the VAT of spare parts may be changed, with the right MODIVA
  DPRIC: '', // codes of the depots for spare parts: 01;02
  DPRIC_DESC: '', // their names, in the same order
  DSOUT: 'N', // S = depots are managed elsewhere: no field for them
  DEPDF: 'N', // the depot that spare parts come from at first
  DEPDF_DESC: 'N',
  DEPGA: 'S', // S = no depot under warranty
  DTRIC: 'N', // date of work rows: L free, O read-only, else not after today
  PRMIA: 'N', // S = rows of cases with a workflow need the right AMRAP
  TPRIM: 'M', // U = rows of agreements, and spare parts may be added
  TPCON: 'M',
  IMCEC: 'N',
  FLGRM: 'G', // warranty: N none, G takes the row's total away
  CAFOR: '', // class of the articles for labour …
  VAFOR: '', // … and its values: A;B
  CARIC: '', // class of the spare parts …
  VARIC: '', // … and its values
  CADIA: '', // class of the articles for travel …
  VADIA: '', // … and its values
  VABIL: '', // S = travel only without a node
  RABIL: '', // S = spare parts only without a node
  FABIL: '', // S = labour only without a node
  PRASR: '',
  ARTUT: '',
  NDOPR: 'N', // S = a document gets the number of its case
  PZACC: 'S', // S = spare parts have the prices of the agreement
  '-AMRAP': 'S', // right: work on cases that follow a workflow
  '-APNPR': 'N', // right: open cases
  '-APEPR': 'N', // right: edit cases
  '-DISPO': 'N', // right: see the availability of spare parts
  PRGOR: '',
  ATCL1: '', // S = classification 1 is required
  ATCL2: '', // S = classification 2 is required
  PRAHH: '', // units of time: HH:O,MN:M (O hours, else minutes)
  IARIC: '', // S = spare parts have a field for more information
  BLDIS: '', // more spare parts than there are: B refused, S warns
  REPR2: '', // name of the printed case, without .pdf; without one nothing is printed
  I18NPRCL1: '', // what classification 1 is called
  I18NPRCL2: '', // what classification 2 is called
  DOIVA: '', // with ARIVA: rows have the VAT that the customer has for cases
  ARIVA: '',
};

const questionnaires = {
  '-AMMQU': 'N', // right: work dates and notes
  '-QVCOM': 'N', // right: questionnaires of a case
  '-QCONA': 'N', // right: questionnaires of a case
  QSTFI: 'N', // S = signed PDFs
  QNODT: 'N', // S = work date and notes in the form, with the right AMMQU
};

const integration = { SOINT: '', SOINT_ID: '' };

const documents = {
  ABPAG: 'N', // payment terms: N all, else the enabled ones, unless the user has the right PAGAM
  DAPPD: '90', // days that sent documents are kept
  DECPR: '2', // decimals of prices
  DECQT: '0', // decimals of quantities
  DECQU: '0', // decimals of quantities in the second unit
  DTCON: 'N', // S = delivery dates
  DTCLC: '0', // days from order to delivery
  PRZUM: '1',
  RFSOG: 'L',
  VEDOC: 'N', // parts of a document's number in their order: E season, N number, S suffix, as in E/N
  RAGGR: 'N', // S = equal rows become one
  SOGPR: '', // customers whose terms new prospects take over: 104,105
  ACPZ0: 'C', // rows without a price: S allowed, N refused, else ask
  TOT0: 'C', // documents without a total: S allowed, N refused, else ask
  '-DOCPR': 'N', // right: change prices
  '-DOCSC': 'N', // right: change discounts
  '-DOCST': 'N', // right: change discounts of a whole document
  '-PAGAM': 'N', // right: choose any payment terms
  '-MODIVA': 'N', // right: change VAT
  '-DIPAG': 'N',
  '-MODDEP': 'N',
  '-MODES': 'N',
  CKCON: 'N', // customers in dispute: B no new document, V ask, N no check
  CKINS: 'N', // S = open payments are checked before a new document
  FCDOC: '', // codes of the documents that are synchronised: OC,OF; none = those that the user sees
  GGBLO: '', // days that a payment may be late
  PECSC: '', // payment codes that may be late: RB,BB
  PASSS: '',
  DESAU: '', // consignee of a new document: N none, P the first, D the usual one, else the one with this code
  ORDRI: '', // order of rows: C article code, else as they were added
  ORDDO: 'C', // order of document types: D name, else code
  DISTM: '0', // minutes until stock data is too old to add articles; 0 = never
  DISAN: 'N', // S = a customer's data must be from today before it gets a document
  INBCR: 'N', // S = scanned articles may be added at once
  LSDEF: '', // price list of spare parts
  UPVRG: 'N', // S = last prices of an article may be looked up
  '-LPROM': 'N', // right: sell at promotional prices
  ALLEDOC: 'N', // S = documents have attachments
};

const articleOptions = {
  MRICO: '', // where pictures of colours are searched: letters A, V, C in their order
  ALTCO: 'N', // whether colours depend on the season
};

const articles = {
  BCODE: '', // S = barcodes have the company's own layouts
  RIARO: '', // order of articles: C code, else name
  CASCM: kept, // S = discounts by categories of customers and articles
};

const subjects = {
  MECFA: '', // who is in the address book: C customers, F suppliers
  CLSSW: 'N', // S = a customer's attributes are shown
  GINCA: 'N', // N = no collections
};

const subjectClasses = { CASCM: kept };

const stock = {
  ESIST: '', // account of the stock on hand; none = no stock
  FLDIS: 'N', // S = only available articles are listed
  CCFDA: '', // account of what will be available
  GEDEC: 'N', // S = deliveries in ten-day periods
  GEADI: 'N', // S = rows depend on what is available now and later
  CCONL: 'N', // S = the server is asked what is available
  TVDIS: '10', // minutes until the server is asked again
};

const fixedUser = { UTEFI: '' }; // who sells for the company: AGE_12_Rossi

const images = {
  IMART: '', // N = no pictures of articles
  IMCOL: '', // N = no pictures of colours
  IMONL: 'N', // S = pictures of articles are fetched when they are shown
};

const groups = {
  company, cases, questionnaires, integration, documents, articleOptions, articles, subjects, subjectClasses, stock, fixedUser, images,
} satisfies Record<string, Group>;
type GroupName = keyof typeof groups;

/** The groups of settings that belong to each section. */
const sections = {
  appver: [],
  az: ['company', 'integration', 'fixedUser', 'images'],
  pra: ['cases', 'questionnaires'],
  quest: ['questionnaires', 'integration'],
  doc: ['documents'],
  art: ['articleOptions', 'articles', 'images'],
  sog: ['subjects', 'subjectClasses'],
  maga: ['stock'],
  conthv: ['fixedUser'],
} satisfies Record<string, readonly GroupName[]>;
export type Section = keyof typeof sections;

const everything: readonly GroupName[] =
  ['company', 'cases', 'questionnaires', 'integration', 'documents', 'articleOptions', 'subjects', 'stock', 'fixedUser', 'images'];

export const groupsOf = (section?: Section): readonly GroupName[] => (section ? sections[section] : everything);

/** The groups of settings that the server sends for a section or, without a section, for all areas. */
export const settingsFor = (section?: Section): readonly Group[] => [always, ...groupsOf(section).map((name) => groups[name])];

type CodeOf<G> = G extends G ? keyof G : never;
type GivenCode = CodeOf<typeof always | typeof groups[GroupName]>;

/** Credentials: no screen sees them, and the support report doesn't contain them. */
export const secrets = ['pwd', 'pwdwhite', 'token', 'accessToken', 'refreshToken'] as const;

type OneToEight = 1 | 2 | 3 | 4 | 5 | 6 | 7 | 8;

/** Settings of companies that report work on cases. They come with a call of their own. */
export type CaseWorkCode =
  | 'NRSCR' // number of discounts of a work row: 0 to 3
  | 'DRERP' | `DRER${Exclude<OneToEight, 1>}` // codes of the documents that can be made from work rows
  | 'PRAKM' | 'MOGDR' | `APRD${OneToEight}` | `TSOI${OneToEight}`; // nothing depends on them

/** Settings that no server sends any more, but that are still stored on some devices. */
type FormerCode = 'ESIDE'; // spare parts of which there are no more than this are "perhaps" available

/** Settings that the app itself writes. */
type OwnCode =
  | 'AUTH' // S = somebody has logged in
  | 'url' | 'user' | typeof secrets[number]
  | 'LANGD' // language of the app: IT, EN, FR, DE
  | 'AGGAP' // when the app was last upgraded
  | 'ALLDEP' // the warehouses of a company, as the server lists them
  | 'scad_auto' // S = deadlines are part of the full synchronisation
  | 'DBVER_CONTHLV' // the version of the contracts' tables
  | 'CONAZ' // the firm's own quotas: option number and owner, joined by "_", as in 1:104_2:105
  | 'CANTHV' // the user's site and its town: MI_Milano
  | `cls${'art' | 'sog'}_${'all' | 'erp'}`; // the classes from the last synchronisation

export type SettingCode = GivenCode | CaseWorkCode | FormerCode | OwnCode;

/** Values by code. */
export type Settings = Readonly<Partial<Record<SettingCode, string>>>;

/** The settings of the whole app. All others from the server belong to a company. */
export const ofTheApp: readonly string[] =
  ['APPVER', 'APPCS', 'JSONP', 'versione_svn', 'INST', 'FOSYN'] satisfies GivenCode[];
