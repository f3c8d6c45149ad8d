import { gridOutline, helpCircleOutline, locationOutline, notificationsOutline, trashBinOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import { isAttivoConsuntiv } from '#core/company/modules.ts';
import { idDev_inviaReportApp } from '#core/support-report.ts';
import { db } from '#database/db.ts';
import { gps_apriSettings, openAppSettings } from '#device/app.ts';
import { all_svuotaCache } from '#device/files.ts';
import { isPushGranted } from '#device/push.ts';
import { ask, idOrd_openConfirm, idS_mostraMessaggio } from '#ui/dialogs.ts';
import { find } from '#ui/stack.ts';
import { View } from '#ui/view.ts';
import { idDesk_resetDesktop } from '../../desktop/places.ts';
import { permessiPush } from '../../notifications.ts';
import { entry } from './buttons.ts';

/** The permissions of the app on this device, and functions that help when something is wrong with it. */
@customElement('settings-device')
export class SettingsDevice extends View {
  @state() private notified = false;

  override async initialize(): Promise<void> {
    this.notified = await isPushGranted();
  }

  protected override render(): TemplateResult {
    return html`
      <section>
        <div class="card">
          ${this.notified
            ? entry('idAggiornaNotifica', notificationsOutline, 'mob.G_notificheAttive')
            : entry('idAggiornaNotifica', notificationsOutline, 'mob.G_attivaNotifiche', () => this.enablePush())}
          ${isAttivoConsuntiv() ? entry('idAggiornaGps', locationOutline, 'mob.G_attivaGps', gps_apriSettings) : nothing}
          ${entry('idResetDesktop', gridOutline, 'mob.G_ResetDesktop', resetDesktop)}
          ${entry('idSvuotaCache', trashBinOutline, 'mob.G_SvuotaCache', emptyCache)}
          ${entry('idInviaReport', helpCircleOutline, 'mob.G_InviaReport', () => idDev_inviaReportApp(db))}
        </div>
      </section>`;
  }

  /** Opens the device's settings, where the user can allow notifications. */
  private async enablePush(): Promise<void> {
    await openAppSettings();
    await ask('', text('mob.Not_ProsConfNot'));
    await this.initialize();
    if (this.notified) permessiPush(db).catch(console.warn); // not awaited, because the push service may not answer for a long time
  }
}

async function resetDesktop(): Promise<void> {
  if (!await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.G_ResetDesktopAlert'))) return;
  await idDesk_resetDesktop(db, getIdDitta());
  await find('idMain')?.initialize();
}

async function emptyCache(): Promise<void> {
  if (!await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.G_ConfermaSvuotaCache'))) return;
  await all_svuotaCache().catch(worded((reason) => `${text('mob.G_ImpSvuotareCache')} : ${reason}`));
  await idS_mostraMessaggio(text('mob.G_CacheSvuotata'));
}
