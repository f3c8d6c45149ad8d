// Downloads how the units of articles are converted, and the packs in which they are sold.
import type { Amount } from '#base/amount.ts';
import { step } from '#base/failure.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { listFromServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';

interface Conversion {
  readonly ida: string;
  /** The code of the company in its back office. */
  readonly dit: string;
  readonly umd: string;
  readonly uma: string;
  readonly mol: Amount;
  readonly div: Amount;
}

interface Packaging {
  readonly dit: string;
  /** The ids of the pack and of its article. A pack for all articles has none. */
  readonly idc?: string;
  readonly ida?: string;
  /** The unit that it belongs to: V for sales, A for purchases, I for stock. */
  readonly tpu?: string;
  readonly cco: string;
  readonly dco: string;
  readonly dcb?: string;
  readonly tpc: string;
  readonly cum?: string;
  readonly ope: string;
  readonly coe: Amount;
  /** "S" if it is proposed. */
  readonly def?: string;
  /** The customer, if it is for one alone. */
  readonly ids?: string | number;
}

interface Units { readonly artconv?: readonly Conversion[]; readonly cfgconf?: readonly Packaging[] }

/** Replaces the unit conversions and packagings of a company. */
export async function idS_syncConvConf(db: Sql, company: number): Promise<void> {
  const sent = await step('CONVCONF', listFromServer<Units>(db, 'res/mobile/RestMobile/getConvConf', { aziende: String(company) }, 'convconf'));
  const { artconv = [], cfgconf = [] } = sent.at(-1) ?? {};
  const codes = new Set([...artconv, ...cfgconf].map(({ dit }) => dit)); // may be that of a group of companies
  await step('CONVCONF', db.transaction(async (db) => {
    const rows = sql`
      cod_ditta = (SELECT cod_ditta FROM aziende WHERE id_az_mrv = ${company})
      OR cod_ditta IN ${oneOf([...codes])} AND cod_ditta NOT IN (SELECT cod_ditta FROM aziende)`;
    await db.run(sql`DELETE FROM art_conv_um WHERE ${rows}`);
    await db.run(sql`DELETE FROM confezioni WHERE ${rows}`);
    await insert(db, 'art_conv_um', lastOfEach(artconv, ({ ida, dit, umd, uma }) => [ida, dit, umd, uma].join()).map(({ ida, dit, umd, uma, mol, div }) =>
      ({ id_articolo: String(ida), cod_ditta: dit, um_da: umd, um_a: uma, moltiplicatore: mol, divisore: div })));
    await insert(db, 'confezioni', lastOfEach(cfgconf, (pack) => JSON.stringify(pack)).map((pack) => ({
      cod_ditta: pack.dit, id_art_conf: pack.ida ? pack.idc ?? '' : '', id_articolo: pack.ida ?? '', tp_um_mov: pack.tpu ?? '',
      cod_conf: pack.cco, des_conf: pack.dco, des_breve_conf: pack.dcb ?? '', tp_conf: pack.tpc, cod_um: pack.cum ?? '',
      operatore: pack.ope, coefficiente: pack.coe, sn_default: pack.def || 'N', id_soggetto: pack.ids ? Number(pack.ids) : null,
    })));
  }));
}
