// Downloads how the units of articles are converted, and the packs in which they are sold.
import { big, rounded } from '#base/amount.ts';
import { step } from '#base/failure.ts';
import { asAmount, asCode, asFlag, asId, asText, listOf, needed, recordOf, unlessZero } from '#base/reading.ts';
import { listFromServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';

const conversion = recordOf({
  ida: needed(asCode),
  /** The code of the company in its back office. */
  dit: needed(asCode),
  umd: asCode,
  uma: asCode,
  mol: asAmount,
  div: asAmount,
});

const packaging = recordOf({
  dit: needed(asCode),
  /** The ids of the pack and of its article. A pack for all articles has none. */
  idc: asId,
  ida: asId,
  /** The unit that it belongs to: V for sales, A for purchases, I for stock. */
  tpu: asCode,
  cco: needed(asCode),
  dco: asText,
  dcb: asText,
  tpc: asCode,
  cum: asCode,
  ope: asCode,
  coe: needed(asAmount),
  /** "S" if it is proposed. */
  def: asFlag,
  /** The customer, if it is for one alone. */
  ids: unlessZero,
});

const none = rounded(big(0));

const units = recordOf({
  artconv: listOf(conversion, 'ida', 'dit', 'umd', 'uma'),
  cfgconf: listOf(packaging, 'dit', 'idc', 'ida', 'tpu', 'cco', 'coe', 'ids'),
});

/** Replaces the unit conversions and packagings of a company. */
export async function idS_syncConvConf(db: Sql, company: number): Promise<void> {
  const sent = await step('CONVCONF', listFromServer(db, 'res/mobile/RestMobile/getConvConf', { aziende: String(company) }, 'convconf', listOf(units)));
  const { artconv = [], cfgconf = [] } = sent.at(-1) ?? {};
  const codes = new Set([...artconv, ...cfgconf].map(({ dit }) => dit)); // may be that of a group of companies
  await step('CONVCONF', db.transaction(async (db) => {
    const rows = sql`
      cod_ditta = (SELECT cod_ditta FROM aziende WHERE id_az_mrv = ${company})
      OR cod_ditta IN ${oneOf([...codes])} AND cod_ditta NOT IN (SELECT cod_ditta FROM aziende)`;
    await db.run(sql`DELETE FROM art_conv_um WHERE ${rows}`);
    await db.run(sql`DELETE FROM confezioni WHERE ${rows}`);
    await insert(db, 'art_conv_um', artconv.map(({ ida, dit, umd = '', uma = '', mol = none, div = none }) =>
      ({ id_articolo: ida, cod_ditta: dit, um_da: umd, um_a: uma, moltiplicatore: mol, divisore: div })));
    await insert(db, 'confezioni', cfgconf.map(({ dit, ida = '', idc = '', tpu = '', cco, dco = '', dcb = '', tpc, cum = '', ope, coe, def = 'N', ids }) => ({
      cod_ditta: dit, id_art_conf: ida && idc, id_articolo: ida, tp_um_mov: tpu, cod_conf: cco, des_conf: dco, des_breve_conf: dcb, tp_conf: tpc,
      cod_um: cum, operatore: ope, coefficiente: coe, sn_default: def, id_soggetto: ids,
    })));
  }));
}
