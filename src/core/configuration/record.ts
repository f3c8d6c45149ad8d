import { asAmount, asCode, asId, asNumber, asSent, asText, jsonOf, listOf, needed, recordOf, unlessZero, type Read, type Reader } from '#base/reading.ts';
import { kept, ofTheApp, settingsFor, type Section } from '../setting-codes.ts';

/** A list as JSON text. */
const asJsonList: Reader<string> = (sent, odd) => {
  const list = jsonOf(listOf(asSent))(sent, odd);
  return list && JSON.stringify(list);
};

/** Countries or provinces, which all companies share. One that has none leaves them to the others. */
const asPlaces: Reader<unknown> = (sent) => (Object.values(sent ?? {}).flat().length > 0 ? sent : undefined);

/** The lists that become files. Documents download some of them with a call of their own. */
export const listsForFiles = {
  idaz: needed(asNumber),
  naz: asPlaces,
  prov: asPlaces,
  cdd: asJsonList,
  iva: asJsonList,
  cdpall: asJsonList,
  cdpabi: asJsonList,
  tplmailerp: asJsonList,
  vsgese: asJsonList,
  descnt: asJsonList,
};
export type ListsForFiles = Read<ReturnType<typeof recordOf<typeof listsForFiles>>>;

/** Up to three discounts in percent, for a category of customers and one of articles. */
const categoryDiscount = recordOf({
  cod_ditta: needed(asCode),
  cat_cli: asId,
  cat_art: asId,
  scm_1: asAmount,
  scm_2: asAmount,
  scm_3: asAmount,
  data_ini: unlessZero,
  data_fin: unlessZero,
  id_listino_base: unlessZero,
});

/** The possible parts of a barcode. Each has a first and a last character. */
const barcodeParts = [
  'alter', 'colore', 'n_tag', 'd_tag', 'cod_lotto', 'qta', 'n_matricola', 'variante', 'cod_lotto2', 'commessa', 'n_rigo_prod', 'cod_fase', 'operazione',
  'cod_pack', 't_tag',
] as const;
type Places = Readonly<Record<`${typeof barcodeParts[number]}_${'in' | 'fi'}`, typeof unlessZero>>;

const barcodeLayout = recordOf({
  s_cfg_bcode: needed(asNumber),
  s_cfg_gen: asNumber,
  n_priorita: asNumber,
  lungh: asNumber,
  txt_parametri: asText,
  ...Object.fromEntries(barcodeParts.flatMap((part) => [[`${part}_in`, unlessZero], [`${part}_fi`, unlessZero]])) as Places,
});

const caseTemplate = recordOf({
  idPrecomp: needed(asNumber),
  nomePrecomp: asText,
  tipo: asCode,
  titolo: asText,
  descrizione: asText,
  priorita: unlessZero,
  idSoggetto: asId,
  idProspect: unlessZero,
  rag_soc_sog_prosp: asText,
  tipo_anag: asCode,
  des_destinatario: asText,
  idRisorsa: unlessZero,
  des_risorsa: asText,
  idImpiantoT: unlessZero,
  des_impianto_t: asText,
  id_cls1: unlessZero,
  cls1: asText,
  id_cls2: unlessZero,
  cls2: asText,
  idDivisione: unlessZero,
  des_divisione: asText,
  isWf: asCode,
  idWorkflowT: unlessZero,
  desc_workflow_t: asText,
  idWorkflowUte: unlessZero,
  rag_soc_ute_wf: asText,
  idWorkflowRIni: unlessZero,
  desc_workflow_r_ini: asText,
  inCarico: asNumber,
  idUtenteInc: unlessZero,
  idGruppoInc: unlessZero,
  rag_soc_ute_grp_inc: asText,
  gruppi: asText,
  des_gruppi: asText,
  utenti: asText,
  des_utenti: asText,
  contatti: asText,
  des_contatti: asText,
  noteIncaricato: asText,
  pubblicaNota: asCode,
  idMail_predef: unlessZero,
  idMail_tipo: asText,
});

/** A way to link two cases, described from either side. */
const caseLink = recordOf({ id_pra_coll_relaz: needed(asNumber), descriz_verso_1: needed(asText), descriz_verso_2: asText });
export type CaseLink = Read<typeof caseLink>;

/** A list, or a record with the same values. */
const valuesOf = <T>(read: Reader<readonly T[]>): Reader<readonly T[]> => (sent, odd) =>
  read(typeof sent === 'object' && sent !== null ? Object.values(sent) : sent, odd);

const lists = recordOf({
  ...listsForFiles,
  clsart: valuesOf(listOf(recordOf({ cclsart: needed(asCode), desart: asText, tiposart: asCode }), 'cclsart')),
  clssog: valuesOf(listOf(recordOf({ cclssog: needed(asCode), dessog: asText, tipossog: asCode }), 'cclssog')),
  cascm: listOf(categoryDiscount, 'cod_ditta', 'cat_cli', 'cat_art', 'data_ini', 'data_fin', 'id_listino_base'),
  cfgbcode: listOf(barcodeLayout, 's_cfg_bcode', 's_cfg_gen'),
  precompilate: listOf(caseTemplate, 'idPrecomp'),
  tipi_pra: listOf(asCode),
  coll_relaz: listOf(caseLink, 'id_pra_coll_relaz'),
  /** The icons for each area of the app, with their paths on the server. */
  imgcust: listOf(recordOf({ area: asCode, imglist: listOf(recordOf({ path: needed(asText) })) })),
});

/** The record of a company. */
export interface CompanyRecord extends Read<typeof lists> {
  /** Its members that are texts or numbers, without blanks at their ends. Most are settings, which setting-codes.ts lists. */
  readonly texts: Readonly<Record<string, string | undefined>>;
  /** What was sent, for areas with members of their own. */
  readonly sent: unknown;
}

/** Reads the record of a company. */
export const companyRecord: Reader<CompanyRecord> = (sent, odd) => {
  const record = lists(sent, odd);
  return record && { ...record, texts: textsIn(sent as object), sent };
};

const textsIn = (sent: object): CompanyRecord['texts'] => Object.fromEntries(Object.entries(sent)
  .flatMap(([member, value = '']) => (typeof value === 'object' ? [] : [[member, String(value).trim() || undefined]])));

/** The server's fields whose names are not simply the code in lower case, without "-". */
const fields: Readonly<Record<string, string>> = {
  nomeUtente: 'nomeUtente', cognomeUtente: 'cognomeUtente', PRGOR: 'progr', '-DIPAG': 'dpag', CASCM: 'cascm_pro',
  I18NPRCL1: 'I18NPRCL1', I18NPRCL2: 'I18NPRCL2',
};

/** The settings in a record that belong to a section, either those of the whole app or those of the company. Null means that the setting is deleted. */
export function settingsOf({ texts }: CompanyRecord, section: Section | undefined, owner: 'app' | 'company'): Record<string, string | null> {
  const settings: Record<string, string | null> = {};
  for (const group of settingsFor(section)) {
    for (const [code, otherwise] of Object.entries(group)) {
      const value = texts[fields[code] ?? code.replace('-', '').toLowerCase()] ?? otherwise;
      if (value !== kept && ofTheApp.includes(code) === (owner === 'app')) settings[code] = value;
    }
  }
  return settings;
}
