/*
 * Edits a draft of one row: its times, kilometres, note and tags. Opening the editor sets the
 * draft, begins to look up the position for a new or running row, and then asks for missing tags
 * if the device has a reader. Position, tags and user input arrive independently, so each of them
 * merges into the current draft after its wait, not into an older copy. The time rules in times.ts
 * keep start, end and duration consistent. Saving checks the draft, asks for a reason if tags are
 * missing, waits for the position and only then stores the row.
 */
import { lockClosedOutline, lockOpenOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { dateText, dayOf, minutesOf, timeText } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { hasNfc } from '#device/nfc.ts';
import { act, attempt } from '#ui/act.ts';
import { ask, askText, idOrd_openConfirm } from '#ui/dialogs.ts';
import '#ui/fields/numpad-field.ts';
import type { NumpadField } from '#ui/fields/numpad-field.ts';
import '#ui/fields/time-field.ts';
import type { TimeField } from '#ui/fields/time-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { panelHead } from '#ui/page-head.ts';
import { icon, type Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { weekdayName } from '../parts/period.ts';
import { rowTags } from '../parts/row-tags.ts';
import { att_readTagNFC } from '../read-tag.ts';
import type { Activity } from '../records.ts';
import { isForJobs } from '../rules/header.ts';
import { kmOf, problemOf, type RowDraft, type TagKind } from '../rules/row.ts';
import { expectedTags, lacksTag, tagKinds, tagsFor, withReason, withTag } from '../rules/tags.ts';
import { starts, withDuration, withEnd, withStart, withUntimed, type Times } from '../rules/times.ts';
import { runningRow } from '../running.ts';
import { att_salvaAttivitaR, withPosition } from '../save.ts';

declare global {
  interface Elements { attivitaInsR: RowEditor }
}

/**
 * The draft given here stays unchanged while the screen edits its own copy, so it still tells how
 * the row was when the editor opened.
 */
interface Edited { readonly activity: Activity; readonly draft: RowDraft }

/** Starts, ends or corrects a row. It answers with the id of the activity when the row is saved. */
@screen('attivitaInsR')
export class RowEditor extends FormScreen<Edited, number> {
  override readonly panel = true;
  override readonly low = true;
  override readonly firm = true;
  @state() private draft!: RowDraft;
  /** Is resolved when the position is known that belongs to the start or the end of the row. */
  private located: Promise<void> | undefined;
  /** Whether the device can read tags. */
  @state() private hasReader = false;

  override async initialize(): Promise<void> {
    // Set before the first await, because render reads the draft.
    this.draft = this.params.draft;
    // A finished row that is only being corrected gets no new position, so its places stay those
    // of the time when it was done.
    if (!this.draft.id || this.draft.runs) this.located = this.locate();
    // Must be known before the tags are asked for, as no tag counts as needed without a reader.
    // The reading itself isn't awaited, so the user can edit meanwhile.
    this.hasReader = await hasNfc();
    void attempt(() => this.readTags());
  }

  private async locate(): Promise<void> {
    const { places, km } = await withPosition(this.params.draft);
    // Asked before the kilometres are filled in, since they are part of entries and would look
    // like a change by the user. settle is called only if the user had entered nothing yet.
    const untouched = !this.unsaved();
    // Kilometres that the user has typed win over the computed ones. With 12 typed and 15
    // computed, the draft keeps 12, while arrival holds 15. With none typed, both are 15.
    this.draft = { ...this.draft, places, km: this.draft.km || km, arrival: { places, km } };
    if (untouched) this.settle();
  }

  /**
   * Places and tags are left out, so finding the position or reading a tag doesn't by itself count
   * as an entry.
   */
  protected override entries(): unknown {
    const { times, km, note } = this.draft;
    return [times, km, note];
  }

  protected override render(): TemplateResult {
    // The heading names the day only if it isn't today.
    const { name, times, note, runs } = this.draft;
    return html`
      ${panelHead(name ?? '', { about: dayOf(times.day) === dayOf(Date.now()) ? null : `${weekdayName(times.day)} ${dateText(times.day)}` })}
      <div class="panel-body">
        <ion-toggle id="oraNonDef" justify="space-between" .checked=${times.untimed} @ionChange=${this.changeUntimed}>${text('mob.Att_OrarioNonDef')}</ion-toggle>
        ${times.untimed ? nothing : html`<div class="line">${this.time('start', times.start)}${this.time('end', times.end)}</div>`}
        <div class="line">${this.duration(times)}${this.kilometres()}</div>
        <label class="field">
          <span class="label">${text('mob.Att_Note')}</span>
          <textarea rows="2" .value=${note} @input=${({ target }: Changed<HTMLTextAreaElement>) => this.change({ note: target.value })}></textarea>
        </label>
        ${rowTags(this.draft, this.params.activity, this.hasReader ? (kind) => act(() => this.readTag(kind)) : undefined)}
      </div>
      <footer class="panel-foot">
        <button type="button" class="btn main" id="avviaAttivitaBtn" @click=${this.salvaAttivita}>
          ${text(starts(times) && !runs ? 'mob.Att_Avvia' : 'mob.Att_Salva')}
        </button>
      </footer>`;
  }

  private change(next: Partial<RowDraft>): void {
    this.draft = { ...this.draft, ...next };
  }

  /** A row that gets its times back starts as it was saved. A new one starts now. */
  private readonly changeUntimed = ({ target }: Changed<HTMLIonToggleElement>): void => {
    // An event that repeats the state of the draft is ignored, as it would otherwise set the start
    // once more.
    if (target.checked === this.draft.times.untimed) return;
    const { id, times: { start, untimed } } = this.params.draft;
    // A saved start of 540 minutes, which is 09:00, is handed back whatever the clock says. A new
    // row, or one that was saved without times, gets the current minute instead.
    this.change({ times: withUntimed(this.draft.times, target.checked, id && !untimed ? start! : minutesOf(Date.now())) });
  };

  private time(which: 'start' | 'end', value: number | null): TemplateResult {
    // Start and end differ only in their label and in the rule that fits the other times to the
    // new value.
    const [label, set] = which === 'start' ? ['mob.Att_OraInizio', withStart] as const : ['mob.Att_OraFine', withEnd] as const;
    return html`
      <time-field label=${text(label)} .value=${live(value)}
        @ionChange=${({ target }: Changed<TimeField>) => this.change({ times: set(this.draft.times, target.value!) })}></time-field>`;
  }

  /** The duration. The button beside it makes it independent of start and end. */
  private duration({ duration, free, untimed }: Times): TemplateResult {
    // A rule may turn the entry back into the value that was drawn before. Lit would then see no
    // difference and leave the typed text in the field, so live compares with what the field
    // really holds.
    return html`
      <numpad-field id="attInsTempo" tipo="TIME" label=${text('mob.Att_TempoTot')} .value=${live(duration === null ? '' : timeText(duration))}
        @ionChange=${this.changeDuration}></numpad-field>
      ${untimed
        ? nothing
        : html`
          <button type="button" class="btn" aria-pressed=${free} aria-label=${text('mob.Att_FreeTimes')}
            @click=${() => this.change({ times: { ...this.draft.times, free: !free } })}>${icon(free ? lockOpenOutline : lockClosedOutline)}</button>`}`;
  }

  private readonly changeDuration = ({ target }: Changed<NumpadField>): void => {
    const times = withDuration(this.draft.times, target.minutes);
    this.change({ times });
    // If the draft holds fewer minutes than were typed, the rule has cut the entry and the user is
    // told. Number turns an empty duration into 0, so clearing the field brings no message.
    if (Number(target.minutes) > Number(times.duration)) void ask('', text('mob.Att_OraNoMagg24'));
  };

  private kilometres(): TemplateResult | typeof nothing {
    // The need is worked out from the draft and the type of the activity. Without one the field is
    // left out, and 'required' adds the star.
    const need = kmOf(this.draft, this.params.activity.tp);
    return need
      ? html`
        <numpad-field label=${`${text('mob.Att_Km')}${need === 'required' ? '*' : ''}`} .value=${this.draft.km}
          @ionChange=${({ target }: Changed<NumpadField>) => this.change({ km: String(target.value) })}></numpad-field>`
      : nothing;
  }

  /** The tags of a kind that belong to the row. A device without a reader needs none. */
  private tags(kind: TagKind) {
    return this.hasReader ? tagsFor(kind, this.draft, this.params.activity) : [];
  }

  /** Asks for the tags that the row needs, until the user cancels. Work on a job has only the buttons for this. */
  private async readTags(): Promise<void> {
    if (isForJobs(this.params.activity.tp) && this.draft.cause?.cod_r === 'LA') return; // this is the code of the cause, not its kind
    for (const kind of tagKinds) {
      // Kinds that already have their tag are skipped. A cancelled reading ends the whole round,
      // not just this kind, so the user isn't asked again at once.
      if (this.tags(kind).length > 0 && lacksTag(kind, this.draft) && !await this.readTag(kind)) return;
    }
  }

  private async readTag(kind: TagKind): Promise<boolean> {
    const tag = await att_readTagNFC(expectedTags(kind, this.draft, this.tags(kind)));
    // The draft is read again after the wait, so that anything typed during the reading is kept.
    if (tag) this.draft = withTag(kind, this.draft, tag.id_tag);
    return tag !== undefined;
  }

  /** Asks for the reason why a tag was not read. The result is false if the user gives none. */
  private async explainMissingTags(): Promise<boolean> {
    // Finds the first kind that still lacks its tag. One reason then serves for the whole row,
    // even if tags of another kind are missing too. This also holds for work on a job, for which
    // the tags weren't asked at the opening.
    const missing = tagKinds.find((kind) => this.tags(kind).length > 0 && lacksTag(kind, this.draft));
    if (!missing) return true;
    const question = text(missing === 'I' ? 'mob.Att_TagRfidImpObblig' : 'mob.Att_TagRfidRisObblig');
    // The user has to insist before being asked for a reason. Declining here stops the saving.
    if (!await idOrd_openConfirm('', question, text('mob.Att_Forza'), text('mob.Att_Annulla'))) return false;
    const reason = await askText('', text('mob.Att_InsNotaNoTag'), '', 'textarea');
    // A cancelled or empty answer leaves the draft as it is and gives false.
    if (reason) this.draft = withReason(this.draft, reason);
    return Boolean(reason);
  }

  private readonly salvaAttivita = (): Promise<void> => act(async () => {
    const { activity } = this.params;
    // The running row and the current time are read at the moment of saving, since both may have
    // changed while the editor was open.
    const problem = problemOf(this.draft, { type: activity.tp, running: runningRow(), now: Date.now() });
    if (problem) throw new Failure(text(problem));
    if (!await this.explainMissingTags()) return;
    // The position adds places and perhaps kilometres to the draft, so the row must not be stored
    // before it is there. For a finished row this is undefined and the wait ends at once. If the
    // lookup was rejected, the error comes up here and nothing is saved.
    await this.located;
    const id = await att_salvaAttivitaR(db, activity, this.draft);
    // Without an id the editor stays open, and the draft with it.
    if (id) this.close(id);
  });
}
