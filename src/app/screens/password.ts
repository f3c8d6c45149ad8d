import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { logInAgain } from '#core/server/login.ts';
import { address } from '#core/server/request.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import '#ui/fields/masked-field.ts';
import { value } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';

declare global {
  interface Elements { passwordAgain: PasswordAgain }
}

/** Asks for the password when the server has ended the login, and answers whether the user has logged in again. Then the interrupted work goes on. */
@screen('passwordAgain')
export class PasswordAgain extends Screen<void, boolean> {
  override readonly panel = true;
  override readonly low = true;
  override readonly firm = true;
  private readonly entry = { password: '' };
  @state() private user = '';

  override async initialize(): Promise<void> {
    this.user = await idExt_getValoreCfgPropByCodice(db, 'user');
  }

  protected override render(): TemplateResult {
    return html`
      <header class="panel-head"><h2>${text('mob.G_PasswordAgain')}</h2></header>
      <form class="panel-body" novalidate @submit=${this.submit}>
        <dl class="values">${value('User', this.user)}${value('Url', address.value)}</dl>
        <masked-field autofocus label="Password" ${bind(this.entry, 'password')}></masked-field>
      </form>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${() => this.close()}>${text('mob.G_Annulla')}</button>
        <button type="button" class="btn main" @click=${this.submit}>Login</button>
      </footer>`;
  }

  private readonly submit = (event: Event): void => {
    event.preventDefault();
    void act(async () => {
      await logInAgain(db, this.entry.password);
      this.close(true);
    });
  };
}
