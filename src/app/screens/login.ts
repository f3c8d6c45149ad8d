import { helpCircleOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { demoLogin } from '#core/server/login.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import { idDev_inviaReportApp } from '#core/support-report.ts';
import { db } from '#database/db.ts';
import { exitApp } from '#device/app.ts';
import { act } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import '#ui/fields/masked-field.ts';
import { iconButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { completeLogin, login } from '../login.ts';
import { exitButton } from '../parts/exit-button.ts';

declare global {
  interface Elements { loginPanel: Login }
}

/** The first screen until a user has logged in. */
@screen('loginPanel')
export class Login extends Screen {
  @state() private entry = { url: '', user: '', password: '' };

  override async initialize(): Promise<void> {
    const [url, user] = await Promise.all((['url', 'user'] as const).map((code) => idExt_getValoreCfgPropByCodice(db, code)));
    this.entry = { url: url!, user: user!, password: '' };
    if (demoLogin) this.entry = { ...demoLogin, url: new URL(demoLogin.path, location.href).href };
    const isAside = this.updateComplete.then(setContractsAside).catch(console.warn);
    if (user) void act(async () => { // the user has changed to another server, or the app was killed during the login
      await isAside;
      await completeLogin(db);
      this.close();
    });
  }

  override async mayLeave(): Promise<boolean> {
    await exitApp();
    return false;
  }

  protected override render(): TemplateResult {
    const { entry } = this;
    return html`
      <header class="bar">
        ${exitButton('idSettingsBackButton')}
        <h1>Login</h1>
        ${iconButton(helpCircleOutline, text('mob.G_InviaReport'), () => act(() => idDev_inviaReportApp(db)))}
      </header>
      <div class="scroll welcome">
        <form class="login" novalidate @submit=${this.submit}>
          <h1>Tolvaro</h1>
          <ion-input id="idurlmerovan" class="field" label="Url" label-placement="stacked" type="url" ${bind(entry, 'url')}></ion-input>
          <ion-input id="ididuser" class="field" label="User" label-placement="stacked" ${bind(entry, 'user')}></ion-input>
          <masked-field id="idpwd" label="Password" reveal="mostraPwd" ${bind(entry, 'password')}></masked-field>
          <button type="submit" id="idSettingsLogin" class="btn main">Login</button>
        </form>
      </div>`;
  }

  private submit(event: Event): void {
    event.preventDefault();
    const { url, user, password } = this.entry;
    void act(async () => {
      await login(db, url, user, password);
      this.close();
    });
  }
}

/** The signed contracts of the last user are not among those of the next one. */
async function setContractsAside(): Promise<void> {
  const { idContrHlv_BackupContr } = await import('../subsystems.ts');
  await idContrHlv_BackupContr();
}
