// Opens activities, and starts new ones and their rows.
import { dayOf } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { idPla_caricaDettaglioPlanning } from '#planning/events.ts';
import { ask, chooseRecord, idOrd_openConfirm } from '#ui/dialogs.ts';
import { leavable } from '#ui/mask.ts';
import { open, show } from '#ui/stack.ts';
import type { Activity, ActivityConfig, ActivityEvent, ActivityRecord, ActivityRow, JobItem, RowCause } from './records.ts';
import { forEvent, newActivity, onToday } from './rules/header.ts';
import { editedRow, newRow, type TagKind } from './rules/row.ts';
import { att_aggiornaStatoAttivitaSosp, runningRow } from './running.ts';
import { att_getAttivitaPerId, att_getCfgAttivita, att_getDettaglioAttivita } from './server.ts';

/** An activity that is saved. */
export interface SavedActivity extends ActivityRecord { readonly config: ActivityConfig }
export interface OpenActivity extends SavedActivity { readonly righe: readonly ActivityRow[] }

/** Loads the rows of an activity, and which one of the user runs. */
export async function att_refreshRigheAttivita(db: Sql, activity: SavedActivity): Promise<OpenActivity> {
  const [righe] = await Promise.all([att_getDettaglioAttivita(db, activity.id_att_t), att_aggiornaStatoAttivitaSosp(db)]);
  return { ...activity, righe };
}

/** Opens an activity with its rows. */
export const att_apriAttivita = async (db: Sql, activity: SavedActivity): Promise<void> => show('attivitaPanel', await leavable(() => att_refreshRigheAttivita(db, activity)));

/** Loads the activity whose row runs. */
async function activityOf(db: Sql, { id_att_t }: ActivityRow): Promise<SavedActivity> {
  const [header, config] = await Promise.all([att_getAttivitaPerId(db, id_att_t), att_getCfgAttivita(db)]);
  if (!header) throw new Failure(text('mob.G_ImpossibileCaricareDati'));
  return { ...header, config };
}

/** Opens the activity whose row runs. */
export const att_apriAttivitaInCorso = async (db: Sql): Promise<void> => att_apriAttivita(db, await leavable(() => activityOf(db, runningRow()!)));

/** Opens a row to be changed or ended. One without a start is of the day of its activity. The tags in `read` need not be read again. The result is undefined if the row is not saved. */
export const att_modificaAttivitaR = (activity: Activity, row: ActivityRow, read: readonly TagKind[] = []): Promise<number | undefined> =>
  open('attivitaInsR', { activity, draft: { ...editedRow({ ...row, dt_ini: row.dt_ini || activity.dt_ini }, activity.config, Date.now()), read } });

/** Lets the user end the row that runs, so that something else can start. The result is false if it runs on. */
async function endRunning(db: Sql): Promise<boolean> {
  const running = await leavable(() => att_aggiornaStatoAttivitaSosp(db)); // it may have been started on another device
  if (!running) return true;
  if (isOfEarlierDay(running)) return endEarlierRow(db, running);
  if (!await idOrd_openConfirm('', text('mob.Att_ConfirmChiusAttSosp'))) return false;
  return await att_modificaAttivitaR(await activityOf(db, running), running) !== undefined;
}

/** Whether the user must say when a running row ended. */
export const isOfEarlierDay = ({ dt_ini }: ActivityRow): boolean => dayOf(dt_ini) !== dayOf(Date.now());

/** Lets the user say when the row ended that has run since an earlier day. */
export async function endEarlierRow(db: Sql, row: ActivityRow, read?: readonly TagKind[]): Promise<boolean> {
  await ask('', text('mob.Att_AttInCorsoAltroGiorno'));
  return await att_modificaAttivitaR(await activityOf(db, row), row, read) !== undefined;
}

/** The causes that rows of an activity can have. */
export const causesFor = ({ tp, config }: Activity): RowCause[] => (config.cau_rigo ?? []).filter(({ tp_att }) => tp && tp_att?.includes(tp));

export const chooseCause = (causes: readonly RowCause[]): Promise<RowCause | undefined> =>
  chooseRecord(text('mob.Att_Causale'), causes, ({ cod_r = '', des_r = cod_r }) => des_r);

/** Starts a new row: the user chooses its cause, and then its times. The result is the id of the activity, or undefined if the row is not saved. */
export async function att_actionSheetCauR(db: Sql, activity: Activity): Promise<number | undefined> {
  if (!await endRunning(db)) return undefined;
  const cause = await chooseCause(causesFor(activity));
  return cause && open('attivitaInsR', { activity, draft: newRow(cause, activity.dt_ini, Date.now()) });
}

/** Starts a new activity, which may be for an event. While the event lasts, the activity is of today, because a row can start only then. The result is false if none is saved. */
export async function att_nuovaAttivita(db: Sql, shown?: ActivityEvent): Promise<boolean> {
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  if (!await endRunning(db)) return false;
  const loadEvent = shown?.id_eve ? idPla_caricaDettaglioPlanning(db, { idEve: shown.id_eve }) : shown; // others may have changed its customer since
  const [config, event] = await leavable(() => Promise.all([att_getCfgAttivita(db), loadEvent]));
  const activity = newActivity(config, Date.now());
  const ofEvent = event && forEvent(activity, event);
  const id = await open('attivitaInsT', ofEvent ? onToday(ofEvent, Date.now()) ?? ofEvent : activity);
  const saved = id && await att_getAttivitaPerId(db, id);
  if (saved) await att_apriAttivita(db, { ...saved, config });
  return Boolean(id);
}

/** Starts an activity of today for a work item. */
export async function startJobActivity(db: Sql, event: ActivityEvent, job: JobItem): Promise<void> {
  const activity = onToday(forEvent(newActivity(await leavable(() => att_getCfgAttivita(db)), Date.now()), event, job), Date.now());
  if (!activity) throw new Failure(text('mob.Att_ImpAvviareSuAltraData'));
  await att_actionSheetCauR(db, activity);
}
