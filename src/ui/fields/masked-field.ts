import { eyeOffOutline, eyeOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { iconButton, type Changed } from '../pieces.ts';
import { View } from '../view.ts';

/** A field for a password, with a button that makes it readable. */
@customElement('masked-field')
export class MaskedField extends View {
  @property() label = '';
  @property({ attribute: false }) value = '';
  /** The id of the button. */
  @property() reveal?: string;
  @state() private legible = false;

  protected override render(): TemplateResult {
    return html`
      <ion-input class="field" label=${this.label} label-placement="stacked" type=${this.legible ? 'text' : 'password'} .value=${this.value}
        @ionInput=${(event: Changed<HTMLIonInputElement>) => { this.value = event.target.value as string; }}>
        <span slot="end" id=${this.reveal ?? nothing}>${iconButton(this.legible ? eyeOffOutline : eyeOutline, text('mob.G_MostraPassword'), this.toggle)}</span>
      </ion-input>`;
  }

  override focus(): void {
    void this.querySelector('ion-input')!.setFocus();
  }

  private readonly toggle = (): void => {
    this.legible = !this.legible;
    this.focus(); // so that the keyboard stays open
  };
}
