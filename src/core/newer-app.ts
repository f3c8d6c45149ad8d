// Tells the user when the server knows a newer version of the app.
import { Failure } from '#base/failure.ts';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { getAppVersion } from '#device/identity.ts';
import { idOrd_openConfirm_3_option } from '#ui/dialogs.ts';

/** "V": the user was told of a newer app; "N": the user doesn't want to be told again; "A": there is none. */
export const versionNotice = stored<'' | 'V' | 'N' | 'A'>('APPVERCTR', '');
/** While this holds a text, the user is not told of a newer app. A full synchronisation asks for the companies many times. */
export const toldEnough = stored('ConfermaSyncAppOld', '');

/** Tells the user when there is a newer version than this one. It fails when the user wants to update first. */
export async function tellOfNewerApp(newest: number): Promise<void> {
  if (newest <= getAppVersion()) versionNotice.value = 'A';
  if (!(newest > getAppVersion())) return; // this also covers a version that is not a number
  if (versionNotice.value === 'A') versionNotice.value = '';
  if (versionNotice.value === 'N' || toldEnough.value) return;
  versionNotice.value = 'V';
  const ways = [text('mob.G_Continuare'), text('mob.G_NonMostrare'), text('mob.G_Interrompere')] as const;
  const chosen = await idOrd_openConfirm_3_option(text('mob.G_Attenzione'), text('mob.G_VersioneObsoleta'), ways);
  if (chosen === 2) versionNotice.value = 'N';
  if (chosen === 3) throw new Failure(text('mob.G_ImpossibileCaricareDati'));
}
