import type { Signal } from '@preact/signals-core';
import { folderOpenOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act, attempt } from '#ui/act.ts';
import { choose, onlyOrChosen } from '#ui/dialogs.ts';
import { LoadingPart } from '#ui/loading-part.ts';
import { empty } from '#ui/pieces.ts';
import type { CaseListRow } from '../../case.ts';
import type { CaseFilter } from '../../filter/rules/filter.ts';
import { caseRow } from '../../list/parts/case-row.ts';
import { findCase } from '../../search/find-case.ts';
import { shownCase } from '../../search/online.ts';
import { idPra_collegaPratiche, idPra_getPraticheCollegate, idPra_scollegaPratiche, linkKinds, type LinkedCase } from '../links.ts';

declare global {
  interface HTMLElementTagNameMap { 'linked-cases': LinkedCases }
}

/** The cases that are linked to a case. A tap offers to remove a link. */
@customElement('linked-cases')
export class LinkedCases extends LoadingPart<readonly LinkedCase[]> {
  @property({ attribute: false }) head!: CaseListRow;
  /** What was searched for last in this case. */
  @property({ attribute: false }) filter!: Signal<CaseFilter>;

  protected override load(): Promise<readonly LinkedCase[]> {
    return idPra_getPraticheCollegate(db, this.head);
  }

  protected override draw(cases: readonly LinkedCase[]): TemplateResult {
    if (cases.length === 0) return empty(folderOpenOutline, text('mob.Pra_NessunaPraticaDisponibile'));
    return html`
      <div id="praticheCollegateList">
        ${cases.map((one) => caseRow(shownCase(one), {
          open: () => this.unlink(one), ofOthers: true, remark: [one.desc_direz_coll, one.nota_coll].filter(Boolean).join(' · '),
        }))}
      </div>`;
  }

  private async unlink({ id_pra_collegata, num }: LinkedCase): Promise<void> {
    if (await choose(num ?? '', { delete: { text: text('mob.Pra_Elimina'), danger: true } })) await act(async () => {
      await idPra_scollegaPratiche(db, this.head, id_pra_collegata);
      void this.initialize();
    });
  }

  /** Links another case. The only kind of link is taken without a question. */
  readonly collegaPratica = (): Promise<void> => attempt(async () => {
    const kinds = linkKinds(this.head.id_ditta!);
    if (kinds.length === 0) throw new Failure(text('mob.Pra_NessunaCorrelazDisp'));
    const kind = await onlyOrChosen(text('mob.Pra_CorrelazionePratiche'), kinds, ({ meaning }) => meaning);
    const found = kind && await findCase(db, { company: this.head.id_ditta!, filter: this.filter });
    if (found) await act(async () => {
      await idPra_collegaPratiche(db, this.head, found.idPraT, kind);
      void this.initialize();
    });
  });
}
