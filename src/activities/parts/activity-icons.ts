import { businessOutline, callOutline, carOutline, constructOutline, homeOutline, layersOutline, playOutline, storefrontOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { badge, icon } from '#ui/pieces.ts';
import '../activities.css';
import type { ActivityHeader } from '../records.ts';

/** 1:05 */
export const hoursText = (minutes = 0): string => `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`;

const types: Readonly<Record<string, string>> = { S: homeOutline, T: callOutline, C: layersOutline };

/** The type of an activity and its subtype. */
export const typeLine = ({ tp = '', des_tp = tp, st_tp }: ActivityHeader): TemplateResult =>
  html`${types[tp] ? icon(types[tp]) : nothing} ${[des_tp, st_tp].filter(Boolean).join(' - ')}`;

/** The icon of the customer or prospect that an activity is for. */
export const subjectIcon = ({ tipo }: Pick<ActivityHeader, 'tipo'>): readonly [svg: string, label: string] =>
  (tipo === 'P' ? [businessOutline, text('mob.Att_Prospect')] : [storefrontOutline, text('mob.Att_Soggetto')]);

export const runningBadge = (): TemplateResult => badge('good', playOutline, text('mob.Att_Running'));

/** Time on the road and at work, if the activity can have them. */
export const effort = (travel: string | undefined, work: string | undefined): TemplateResult => html`
  <span class="effort">
    ${travel === undefined ? nothing : html`<span>${icon(carOutline, text('mob.Att_TotTempoViaggio'))} ${travel}</span>`}
    ${work === undefined ? nothing : html`<span>${icon(constructOutline, text('mob.Att_TotTempoAttivita'))} <b>${work}</b></span>`}
  </span>`;
