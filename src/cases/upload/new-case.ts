import { stored } from '#base/shared.ts';
import { idP_spedisciProspectToMrv } from '#contacts/prospects/send.ts';
import { callServer } from '#core/server/calls.ts';
import { unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheRRow, PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { askForCases, storeCases } from '../download/cases.ts';
import { removeCases } from '../download/purge.ts';

/** The ids that the server has given to cases of this device, by their local keys. They are kept until the server's copy has replaced the case. */
const created = stored<Readonly<Record<number, number>>>('casesCreated', {});

/** Sends a case that was made on this device, and replaces it by the server's copy. Returns its id on the server. */
export async function idPra_syncNuovaPratica(db: Sql, { id_pratica_t: local, id_pra_t_app: key, id_ditta, id_prospect }: PraticheTRow): Promise<number> {
  const company = id_ditta!;
  if (id_prospect && id_prospect < 0) await idP_spedisciProspectToMrv(db, id_prospect, company); // the case follows the prospect to its new id
  if (!created.value[key]) created.value = { ...created.value, [key]: await create(db, company, local) };
  const id = created.value[key]!;
  const delivery = await askForCases(db, company, [id]);
  await db.transaction(async (db) => {
    await storeCases(db, delivery);
    const ofStep = sql`(SELECT id_pra_r_app FROM pratiche_r WHERE id_pratica_t = ${local})`;
    const [active] = await db.select<PraticheRRow>(sql`SELECT * FROM pratiche_r WHERE id_pratica_t = ${id}`);
    if (active) await db.run(sql`UPDATE pratiche_note SET id_pra_r_app = ${active.id_pra_r_app}, id_pratica_r = ${active.id_pratiche_r} WHERE id_pra_r_app IN ${ofStep}`);
    await removeCases(db, [{ id: local, key }]);
  });
  const { [key]: _, ...others } = created.value;
  created.value = others;
  return id;
}

/** Creates the case on the server. Empty columns are left out. */
async function create(db: Sql, company: number, id: number): Promise<number> {
  const [head] = await db.select<PraticheTRow>(sql`SELECT * FROM pratiche_t WHERE id_pratica_t = ${id}`);
  const [step] = await db.select<PraticheRRow>(sql`SELECT * FROM pratiche_r WHERE id_pratica_t = ${id} ORDER BY progressivo`);
  const { id_soggetto, id_prospect, titolo, descrizione, id_impianto_t, id_cls1, id_cls2, id_risorsa, tipo, priorita, id_workflow, id_destinatario, gruppi, utenti, contatti, id_divisione } = head!;
  const pratica = {
    id_soggetto, id_prospect, titolo, descrizione, id_impianto_t, id_cls1, id_cls2, id_risorsa, tipo, priorita, id_workflow_t: id_workflow, id_destinatario, gruppi, utenti, contatti, id_divisione,
    id_utente_incaricato: step?.id_utente_incaricato, id_gruppo_lavoro: step?.id_gruppo_lavoro, id_workflow_r: step?.id_workflow_r, note: step?.note, pubblica: step?.pubblica,
  };
  const { risultato } = await callServer<{ risultato: { readonly id_pratica_t?: number | string } }>(
    db, 'res/mobile/PraticheApp/creaPratica', { aziende: String(company), pratica: Object.fromEntries(Object.entries(pratica).filter(([, value]) => value)) }, 'creapra');
  const given = Number(risultato?.id_pratica_t);
  if (!(given > 0)) throw unanswered();
  return given;
}
