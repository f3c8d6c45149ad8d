import { html, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { bind } from '#ui/bind.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import '#ui/fields/masked-field.ts';
import { View } from '#ui/view.ts';
import { changePassword } from '../account.ts';
import { button } from './buttons.ts';

const nothingYet = { oldPwd: '', newPwd: '', confPwd: '' };

/** Changes the password on the server and in the app. */
@customElement('settings-password')
export class SettingsPassword extends View {
  @state() private entry = { ...nothingYet };

  protected override render(): TemplateResult {
    const { entry } = this;
    const change = async (): Promise<void> => {
      await changePassword(db, entry);
      this.entry = { ...nothingYet };
      await idS_mostraMessaggio(text('mob.G_PasswordCambiata'));
    };
    return html`
      <section>
        <h3 class="section">${text('mob.G_CambiaPassword')}</h3>
        <masked-field id="idOldPassword" label=${text('mob.G_OldPassword')} ${bind(entry, 'oldPwd')}></masked-field>
        <masked-field id="idNewPassword" label=${text('mob.G_NewPassword')} ${bind(entry, 'newPwd')}></masked-field>
        <masked-field id="idConfNewPassword" label=${text('mob.G_ConfirmPassword')} ${bind(entry, 'confPwd')}></masked-field>
        ${button('idBtnCambiaPwd', 'mob.G_CambiaPassword', change)}
      </section>`;
  }
}
