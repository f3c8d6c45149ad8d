// The fields for quantity and price in the form for a row of work.
import { checkmarkCircle, closeCircleOutline, helpCircleOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { big, currencySign, formatted, rounded, type Amount } from '#base/amount.ts';
import { minutesOf, momentAt, timeText } from '#base/dates.ts';
import { text, type TextKey } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { idP_isDISPO, idP_isMODIVA } from '#core/company/rights.ts';
import type { Settings } from '#core/setting-codes.ts';
import { NO_VAT } from '#documents/rules/vat.ts';
import { tell } from '#ui/dialogs.ts';
import '#ui/fields/numpad-field.ts';
import type { NumpadField } from '#ui/fields/numpad-field.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import '#ui/fields/time-field.ts';
import type { TimeField } from '#ui/fields/time-field.ts';
import { badge, stock, type Changed } from '#ui/pieces.ts';
import { depotsFor, depotWith, isDepositoAbilitato } from '../rules/depots.ts';
import { exact } from '../rules/figure.ts';
import { durationOf, minutesPerUnit, withTimes, type WorkRow } from '../rules/work-row.ts';

interface Edited {
  readonly row: WorkRow;
  readonly settings: Settings;
  /** Whether the row can only be read. */
  readonly isFixed: boolean;
  change(changes: Partial<WorkRow>): void;
}

/** The quantity with what is available, or for work that is sold by time its beginning, end and duration. */
export function quantityFields(edited: Edited): TemplateResult {
  const perUnit = minutesPerUnit(edited.row, edited.settings);
  if (perUnit) return timeFields(edited, perUnit);
  const { row: { qta, um, tipo_rigo, article }, settings, isFixed, change } = edited;
  const available = tipo_rigo === 'R' ? article?.disp : undefined;
  return html`
    ${figureField({ id: 'qta', label: 'mob.Pra_Qta', value: qta, unit: um ?? '', isFixed, set: (typed) => change({ qta: Number(typed) }) })}
    ${available === undefined ? nothing : html`
      <div class="field" id="disponibilita" readonly>
        <span class="label">${text('mob.Pra_Disponibilita')}</span>
        ${availability(available, article?.um_v ?? '', Number(settings.ESIDE))}
      </div>`}`;
}

/** What is available, if the user may know how much, or whether there is any. With a limit what is not above it counts as uncertain. */
function availability(available: Amount, unit: string, limit: number): TemplateResult {
  const decimals = Number(setting('DECQT'));
  const [figure, isThere] = [idP_isDISPO() ? formatted(rounded(big(available), decimals), decimals) : '', big(available).gt(0)];
  if (!(limit > 0)) return stock(figure, figure && unit, isThere);
  const count = figure && ` (${figure} ${unit})`;
  if (!isThere) return badge('bad', closeCircleOutline, text('mob.G_No') + count);
  return big(available).gt(limit) ? badge('good', checkmarkCircle, text('mob.G_Si') + count) : badge('wait', helpCircleOutline, text('mob.G_Incerta') + count);
}

function timeFields({ row, isFixed, change }: Edited, perUnit: number): TemplateResult {
  const time = (id: string, label: TextKey, column: 'ora_inizio' | 'ora_fine'): TemplateResult => {
    const choose = ({ target }: Changed<TimeField>): void => {
      const next = withTimes(row, { [column]: target.value === null ? null : momentAt(row.data_operazione ?? Date.now(), target.value) }, perUnit);
      change(next ?? {}); // draws the old time again
      if (!next) void tell(text('mob.Pra_oreIncongruenti'));
    };
    return html`
      <time-field id=${id} label=${text(label)} clearable .value=${live(row[column] === null ? null : minutesOf(row[column]))} ?disabled=${isFixed} @ionChange=${choose}></time-field>`;
  };
  return html`
    ${time('oraInizio', 'mob.Pra_OraInizio', 'ora_inizio')}${time('oraFine', 'mob.Pra_OraFine', 'ora_fine')}
    <numpad-field id="durata" label=${text('mob.Pra_Durata')} tipo="TIME" .value=${live(timeText(durationOf(row, perUnit)))} ?disabled=${isFixed}
      @ionChange=${({ target }: Changed<NumpadField>) => change({ qta: (target.minutes ?? 0) / perUnit })}></numpad-field>`;
}

/** The price with its discounts, the VAT and the depot. A row of the agreement shows all discounts, others as many as the company wants. */
export function priceFields({ row, settings, isFixed, change, vat }: Edited & { readonly vat: Options }): TemplateResult {
  const discounts = (['p1', 'p2', 'p3'] as const).slice(0, row.rif_id_doc_r ? 3 : Number(settings.NRSCR) || 0);
  const canChangeVat = !isFixed && settings.GEIVA === 'S' && idP_isMODIVA();
  return html`
    ${figureField({
      id: 'importo', label: 'mob.Pra_Unitario', value: row.importo, unit: `${currencySign(row.article?.cod_divisa)}/${row.um}`, isFixed, set: (importo) => change({ importo }),
    })}
    <select-field id="iva" class=${minutesPerUnit(row, settings) ? 'long' : ''} label=${text('mob.Pra_IVA')} .value=${String(row.id_iva ?? NO_VAT)} .options=${vat}
      ?disabled=${!canChangeVat} @ionChange=${({ target }: Changed<SelectField>) => change({ id_iva: Number(target.value) })}></select-field>
    ${isDepositoAbilitato(row, settings) ? html`
      <select-field class="long" id="deposito" label=${text('mob.Pra_Deposito')} .value=${row.cod_deposito ?? ''} .options=${depotsFor(row, settings)} ?disabled=${isFixed}
        @ionChange=${({ target }: Changed<SelectField>) => change(depotWith(String(target.value), settings))}></select-field>` : nothing}
    ${discounts.map((column, i) => figureField({
      id: `sconto${i + 1}`, label: `mob.Pra_Sconto${(i + 1) as 1 | 2 | 3}`, value: row[column], unit: '%', look: 'short', isFixed,
      set: (typed) => change({ [column]: rounded(big(typed).gt(100) ? big(100) : big(typed)) }),
    }))}`;
}

interface Figure {
  readonly id: string;
  readonly label: TextKey;
  readonly value: Amount | number | null;
  readonly unit: string;
  readonly look?: 'short';
  readonly isFixed: boolean;
  set(typed: Amount): void;
}

/** A field for an amount or a quantity. What isn't changed keeps all its decimals. */
function figureField({ id, label, value, unit, look, isFixed, set }: Figure): TemplateResult {
  const shown = Number(exact(value));
  const decimals = shown % 1 ? Math.max(2, (String(shown).split('.')[1] ?? '').length) : 0;
  const typed = ({ target }: Changed<NumpadField>): void => {
    const next = exact(target.typed);
    if (Number(next) !== shown) set(next);
  };
  return html`
    <numpad-field id=${id} class=${look ?? ''} label=${text(label)} unit=${unit} tipo=${look ? 'SCO' : ''} decimals=${decimals}
      .value=${live(shown)} ?disabled=${isFixed} @ionChange=${typed}></numpad-field>`;
}
