import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import { idO_getNextNumeroDoc, takeNumber } from '#core/counters.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Sql } from '#database/database.ts';
import { deleteFiles, type StoredFile } from '#database/delete-files.ts';
import { insert, type NewRow } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { isBought, USUAL_PLACE, type ContractData, type QuotaRow } from '../rules/contract.ts';
import { contractNumber, counterOf, readNumber } from '../rules/number.ts';
import { storedResidence } from '../rules/parties.ts';
import { DOCUMENTS } from '../rules/road.ts';
import { photoFolder, photoNames, signedFolder } from './folders.ts';

/** The columns that are stored as they are. An empty text is stored as none. */
const fields = [
  'dt_ord', 'suff', 'hotel', 'hotel_perm', 'cod_doc', 'operazione', 'tipo_vendita', 'cod_pag', 'id_intest', 'tp_intest', 'id_sogfat', 'tp_sogfat',
  'dt_nasc_intest', 'profes_intest', 'luogo_nasc_intest', 'prov_nasc_intest',
  'tipo_doc_id_intest', 'tipo_doc_id_sogfat', 'num_doc_id_intest', 'num_doc_id_sogfat', 'rilasc_doc_id_intest', 'rilasc_doc_id_sogfat',
  'dt_ril_doc_id_intest', 'dt_ril_doc_id_sogfat', 'iban', 'dban', 'swift', 'agenzia', 'indir_banca', 'note_riepilogative',
] as const;
/** The answers, which are "N" until they are given. */
const answers = ['informativa1', 'informativa2', 'informativa3', 'taa_con_rid', 'risc_bonifico', 'patto_riacq', 'promo_SN', 'perm_mod_sn'] as const;
const amounts = ['p_sco1', 'p_sco2', 'tot_imp'] as const;

const headerOf = (contract: ContractData): NewRow<'contratti_hlv'> => ({
  id_ditta: getIdDitta(), step: contract.step ?? 1, stato: contract.stato || 'N', luogo: contract.luogo || USUAL_PLACE, nr_doc_web: contract.nr_doc_web ?? '',
  ...storedResidence(contract),
  ...Object.fromEntries([
    ...fields.map((field) => [field, contract[field] || null]),
    ...answers.map((field) => [field, contract[field] || 'N']),
    ...amounts.map((field) => [field, contract[field] ?? 0]),
  ]) as object,
});

function rowOf(id_testa_app: number, quota: QuotaRow): NewRow<'contratti_hlv_r'> {
  const { tipo_riga, id_articolo, qta, cod_art, data_inizio_per, data_fine_per, millesimi, note, p1, p2, p3, imponib_immob, proprietario, intestatario } = quota;
  const { posti_letto, des_tipo_suite, prezzo_alberghiero, num_contr_perm, tot_contr_perm, risol_contr_perm, data_contr_perm, prezzo_abbattuto } = quota;
  return {
    id_testa_app, tipo_riga, id_articolo, qta, cod_art, data_inizio_per, data_fine_per, millesimi, note, unitario: quota.prezzo, p1, p2, p3, imponib_immob,
    proprietario, intestatario, posti_letto, des_tipo_suite, prezzo_alberghiero,
    ...(isBought(quota) ? { patto_riacq: quota.patto_riacq || 'N' } : {
      num_contr_perm: num_contr_perm || null, tot_contr_perm, risol_contr_perm: risol_contr_perm || null, data_contr_perm: data_contr_perm || null, prezzo_abbattuto,
    }),
  };
}

/** The photos of parties that a contract no longer has. */
async function needlessPhotos({ id_app, photos }: ContractData): Promise<StoredFile[]> {
  const stored = id_app && photos ? await photoNames(id_app) : [];
  return stored.filter((name) => !photos!.includes(name)).map((name) => `data/${photoFolder(id_app!)}/${name}` as const);
}

/** Stores a contract with its quotas and its payment plan, and returns it with its id and number. */
export async function idContHlv_salvaContratto(db: Sql, given: ContractData): Promise<ContractData> {
  const needless = await needlessPhotos(given);
  return step('0', db.transaction(async (db) => {
    const contract = await numbered(db, given);
    const device = Number(deviceNumber.value) || null;
    const id = contract.id_app
      ?? (await db.select<{ id: number }>(sql`INSERT INTO contratti_hlv (id_mob_crea) VALUES (${device}) RETURNING id_app AS id`))[0]!.id;
    const header = { ...headerOf(contract), ...(contract.id_app && { id_mob_mod: device }) };
    await db.runMany(`UPDATE contratti_hlv SET ${Object.keys(header).map((column) => `${column} = ?`).join()} WHERE id_app = ?`, [[...Object.values(header), id]]);
    await removeParts(db, id);
    await insert(db, 'contratti_hlv_r', [...contract.righeAcq, ...contract.righeVen].map((quota) => rowOf(id, quota)));
    await insert(db, 'pagamenti_piano', (contract.righePag ?? []).map(({ iscad, dscadmilli, cod_tp_pag, sn_acconto = 'N' }) =>
      ({ id_contr: id, importo: iscad, data_importo: dscadmilli, cod_tipo_pag: cod_tp_pag, sn_acconto, whenlog: Date.now() })));
    await deleteFiles(db, needless);
    return { ...contract, id_app: id };
  }), 'mob.Cohv_ErroreSalvataggio');
}

/** The contract with a number. It gets one as soon as its hotel and operation are known, and keeps it. */
async function numbered(db: Sql, contract: ContractData): Promise<ContractData> {
  const { nr_doc_web, cod_contratto } = contract;
  if (nr_doc_web || !cod_contratto) return contract;
  if (!deviceNumber.value) throw new Failure(text('mob.G_NoDeviceNumber')); // contracts of two devices would have the same number
  const year = new Date().getFullYear();
  const counter = { ...counterOf(getIdDitta(), cod_contratto, year), first: await nextCount(db, year) };
  return { ...contract, nr_doc_web: contractNumber(deviceNumber.value, year, await takeNumber(db, counter)) };
}

/**
 * The count after all those that this device has given in a year. Contracts of every kind, also those of another company, can have the same folder and the
 * same reference for direct debits but for their number. A deleted one may be signed: only the counter of its kind still knows it.
 */
async function nextCount(db: Sql, year: number): Promise<number> {
  const contracts = await db.select<{ number: string }>(sql`
    SELECT nr_doc_web AS number FROM contratti_hlv WHERE nr_doc_web LIKE ${`${contractNumber(deviceNumber.value, year, 0).slice(0, -3)}%`}`);
  const kinds = await db.select<{ code: string }>(sql`SELECT DISTINCT cod_contratto AS code FROM per_hlv_matrice WHERE cod_contratto IS NOT NULL`);
  const next = await Promise.all(kinds.map(({ code }) => idO_getNextNumeroDoc(db, counterOf(getIdDitta(), code, year))));
  return Math.max(0, ...next, ...contracts.map(({ number }) => readNumber(number, deviceNumber.value).count + 1));
}

/** Deletes a contract with its documents, and with the photos of its parties' documents. Until its documents are made, a folder with its name is that of another contract. */
export async function deleteContract(db: Sql, contract: Pick<ContractData, 'id_app' | 'step' | 'suff' | 'nr_doc_web' | 'cod_doc' | 'operazione'>): Promise<void> {
  const id = contract.id_app!;
  await db.transaction(async (db) => {
    await removeParts(db, id);
    await db.run(sql`DELETE FROM contratti_hlv WHERE id_app = ${id}`);
    await deleteFiles(db, [`data/${photoFolder(id)}`]);
    if (contract.suff || (contract.step ?? 1) >= DOCUMENTS) await deleteFiles(db, [`documents/${signedFolder(contract)}`]);
  });
}

async function removeParts(db: Sql, id: number): Promise<void> {
  await db.run(sql`DELETE FROM contratti_hlv_r WHERE id_testa_app = ${id}`);
  await db.run(sql`DELETE FROM pagamenti_piano WHERE id_contr = ${id}`);
}
