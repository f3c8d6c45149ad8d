// Opens activities, and starts new ones and their rows.
import { dayOf } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { ask, chooseRecord, idOrd_openConfirm } from '#ui/dialogs.ts';
import { open } from '#ui/stack.ts';
import type { ActivityEvent, ActivityHeader, ActivityRow, JobItem, RowCause } from './records.ts';
import { headerOfEvent, newHeader, onToday } from './rules/header.ts';
import { draftOf, newRow, type TagKind } from './rules/row.ts';
import { att_aggiornaStatoAttivitaSosp, runningRow } from './running.ts';
import { att_cfgAttivita, att_getAttivitaPerId, att_getCfgAttivita, att_getDettaglioAttivita } from './server.ts';

export interface OpenActivity extends ActivityHeader { readonly id_att_t: number; readonly righe: readonly ActivityRow[] }

/** The activity that is shown with its rows. */
export const att_attivitaAperta = shared<OpenActivity | null>(null);

/** Loads the rows of the shown activity, or of another one that will be shown. */
export async function att_refreshRigheAttivita(db: Sql, header: ActivityHeader = att_attivitaAperta.value!): Promise<void> {
  const righe = await att_getDettaglioAttivita(db, header.id_att_t!);
  att_attivitaAperta.value = { ...header, id_att_t: header.id_att_t!, righe };
}

/** Opens an activity with its rows. */
export async function att_apriAttivita(db: Sql, header: ActivityHeader): Promise<void> {
  await att_refreshRigheAttivita(db, header);
  await open('attivitaPanel');
}

/** Loads the activity whose row runs. */
async function activityOf(db: Sql, { id_att_t }: ActivityRow): Promise<ActivityHeader> {
  await att_getCfgAttivita(db);
  const header = await att_getAttivitaPerId(db, id_att_t);
  if (!header) throw new Failure(text('mob.G_ImpossibileCaricareDati'));
  if (header.is_sosp !== 'S') await att_aggiornaStatoAttivitaSosp(db);
  return header;
}

/** Opens the activity whose row runs. */
export const att_apriAttivitaInCorso = async (db: Sql): Promise<void> => att_apriAttivita(db, await activityOf(db, runningRow()!));

/** Opens a row to be changed or ended. The result is undefined if it is not saved. */
export const att_modificaAttivitaR = (header: ActivityHeader, row: ActivityRow): Promise<number | undefined> =>
  open('attivitaInsR', { header, draft: draftOf(row, att_cfgAttivita.value, Date.now()) });

/** Lets the user end the row that runs, so that something else can start. The result is false if it runs on. */
async function endRunning(db: Sql): Promise<boolean> {
  const running = await att_aggiornaStatoAttivitaSosp(db); // it may have been started on another device
  if (!running) return true;
  if (isOfEarlierDay(running)) return endEarlierRow(db, running);
  if (!await idOrd_openConfirm('', text('mob.Att_ConfirmChiusAttSosp'))) return false;
  return await att_modificaAttivitaR(await activityOf(db, running), running) !== undefined;
}

/** Whether the user must say when a running row ended. */
export const isOfEarlierDay = ({ dt_ini }: ActivityRow): boolean => dayOf(dt_ini) !== dayOf(Date.now());

/** Lets the user say when the row ended that has run since an earlier day. The tags in `read` need not be read again. */
export async function endEarlierRow(db: Sql, row: ActivityRow, read: readonly TagKind[] = []): Promise<boolean> {
  await ask('', text('mob.Att_AttInCorsoAltroGiorno'));
  const header = await activityOf(db, row);
  const draft = { ...draftOf(row, att_cfgAttivita.value, Date.now()), read };
  return await open('attivitaInsR', { header, draft }) !== undefined;
}

/** The causes that rows of an activity can have. */
export const causesFor = ({ tp }: ActivityHeader): RowCause[] => (att_cfgAttivita.value.cau_rigo ?? []).filter(({ tp_att }) => tp && tp_att.includes(tp));

export const chooseCause = (causes: readonly RowCause[]): Promise<RowCause | undefined> =>
  chooseRecord(text('mob.Att_Causale'), causes, ({ des_r }) => des_r);

/** Starts a new row: the user chooses its cause, and then its times. The result is the id of the activity, or undefined if the row is not saved. */
export async function att_actionSheetCauR(db: Sql, header: ActivityHeader): Promise<number | undefined> {
  if (!await endRunning(db)) return undefined;
  const cause = await chooseCause(causesFor(header));
  return cause && open('attivitaInsR', { header, draft: newRow(cause, header.dt_ini, Date.now()) });
}

/** Starts a new activity, which may be for an event. The result is false if none is saved. */
export async function att_nuovaAttivita(db: Sql, event?: ActivityEvent): Promise<boolean> {
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  if (!await endRunning(db)) return false;
  const header = newHeader(await att_getCfgAttivita(db), Date.now());
  const id = await open('attivitaInsT', event ? headerOfEvent(header, event) : header);
  const saved = id && await att_getAttivitaPerId(db, id);
  if (saved) await att_apriAttivita(db, saved);
  return Boolean(id);
}

/** Starts an activity of today for a work item. */
export async function startJobActivity(db: Sql, event: ActivityEvent, job: JobItem): Promise<void> {
  const header = onToday(headerOfEvent(newHeader(await att_getCfgAttivita(db), Date.now()), event, job), Date.now());
  if (!header) throw new Failure(text('mob.Att_ImpAvviareSuAltraData'));
  await att_actionSheetCauR(db, header);
}
