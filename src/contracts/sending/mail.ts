// The mail with the documents of a contract, which the user sends himself.
import { big, type Amount } from '#base/amount.ts';
import { step } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { countryOf } from '#contacts/prospects/rules/entry.ts';
import type { Sql } from '#database/database.ts';
import type { VsgAnasogRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { composeMail } from '#device/compose-mail.ts';
import type { ContractData } from '../rules/contract.ts';
import { partyOf } from '../saved/load.ts';
import { filesOf } from './files.ts';
import { END, RULE } from './notes.ts';

/** Opens a mail with all files of a contract. If the user wants it, its text has the notes and what the agent earns. */
export async function mailContract(db: Sql, contract: ContractData, { withNotes, notes }: { withNotes: boolean; notes?: string }): Promise<void> {
  const { nr_doc_web, cod_doc, operazione } = contract;
  const body = withNotes ? await bodyOf(db, contract, notes) : '';
  await composeMail({ subject: `Invio contratto:${nr_doc_web} - ${cod_doc || operazione}`, body, files: await filesOf(contract) });
}

async function bodyOf(db: Sql, contract: ContractData, notes?: string): Promise<string> {
  const { note_riepilogative, cod_pag, premio_age_operazione, sco_pag_SN, tp_intest, id_intest, tp_sogfat, id_sogfat } = contract;
  const [payment] = await db.select<{ bonus: Amount | null }>(sql`
    SELECT perc_premio_age AS bonus FROM per_hlv_pag WHERE cod_pag = ${cod_pag ?? null} AND ${sco_pag_SN ?? null} = 'S'`);
  const bonus = (label: TextKey, percent: Amount | null = null): string => `${END}${text(label)} : ${big(percent).toString()} % `;
  const party = async (label: TextKey, kind?: string | null, id?: string | null): Promise<string> => {
    const block = await idContrHlv_estraiAnagrafica(db, kind ?? null, id ?? null);
    return block && `${END}${text(label)}${END}${block}`;
  };
  return [
    notes === undefined ? note_riepilogative ?? '' : `${END}${RULE}${END}${notes}`, bonus('mob.Cohv_PremioAgentePerOperazione', premio_age_operazione),
    payment ? bonus('mob.Cohv_PremioAgentePerPagamento', payment.bonus) : '', END,
    await party('mob.Cohv_Intestatario', tp_intest, id_intest), await party('mob.Cohv_SoggettoFatturazione', tp_sogfat, id_sogfat),
  ].join('');
}

/** The data of a party that were corrected on this device, so that the back office can correct them, too. Otherwise an empty text. */
async function idContrHlv_estraiAnagrafica(db: Sql, kind: string | null, id: string | null): Promise<string> {
  const person = await step('getAnag', partyOf(db, kind, id));
  return person?.modificato === 1 ? dataOf(person).map(([label, value]) => `${label} : ${value ?? ''} `).join(END) : '';
}

const dataOf = (person: VsgAnasogRow): (readonly [label: string, value: string | null])[] => [
  [text('mob.Cohv_CognomeNome'), person.rag_soc_ric], [text('mob.CD_Addr'), person.indirizzo],
  [text('mob.CD_Localita'), person.localita], [text('mob.Rub_naz'), countryOf(person)],
  [text('mob.CD_Prov'), person.provincia], [text('mob.CD_PIva'), person.piva], [text('mob.Rub_Cod_Fiscale'), person.cod_fisc],
  [`${text('mob.CD_Email')} 1`, person.email], [`${text('mob.CD_Email')} 2`, person.email2],
  [`${text('mob.CD_Tel')} 1`, person.tel], [`${text('mob.CD_Tel')} 2`, person.tel2],
  [text('mob.CD_Cell'), person.cell], [text('mob.Rub_IBAN'), person.iban], [text('mob.Cohv_CAP'), person.cap],
  ...(person.tipo === 'S' ? [[text('mob.Cohv_NomeBanca'), person.dban] as const] : []),
];
