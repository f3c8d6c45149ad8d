// Starts and stops activities when the user reads an NFC tag.
import { minutesOf, timeText } from '#base/dates.ts';
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { causesFor, chooseCause, endEarlierRow, isOfEarlierDay } from '#activities/activities.ts';
import type { ActivityConfig, JobItem } from '#activities/records.ts';
import { fitted, forEvent, isForJobs, missingIn, newActivity, onToday } from '#activities/rules/header.ts';
import { jobTree, withCode, workItems } from '#activities/rules/job-tree.ts';
import { newRow, type TagKind } from '#activities/rules/row.ts';
import { asksFor, hasTag, tagKinds, withTag } from '#activities/rules/tags.ts';
import { att_aggiornaStatoAttivitaSosp, type RunningRow } from '#activities/running.ts';
import { att_chiudiAttSospesa, att_salvaAttivitaR, withPosition } from '#activities/save.ts';
import { att_getCfgAttivita, att_getCommesseFromPraTImpT, att_getListaAttivitaPerEvento, att_ricercaTag } from '#activities/server.ts';
import type { NfcTag } from '#core/nfc.ts';
import type { Sql } from '#database/database.ts';
import { attempt } from '#ui/act.ts';
import { idOrd_openConfirm, idOrd_openConfirm_3_option, idS_mostraMessaggio } from '#ui/dialogs.ts';
import { masked } from '#ui/mask.ts';
import { find, open } from '#ui/stack.ts';
import { idPla_caricaDettaglioPlanning, idPla_caricaPlanning, type Listed } from './events.ts';
import type { PlanningEventDetail, PlanningEventItem } from './records.ts';
import { isOrdinary } from './rules/days.ts';
import { continued, proposedEvent } from './rules/tags.ts';

/** What the server knows about the tag: it is on a resource (R) or on an installation (I), which has events. */
interface FoundTag { readonly kind: TagKind; readonly id: number; readonly label: string; readonly events: readonly number[] }

let isHandling = false;

/** Handles a tag that no screen has asked for. */
export async function idDev_defaultNfcCallback(db: Sql, tag: NfcTag): Promise<void> {
  if (isHandling) return;
  find('AvanzaPratica')?.close();
  await attempt(() => masked(text('mob.Load_Loading'), () => att_nuovaAttivitaDaTag(db, tag)));
}

/** Stops the activity of a tag, or starts one. Other tags are ignored until this is done. */
export async function att_nuovaAttivitaDaTag(db: Sql, tag: NfcTag): Promise<void> {
  if (isHandling) return;
  isHandling = true;
  try {
    await handle(db, tag);
  } finally {
    isHandling = false;
  }
}

const failedAt = (step: number) => worded((reason) => `${reason} ( TAG - ${step} )`);
const notSaved = worded((reason) => `${text('mob.G_ImpossibileSalvareAtt')} ( ${reason} )`);

async function handle(db: Sql, { udid }: NfcTag): Promise<void> {
  if (!udid) throw new Failure(text('mob.Att_NessunUdidInTag'));
  const tag = await lookUp(db, udid);
  const [running, config] = await Promise.all([att_aggiornaStatoAttivitaSosp(db).catch(failedAt(1)), att_getCfgAttivita(db).catch(failedAt(2))]);
  const isOwn = running !== undefined && hasTag(running, tag);
  if (running && !await stop(db, running, isOwn)) return;
  if (isOwn) return;
  const event = await (tag.kind === 'R' ? eventOfToday(db) : eventOfInstallation(db, tag));
  if (event) await start(db, { event, tag, config });
}

async function lookUp(db: Sql, udid: string): Promise<FoundTag> {
  const found = await att_ricercaTag(db, udid).catch(failedAt(0));
  const events = (found?.eve ?? []).map(({ id_eve }) => id_eve);
  if (found?.tp === 'I' && events.length === 0) throw new Failure(text('mob.Att_NoEvePerTagImp'));
  if (found?.tp !== 'I' && found?.tp !== 'R') throw new Failure(`${text('mob.G_ImpossibileCaricareDati')} ( TAG - 0 )`);
  return { kind: found.tp, id: found.id_tag, label: found.des_tag ?? '', events };
}

const labelOf = ({ id_tag_imp, des_tag_imp, id_tag_ris, des_tag_ris }: RunningRow): string => (id_tag_imp ? des_tag_imp : id_tag_ris && des_tag_ris) || '';

/** Tells what has been started or ended. This is at the foot, because the next question may be in the middle. */
const notice = (...lines: readonly (string | undefined)[]): Promise<void> => idS_mostraMessaggio(lines.filter(Boolean).join('\n'), 10_000);

/** Ends the running row. If another tag was read, the user is asked. The result is false if the row runs on. */
async function stop(db: Sql, row: RunningRow, isOwn: boolean): Promise<boolean> {
  const question = [`${text('mob.Att_TerminareAttivita')} ?`, row.des_cau, row.rag_soc_pra || '???', labelOf(row)].join('\n');
  if (!isOwn && !await idOrd_openConfirm('', question)) return false;
  if (isOfEarlierDay(row)) {
    if (!await endEarlierRow(db, row, tagKinds)) return false;
  } else {
    await att_chiudiAttSospesa(db, row, { note: isOwn ? undefined : text('mob.Att_NotaChiusuraAutoPerTag') });
  }
  await notice(row.rag_soc_pra, labelOf(row), text('mob.Att_AttivitaTerminata'));
  await attempt(() => att_aggiornaStatoAttivitaSosp(db));
  return true;
}

/** The user's events of today for which he can record activities. Another company can have events and customers with the same ids. */
const eventsOfToday = async (db: Sql, tags?: 'R'): Promise<PlanningEventItem[]> =>
  (await idPla_caricaPlanning(db, { first: Date.now(), ...tags && { tags } })).events.filter(isOrdinary);

/** Proposes one of the user's events of today. He can choose another one. */
async function eventOfToday(db: Sql): Promise<PlanningEventItem | undefined> {
  const events = await eventsOfToday(db, 'R');
  if (events.length === 0) throw new Failure(text('mob.Att_NessunEventoTrovato'));
  const event = proposedEvent(events);
  if (!event) throw new Failure(text('mob.Att_NessunEventoValidoTrovato'));
  const [begin, end] = [event.dtIni, event.dtFin].map((time) => (time ? timeText(minutesOf(time)) : '??:??'));
  const question = [`${text('mob.Att_AvviareAttivitaSuEve')}:`, event.sog, event.des_cau, event.titolo, `( ${begin} - ${end} )`].join('\n');
  const answer = await idOrd_openConfirm_3_option('', question, [text('mob.Att_Avvia'), text('mob.Att_ScegliEvento'), text('mob.G_Annulla')]);
  return answer === 1 ? event : answer === 2 ? open('eventChoice', events) : undefined;
}

/** The event of an installation. If there are several, the user chooses one of today. */
async function eventOfInstallation(db: Sql, tag: FoundTag): Promise<Listed | undefined> {
  const [only, ...others] = tag.events;
  if (others.length === 0) return { idEve: only! };
  const offered = (await eventsOfToday(db)).filter(({ idEve }) => idEve && tag.events.includes(idEve));
  if (offered.length === 0) throw new Failure(text('mob.Att_NessunEventoTrovato'));
  return open('eventChoice', offered);
}

/** Starts a row for an event, in the activity that was recorded for it today or in a new one. */
async function start(db: Sql, { event: listed, tag, config }: { event: Listed; tag: FoundTag; config: ActivityConfig }): Promise<void> {
  const event = await idPla_caricaDettaglioPlanning(db, listed).catch(notSaved);
  const isJob = isForJobs(event.tp_att_def);
  const recorded = (isJob ? event.nr_att_comm : event.nr_att) ? await att_getListaAttivitaPerEvento(db, event.id_eve!, isJob).catch(failedAt(3)) : [];
  const job = isJob ? await workItem(db, event, tag.kind === 'R' ? config.FASVI : undefined) : undefined;
  if (isJob && !job) return;
  const now = Date.now();
  const activity = onToday(fitted(forEvent(newActivity(config, now), event, job)), now);
  const missing = activity ? missingIn(activity) : 'mob.Att_ImpAvviareSuAltraData';
  if (!activity || missing) throw new Failure(text(missing!));
  const causes = causesFor(activity).filter((cause) => asksFor(tag.kind, cause));
  if (causes.length === 0) throw new Failure(text('mob.Att_NessunaCausalePerTipoTag'));
  const cause = causes.length === 1 ? causes[0] : await chooseCause(causes);
  if (!cause) return;
  const row = await withPosition(withTag(tag.kind, newRow(cause, activity.dt_ini, now), tag.id));
  const save = att_salvaAttivitaR(db, continued(recorded, activity) ?? activity, row);
  if (await save.catch((error) => checkStarted(db, tag, error))) await notice(event.rag_soc_pra, tag.label, text('mob.Att_AttivitaAvviata'));
}

/** The work item that a job activity is for. If there is only one with the usual code, the user isn't asked. */
async function workItem(db: Sql, event: PlanningEventDetail, code: string | undefined): Promise<JobItem | undefined> {
  const jobs = jobTree(await att_getCommesseFromPraTImpT(db, event.idpra, event.id_imp_t));
  const usual = code ? withCode(jobs, code) : [];
  const [item, ...others] = workItems(usual);
  return item && others.length === 0 ? item : open('attivitaCommesseTree', { event, offered: usual.length > 0 ? usual : jobs });
}

/** The server may have started the row although its answer was lost. Otherwise the next tag would stop it while the user thinks that it starts. */
async function checkStarted(db: Sql, tag: FoundTag, error: Error): Promise<true> {
  const running = await att_aggiornaStatoAttivitaSosp(db).catch(() => undefined);
  if (running && hasTag(running, tag)) return true;
  throw error;
}
