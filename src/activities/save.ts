// Saves rows, and activities with their first row. At most one row of a user runs at a time.
import { dayOf, minutesBetween, minutesOf, noonOf } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { asCode, asNumber, needed, recordOf, type Reader } from '#base/reading.ts';
import { countChange } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { createOnce } from '#core/server/create-once.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Sql } from '#database/database.ts';
import { gps_calcoloKm, gps_getPosition } from '#device/position.ts';
import { attempt } from '#ui/act.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import type { ActivityHeader, ActivityRow } from './records.ts';
import { draftOf, isRunning, nextStart, sentRow, type RowDraft } from './rules/row.ts';
import { closingTime, timeOn } from './rules/times.ts';
import { att_aggiornaStatoAttivitaSosp, forgetRunning, isOwn } from './running.ts';
import { activitiesOnServer, att_chiamataAttivita, att_getAttivitaGiorno, att_getDettaglioAttivita, userId, type Call } from './server.ts';

/** Adds the present position to a row: a new one starts here, and one that runs ends here. Then the way between both is known, too. */
export async function withPosition(draft: RowDraft): Promise<RowDraft> {
  const { status, latitude, longitude } = await gps_getPosition();
  const here = draft.id
    ? { gps_fi: status, lat_fi: draft.places.lat_fi || latitude, lon_fi: draft.places.lon_fi || longitude }
    : { gps_ini: status, lat_ini: draft.places.lat_ini || latitude, lon_ini: draft.places.lon_ini || longitude };
  const places = { ...draft.places, ...here };
  const { lat_ini, lon_ini, lat_fi, lon_fi } = places;
  const isKnown = !draft.km && lat_ini && lon_ini && lat_fi && lon_fi;
  return { ...draft, places, ...(isKnown && { km: String(Math.round(gps_calcoloKm(lat_ini, lon_ini, lat_fi, lon_fi) / 1000)) }) };
}

/** Saves a row. If its activity is new, it is saved, too. The result is the id of the activity, or undefined if the user wants another row to run on. */
export async function att_salvaAttivitaR(db: Sql, header: ActivityHeader, draft: RowDraft): Promise<number | undefined> {
  const id = await (header.id_att_t ? saveRow(db, header.id_att_t, draft) : saveNew(db, header, draft));
  if (id && draft.id) forgetRunning(draft.id);
  if (id) await attempt(() => att_aggiornaStatoAttivitaSosp(db));
  return id;
}

/** Ends the row that runs, unless it is the one with this id. The result is false if the user wants it to run on. */
async function endOther(db: Sql, id: number | undefined, draft: RowDraft): Promise<boolean> {
  const running = await att_aggiornaStatoAttivitaSosp(db); // it may have been started on another device
  if (!running || running.id_att_r === id) return true;
  if (dayOf(running.dt_ini) !== dayOf(Date.now())) throw new Failure(text('mob.Att_AttInCorsoAltroGiorno'));
  if (!await idOrd_openConfirm('', text('mob.Att_ConfirmChiusAttSosp'))) return false;
  await att_chiudiAttSospesa(db, running, { next: nextStart(draft, Date.now()) });
  return true;
}

/** Ends the running row of today when the `next` one starts, or now. The note says why it ended by itself. */
export async function att_chiudiAttSospesa(db: Sql, { id_att_r: id }: ActivityRow, { next = null, note }: { next?: number | null; note?: string | undefined }): Promise<void> {
  const row = await att_aggiornaStatoAttivitaSosp(db);
  if (row?.id_att_r !== id) return; // it was ended on another device while the user was asked
  const now = Date.now();
  const draft = await withPosition(draftOf(row, {}, now)); // only the row editor needs the cause
  const start = minutesOf(row.dt_ini);
  const end = closingTime(start, next, timeOn(row.dt_ini, now));
  const times = { ...draft.times, start, end, duration: minutesBetween(row.dt_ini, start, end) };
  const proof = { ...draft.proof, ...(note && { note_fi: note }) };
  const ended = { ...sentRow({ ...draft, times, proof }, now), dt_stop: undefined }; // only the row editor also sends when a row was stopped
  await postRow(db, { ...ended, id_att_t: row.id_att_t }).catch(async (error) => { // the server may have ended it although its answer was lost
    const running = await att_aggiornaStatoAttivitaSosp(db).catch(() => row);
    if (running?.id_att_r === id) throw error;
  });
  forgetRunning(id);
}

function check(result: string | undefined): void {
  if (result !== 'salvato' && result !== 'registrato') throw new Failure(text('mob.G_ImpossibileSalvareAtt'));
}

/** Sends something to be saved. It may be stored even if the answer is lost, so whatever shows activities is updated in any case. */
const send = <T>(db: Sql, call: Call, fields: object, reader: Reader<T>): Promise<T | undefined> =>
  att_chiamataAttivita(db, call, { id_ute: userId(), id_mob_device: Number(deviceNumber.value), ...fields }, reader).finally(() => countChange(activitiesOnServer));

const postRow = async (db: Sql, row: object): Promise<void> => check(await send(db, 'creaAttivitaR', row, asCode));

/** Saves a row of an activity, and returns the id of the activity. */
async function saveRow(db: Sql, activity: number, draft: RowDraft): Promise<number | undefined> {
  const rows = (): Promise<readonly ActivityRow[]> => att_getDettaglioAttivita(db, activity);
  return createOnce(draft, {
    present: async () => (await rows()).map(({ id_att_r }) => id_att_r),
    async find({ causeId, times: { start, duration, untimed } }, isNew) { // a colleague may have added one, too
      const [stored] = await Promise.all([rows(), att_aggiornaStatoAttivitaSosp(db)]);
      return stored.find((row) => isNew(row.id_att_r) && (!isRunning(row) || isOwn(row)) && row.id_cau === causeId
        && (untimed ? row.tot_minuti === duration : minutesOf(row.dt_ini) === start))?.id_att_r;
    },
    async send(id = draft.id) {
      if (!await endOther(db, id, draft)) return undefined;
      const stored = draft.onto && (await rows()).find(({ id_att_r }) => id_att_r === id);
      await postRow(db, { ...stored ? draft.onto!(draft, stored) : sentRow({ ...draft, id }, Date.now()), id_att_t: activity });
      return activity;
    },
  });
}

/** Saves a new activity with its first row, and returns the id that it gets. */
const saveNew = (db: Sql, header: ActivityHeader, draft: RowDraft): Promise<number | undefined> => createOnce(header, {
  present: async () => (await att_getAttivitaGiorno(db, header.dt_ini)).map(({ id_att_t }) => id_att_t),
  find: async ({ dt_ini, tp, tipo, id_ele }, isNew) => (await att_getAttivitaGiorno(db, dt_ini)).find((one) => // a customer and a prospect can have the same id
    isNew(one.id_att_t) && one.tp === tp && one.id_ele === id_ele && (one.tipo === 'P') === (tipo === 'P'))?.id_att_t,
  async send(id) {
    const [row] = id ? await att_getDettaglioAttivita(db, id) : [];
    return await endOther(db, row?.id_att_r, draft) ? create(db, { ...header, id_att_t: id }, { ...draft, id: row?.id_att_r }) : undefined;
  },
});

async function create(db: Sql, header: ActivityHeader, draft: RowDraft): Promise<number> {
  const { id_att_t, tp, id_st_tp, id_cau, dt_ini, id_esito, id_clas, des_lav, id_comm, id_comm_lav, id_eve, id_pra_r, id_pra_t, tipo, id_ele, cod_inde, pagam } = header;
  const saved = await send(db, 'creaAttivita', {
    id_att_t, id_cau: id_cau ?? null, tp, st_tp: id_st_tp ?? null, dt_ini: noonOf(dt_ini), id_pra_r: id_pra_r ?? null, id_pra_t: id_pra_t ?? null,
    esito: id_esito, id_clas, des_lav, id_comm, id_comm_lav, id_eve, cod_inde, pagam,
    ...(id_ele && (tipo === 'P' ? { id_pros: Number(id_ele) } : { id_sogg: id_ele })), ...sentRow(draft, Date.now()),
  }, recordOf({ res: asCode, id_att_t: needed(asNumber) }));
  check(saved?.res);
  return saved!.id_att_t;
}
