import { gridOutline, helpCircleOutline, locationOutline, notificationsOutline, trashBinOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { worded } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { idSca_aggiornaSyncScadAuto, idSca_getScadAuto } from '#core/automatic-deadlines.ts';
import { getIdDitta } from '#core/company/company.ts';
import { isAttivoConsuntiv } from '#core/company/modules.ts';
import { serverVersion } from '#core/configuration/stored.ts';
import { address } from '#core/server/request.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import { idDev_inviaReportApp } from '#core/support-report.ts';
import { db } from '#database/db.ts';
import { gps_apriSettings, openAppSettings } from '#device/app.ts';
import { all_svuotaCache } from '#device/files.ts';
import { isPushGranted } from '#device/push.ts';
import { act } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import { ask, askToDestroy, idOrd_openConfirm, idS_mostraMessaggio } from '#ui/dialogs.ts';
import '#ui/fields/masked-field.ts';
import { icon } from '#ui/pieces.ts';
import { find } from '#ui/stack.ts';
import { View } from '#ui/view.ts';
import { idA_aggiornaListaDitta } from '../../companies.ts';
import { idDesk_resetDesktop } from '../../desktop/places.ts';
import { gui_prepare_initial_setting } from '../../home.ts';
import { permessiPush } from '../../notifications.ts';
import { changePassword, updateLogin } from '../account.ts';
import { eraseUserData } from '../erase.ts';
import { hasDeadlines, includeInSync, nameWithAgent, syncChoices, type SyncChoice } from '../sync-choices.ts';

const noPasswords = { oldPwd: '', newPwd: '', confPwd: '' };

/** The login, the companies, and the means against whatever is wrong. */
@customElement('settings-connection')
export class SettingsConnection extends View {
  @state() private login = { url: address.value, user: '', password: '' };
  @state() private passwords = { ...noPasswords };
  @state() private companies: readonly SyncChoice[] = [];
  @state() private deadlines = false;
  @state() private notified = false;

  override async initialize(): Promise<void> {
    const [user, companies, deadlines] = await Promise.all([idExt_getValoreCfgPropByCodice(db, 'user'), syncChoices(db), hasDeadlines(db)]);
    this.login = { ...this.login, user };
    this.companies = companies;
    this.deadlines = deadlines; // all at once: the page moves only once
    this.notified = await isPushGranted();
  }

  protected override render(): TemplateResult {
    return html`
      <div class="settings">
        <section>
          <ion-input id="idUrlMerovanConn" class="field" label="url" label-placement="stacked" type="url" autocorrect="off" ${bind(this.login, 'url')}></ion-input>
          <ion-input id="idIduserConn" class="field" label="user" label-placement="stacked" readonly .value=${this.login.user}></ion-input>
          <masked-field id="idpwdConn" label="pwd" ${bind(this.login, 'password')}></masked-field>
          ${button('idPasswordUpdate', 'mob.G_AggiornaCredenziali', () => this.updateLogin())}
        </section>
        ${this.synchronisation()}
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
        </section>
        ${Number.parseInt(serverVersion.value) >= 37700 ? this.passwordChange() : nothing}
        <section>${button('idUserDataErase', 'mob.G_CancDatiUte', erase, 'danger')}</section>
      </div>`;
  }

  private async updateLogin(): Promise<void> {
    const { url, user, password } = this.login;
    if (!await updateLogin(db, url, user, password)) return;
    this.login = { url: address.value, user, password: '' };
    await idS_mostraMessaggio(text('mob.G_DatiAggiornati'));
  }

  private synchronisation(): TemplateResult {
    const tick = ({ id }: SyncChoice) => ({ target }: Event & { target: HTMLIonToggleElement }): Promise<void> => act(() => includeInSync(db, id, target.checked));
    const tickDeadlines = ({ target }: Event & { target: HTMLIonToggleElement }): Promise<void> => act(() => idSca_aggiornaSyncScadAuto(db, target.checked));
    const refresh = async (): Promise<void> => {
      await idA_aggiornaListaDitta(db);
      await this.initialize();
      await gui_prepare_initial_setting();
    };
    return html`
      <section>
        <h3 class="section">${text('mob.G_AziendeSincronizzabili')}</h3>
        <div id="idAziendeDaSyncro" class="card">
          ${this.companies.map((company) => html`
            <ion-item><ion-toggle .checked=${company.syncro === 'S'} @ionChange=${tick(company)}>${nameWithAgent(company)}</ion-toggle></ion-item>`)}
          ${this.deadlines
            ? html`
              <ion-item>
                <ion-toggle id="idCheckSyncScadAuto" .checked=${idSca_getScadAuto()} @ionChange=${tickDeadlines}>${text('mob.G_IncludiScadInSincTutto')}</ion-toggle>
              </ion-item>`
            : nothing}
        </div>
        ${button('idRefreshListaDitte', 'mob.G_Refresh', refresh)}
      </section>`;
  }

  /** The permission is given in the settings of the device. */
  private async enablePush(): Promise<void> {
    await openAppSettings();
    await ask('', text('mob.Not_ProsConfNot'));
    this.notified = await isPushGranted();
    if (this.notified) permessiPush(db).catch(console.warn); // without a network the push service may not answer for long
  }

  private passwordChange(): TemplateResult {
    const { passwords } = this;
    const change = async (): Promise<void> => {
      await changePassword(db, this.login.user, passwords);
      this.passwords = { ...noPasswords };
      await idS_mostraMessaggio(text('mob.G_PasswordCambiata'));
    };
    return html`
      <section>
        <h3 class="section">${text('mob.G_CambiaPassword')}</h3>
        <masked-field id="idOldPassword" label=${text('mob.G_OldPassword')} ${bind(passwords, 'oldPwd')}></masked-field>
        <masked-field id="idNewPassword" label=${text('mob.G_NewPassword')} ${bind(passwords, 'newPwd')}></masked-field>
        <masked-field id="idConfNewPassword" label=${text('mob.G_ConfirmPassword')} ${bind(passwords, 'confPwd')}></masked-field>
        ${button('idBtnCambiaPwd', 'mob.G_CambiaPassword', change)}
      </section>`;
  }
}

/** Without work there is nothing left to do. */
const entry = (id: string, svg: string, label: TextKey, work?: () => Promise<unknown>): TemplateResult =>
  html`<button type="button" id=${id} class="option" ?disabled=${!work} @click=${() => work && act(work)}>${text(label)}${icon(svg)}</button>`;

const button = (id: string, label: TextKey, work: () => Promise<unknown>, look = ''): TemplateResult =>
  html`<button type="button" id=${id} class="btn ${look}" @click=${() => act(work)}>${text(label)}</button>`;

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

async function erase(): Promise<void> {
  if (!await askToDestroy(text('mob.G_EraseTitle'), text('mob.G_EraseQuestion'), text('mob.CD_Cancella'))) return;
  await eraseUserData(db);
  location.reload(); // nothing of the old user stays in memory
}
