// The server says which version of the app is the newest.
import { Failure } from '#base/failure.ts';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { getAppVersion } from '#device/identity.ts';
import { idOrd_openConfirm_3_option } from '#ui/dialogs.ts';

/** What the user knows of a newer app: "V" he was told, "N" he wants to hear no more of it, "A" there is none. */
export const versionNotice = stored<'' | 'V' | 'N' | 'A'>('APPVERCTR', '');
/** While it holds something, nobody is told of a newer app: a full synchronisation asks for the companies many times. */
export const toldEnough = stored('ConfermaSyncAppOld', '');

/** Tells the user when the newest version is not this one. Fails when he would rather update first. */
export async function tellOfNewerApp(newest: number): Promise<void> {
  if (newest <= getAppVersion()) versionNotice.value = 'A';
  if (!(newest > getAppVersion())) return; // not a number, too
  if (versionNotice.value === 'A') versionNotice.value = '';
  if (versionNotice.value === 'N' || toldEnough.value) return;
  versionNotice.value = 'V';
  const ways = [text('mob.G_Continuare'), text('mob.G_NonMostrare'), text('mob.G_Interrompere')] as const;
  const chosen = await idOrd_openConfirm_3_option(text('mob.G_Attenzione'), text('mob.G_VersioneObsoleta'), ways);
  if (chosen === 2) versionNotice.value = 'N';
  if (chosen === 3) throw new Failure(text('mob.G_ImpossibileCaricareDati'));
}
