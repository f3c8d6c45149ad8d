import { html, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { longMoment } from '#base/dates.ts';
import { setting } from '#core/company/company.ts';
import { versionNotice } from '#core/newer-app.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import { db } from '#database/db.ts';
import { deviceInfo, getVersionCode } from '#device/identity.ts';
import { isPushGranted } from '#device/push.ts';
import { value } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';

const unavailable = 'unavailable';

function moment(milliseconds: string): string {
  const time = Number(milliseconds);
  return time ? longMoment(time) : unavailable;
}

/** The information that the support asks the user for. */
@customElement('settings-info')
export class SettingsInfo extends View {
  @state() private notified = false;
  @state() private upgraded = '';

  override async initialize(): Promise<void> {
    this.upgraded = await idExt_getValoreCfgPropByCodice(db, 'AGGAP');
    this.notified = await isPushGranted();
  }

  protected override render(): TemplateResult {
    const { appve, uuid, tipodis, osy, osv } = deviceInfo();
    const isNewest = ['', 'A'].includes(versionNotice.value);
    return html`
      <h3 class="section">Tolvaro</h3>
      <dl class="values card">
        ${value('APP Ver:', appve)}${value('Version Code:', getVersionCode())}${value('Notification:', String(this.notified))}
        ${value('Installed:', moment(this.upgraded))}${value('UUID:', uuid)}${value('id Device:', deviceNumber.value)}
        ${value('Device:', tipodis)}${value('OS:', osy)}${value('OS Ver:', osv)}
        ${value('MRV align:', isNewest ? 'OK' : 'NO')}${value('Doc fromDay:', setting('DAPPD') || unavailable)}
      </dl>
      <h3 class="section">Icons Source:</h3>
      <dl class="values card">${value('Ionicons', 'MIT, ionic.io/ionicons')}</dl>`;
  }
}
