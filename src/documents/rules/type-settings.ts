// What a document takes over from its type.
import type { DocumentType } from '../configuration.ts';
import type { DocumentHeader, TypeSettings } from '../header.ts';

type FromType = Omit<TypeSettings, 'decadi_attive'> & Pick<DocumentHeader, 'des_doc' | 'tp_num' | 'cod_num' | 'depositi' | 'listDoc' | 'template'>;

/** The settings of a type, with the values that apply where the back office has sent none. The type itself is missing if the company no longer uses it. */
export const settingsOf = (code: string, type: Partial<DocumentType> = {}): FromType => ({
  des_doc: type.des ?? `(Cod Doc non trovato - ${code})`,
  tp_num: type.tp_num ?? 'E',
  cod_num: type.cod_num ?? null,
  depositi: (type.cod_dep_abil ?? []).map(({ cod, desc }) => ({ cod, desc: desc || cod })),
  listDoc: type.id_list_doc ?? null,
  template: type.tmpl ?? [],
  GUMIS: type.gumis ?? '',
  TRECONF: type.treconf ?? '',
  tp_art_conf: type.tp_art_conf ?? '',
  tp_d_listino: type.tp_d_listino ?? '',
  dataKiller: type.dt_kill || null,
  DTCLC: type.dtclc ?? 0,
  DTPIN: type.dtpin ?? 'AC',
  CDEST: type.cdest ?? 'N',
  NOTEI: type.notei ?? '',
  DTNOW: type.dtnow ?? 'N',
  GERES: type.geres ?? 'N',
  GESCO: type.gesco ?? 0,
  LPROM: type.lprom ?? null,
  GEARO: type.gearo ?? '',
  VICOS: type.vicos ?? 'N',
  VIPRZ: type.viprz ?? 'S',
  TREIVA: type.treiva ?? '',
  TRECIVA: type.treciva ?? '',
  AHUPV: type.ahupv ?? 'N',
  TPFIR: type.tpfir ?? 'L',
  NFIRE: type.nfire ?? '',
  appdf: type.appdf ?? '',
  sn_cfg_stampa: type.sn_cfg_stampa ?? 'N',
});
