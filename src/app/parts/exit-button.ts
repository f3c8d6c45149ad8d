import { nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { getOsType } from '#device/identity.ts';
import { backButton } from '#ui/page-head.ts';

/** A button that closes the app, in the place of the back button. Only Android allows this. */
export const exitButton = (id: string): TemplateResult | typeof nothing => (getOsType() === 'Android'
  ? backButton(text('mob.G_ExitTitle'), id)
  : nothing);
