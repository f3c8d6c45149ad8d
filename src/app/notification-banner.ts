import { html, nothing, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import type { PushMessage } from '#device/push.ts';
import { swipe } from '#ui/swipe.ts';
import { View } from '#ui/view.ts';
import { areaOf, banner, openNotified } from './notifications.ts';

/** Shows a notification at the top of the screen. A tap opens what it is about, a swipe takes it away. */
@customElement('notification-banner')
export class NotificationBanner extends View {
  protected override render(): TemplateResult | typeof nothing {
    const message = banner.value;
    if (!message) return nothing;
    const { label } = areaOf(message);
    return html`
      <button type="button" id="idNotificeFore" @touchstart=${(event: TouchEvent) => swipe(event, () => { banner.value = null; })} @click=${() => this.tapped(message)}>
        ${label ? html`<small id="idNotifLabelArea">${text(label)}</small>` : nothing}
        <strong id="idNoteLabelTitle">${message.title}</strong>
        <span id="idNoteLabelMessage">${message.message}</span>
      </button>`;
  }

  private tapped(message: PushMessage): void {
    banner.value = null;
    if (!areaOf(message).atOnce) openNotified(message); // the others are open already
  }
}
