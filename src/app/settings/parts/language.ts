import { checkmarkOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { currentLanguage, idL_ricaricaLingua, languages } from '#core/configuration/language.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { icon } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';

/** The languages of the app. To choose another one the server is needed, because it has the company's customised texts. */
@customElement('settings-language')
export class SettingsLanguage extends View {
  @state() private language: string | undefined;

  override async initialize(): Promise<void> {
    this.language = await currentLanguage(db);
  }

  protected override render(): TemplateResult | typeof nothing {
    if (!this.language) return nothing;
    return html`
      <h3 class="section">${text('mob.G_Selan')}</h3>
      <div id="idChoseYourLanguage" class="card">${[...languages].map(([code, { name }]) => this.entry(code, name))}</div>`;
  }

  private entry(code: string, name: string): TemplateResult {
    const isChosen = code === this.language;
    const choose = (): Promise<void> => act(async () => {
      await idL_ricaricaLingua(db, code);
      await this.initialize();
      if (this.language !== code) throw new Failure(text('mob.Doc_FunzioneNonDisponibileSuMrv'));
    }, text('mob.Load_LoadLang'));
    return html`
      <button type="button" id="idRadioLingue_${code}" class="option" role="radio" aria-checked=${isChosen} @click=${choose}>
        ${name}${isChosen ? icon(checkmarkOutline) : nothing}
      </button>`;
  }
}
