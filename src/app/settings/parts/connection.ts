import { html, nothing, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { mayChangePassword } from '#core/company/modules.ts';
import { db } from '#database/db.ts';
import { View } from '#ui/view.ts';
import { isSureToErase, startAnew } from '../erase.ts';
import { button } from './buttons.ts';
import './companies.ts';
import './device.ts';
import './login.ts';
import './password.ts';

/** The login, the companies, and functions that help when something is wrong. */
@customElement('settings-connection')
export class SettingsConnection extends View {
  protected override render(): TemplateResult {
    return html`
      <div class="settings">
        <settings-login></settings-login>
        <settings-companies></settings-companies>
        <settings-device></settings-device>
        ${mayChangePassword() ? html`<settings-password></settings-password>` : nothing}
        <section>${button('idUserDataErase', 'mob.G_CancDatiUte', erase, 'danger')}</section>
      </div>`;
  }
}

async function erase(): Promise<void> {
  if (await isSureToErase(db, text('mob.G_EraseTitle'), text('mob.G_EraseQuestion'))) await startAnew(db);
}
