import { cloudDoneOutline, cloudOfflineOutline } from 'ionicons/icons';
import type { TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { badge } from './pieces.ts';

/** Says whether something is as on the server or, without a value, whether there is a connection. */
export const onlineBadge = (isOnline = idDev_checkNetwork() !== false): TemplateResult =>
  (isOnline ? badge('good', cloudDoneOutline, text('mob.G_Online')) : badge('bad', cloudOfflineOutline, text('mob.G_Offline')));
