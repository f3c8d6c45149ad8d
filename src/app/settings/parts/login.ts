import { html, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { address } from '#core/server/request.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import { db } from '#database/db.ts';
import { bind } from '#ui/bind.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import '#ui/fields/masked-field.ts';
import { View } from '#ui/view.ts';
import { updateLogin } from '../account.ts';
import { button } from './buttons.ts';

/** Changes the address of the server and the password, but not the user. */
@customElement('settings-login')
export class SettingsLogin extends View {
  @state() private entry = { url: address.value, password: '' };
  @state() private user = '';

  override async initialize(): Promise<void> {
    this.user = await idExt_getValoreCfgPropByCodice(db, 'user');
  }

  protected override render(): TemplateResult {
    return html`
      <section>
        <ion-input id="idUrlMerovanConn" class="field" label="url" label-placement="stacked" type="url" ${bind(this.entry, 'url')}></ion-input>
        <ion-input id="idIduserConn" class="field" label="user" label-placement="stacked" readonly .value=${this.user}></ion-input>
        <masked-field id="idpwdConn" label="pwd" ${bind(this.entry, 'password')}></masked-field>
        ${button('idPasswordUpdate', 'mob.G_AggiornaCredenziali', () => this.logIn())}
      </section>`;
  }

  private async logIn(): Promise<void> {
    if (!await updateLogin(db, this.entry.url, this.entry.password)) return;
    this.entry = { url: address.value, password: '' };
    await idS_mostraMessaggio(text('mob.G_DatiAggiornati'));
  }
}
