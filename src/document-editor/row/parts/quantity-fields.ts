import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import type { OfferedPackaging } from '#articles/packagings.ts';
import { plain, type Amount } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import type { PlainDraft } from '#documents/rows/draft.ts';
import { checkReturn } from '#documents/rows/returns.ts';
import { hidesPrices } from '#documents/rules/features.ts';
import { accepted, entryOf, inPackagings, isVariant, unitOfPackaging, withQuantity, type Unit } from '#documents/rules/row-quantities.ts';
import { attempt } from '#ui/act.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import type { Changed } from '#ui/pieces.ts';
import type { EditedRow } from '../edited.ts';
import { figure } from './figure.ts';

/** The quantity of the row: in its first and second unit, and in packagings. */
export function quantityFields(row: EditedRow): TemplateResult {
  const [{ value: header }, { value: draft }] = [row.order, row.draft];
  const { qta, cod_um, qt2, cod_um2 } = draft;
  const { first, second, packed } = entryOf(header, draft);
  const signed = header.GERES !== 'N' && !isVariant(draft);
  const type = (unit: Unit) => (typed: Amount) => changeQuantity(row, withQuantity(row.draft.value, header, unit, accepted(header, typed)), unit);
  return html`
    ${packed ? packaging(row, signed) : nothing}
    ${figure(row, {
      id: first ? 'idInsRigaNoTCQtaInsField' : 'idInsRigaNoTCQtaField', label: text('mob.Doc_Quantita'), value: qta, unit: cod_um ?? '',
      decimals: Number(setting('DECQT')), signed, change: first && type(1),
    })}
    ${second === undefined ? nothing : figure(row, {
      id: second ? 'idInsRigaNoTCQt2InsField' : 'idInsRigaNoTCQt2Field', label: `${text('mob.Doc_Quantita')} 2`, value: qt2,
      unit: second && hidesPrices(header) ? '' : cod_um2 ?? '', decimals: Number(setting('DECQU')), signed, change: second && type(2),
    })}`;
}

/** Changes the quantity of the row, unless more of the article would be taken back than the document has. */
async function changeQuantity({ order, draft }: EditedRow, changed: PlainDraft, unit: Unit): Promise<void> {
  await checkReturn(db, order.value, changed, unit);
  draft.value = changed;
}

const packagingText = ({ cod_conf, des_conf, coefficiente, cod_um }: OfferedPackaging): string => `${cod_conf} - ${des_conf}  (x${plain(coefficiente ?? 1)} ${cod_um ?? ''})`;

/** The packaging, and how many there are. */
function packaging(row: EditedRow, signed: boolean): TemplateResult {
  const { order, draft } = row;
  const { confezioni, cod_conf, qta_conf, oper_conf, coeff_conf } = draft.value;
  const chosen = confezioni.find((each) => each.cod_conf === cod_conf);
  const choose = (code: string, count: Amount): Promise<void> => {
    const packed = confezioni.find((each) => each.cod_conf === code);
    return changeQuantity(row, inPackagings(draft.value, code, count), packed ? unitOfPackaging(packed, draft.value) : 1);
  };
  const select = async ({ target }: Changed<SelectField>): Promise<void> => {
    await attempt(() => choose(String(target.value), draft.value.qta_conf));
    target.value = draft.value.cod_conf;
  };
  return html`
    <select-field id="idInsRigaNoTCConfSelect" label=${text('mob.Doc_Confezione')} .value=${live(cod_conf)} @ionChange=${select}
      .options=${[['', '- - -'], ...confezioni.map((each) => [each.cod_conf, packagingText(each)])]}></select-field>
    ${figure(row, {
      id: 'idInsRigaNoTCNrConfField', label: text('mob.Doc_QtaConf'), value: qta_conf, decimals: 0, whole: true, signed,
      unit: chosen ? `${oper_conf === '/' ? '/' : 'x'} ${plain(coeff_conf ?? 1)} ${chosen.cod_um ?? ''}` : '',
      change: chosen && ((typed) => choose(cod_conf, accepted(order.value, typed))),
    })}`;
}
