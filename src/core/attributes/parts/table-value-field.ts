import { customElement, property } from 'lit/decorators.js';
import { ChoiceField } from '#ui/fields/picked-field.ts';
import { find, open } from '#ui/stack.ts';
import type { TableId, TableValue } from '../attribute.ts';

/** A field for one value of a configuration table. It is null when the field is empty. */
@customElement('table-value-field')
export class TableValueField extends ChoiceField<TableId | null> {
  override value: TableId | null = null;
  @property({ attribute: false }) cfgTabArray: readonly TableValue[] = [];

  protected override text(): string {
    const chosen = this.cfgTabArray.find(({ id_cfg_tab }) => String(id_cfg_tab) === String(this.value));
    return [chosen?.des_padre, chosen?.descrizione].filter(Boolean).join(' / ');
  }

  protected override async choose(): Promise<TableId | null | undefined> {
    let choice: TableId | null | undefined;
    await open('RicercaAttributi', {
      titolo: this.label,
      multisel: false,
      selezionati: [this.value],
      values: this.cfgTabArray,
      onRecordSelectChange: ({ id_cfg_tab }, chosen) => {
        choice = chosen ? id_cfg_tab : null;
        find('RicercaAttributi')!.close();
      },
    });
    return choice;
  }
}
