import { Camera } from '@capacitor/camera';
import { Capacitor } from '@capacitor/core';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { PhoneFolder } from './folders/phone.ts';
import { pickFile } from './pick-file.ts';

/** The size of a picture that Android makes beside the photo, and that nobody needs. Without it, it would have as many pixels as the photo. */
const thumbnail = { targetWidth: 100, targetHeight: 100 };

/** Takes a photo. In a browser the user chooses a picture instead. The result is undefined when he cancels. */
export async function openCamera(): Promise<File | undefined> {
  if (!Capacitor.isNativePlatform()) return pickFile('image/*');
  const photo = await Camera.takePhoto({ quality: 70, correctOrientation: true, ...Capacitor.getPlatform() === 'android' && thumbnail })
    .catch((error: Error & { code?: string }) => {
      if (error.code === 'OS-PLUG-CAMR-0003') throw new Failure(text('mob.G_CameraRefused'), { cause: error });
      if (!/cancel/i.test(error.message)) throw error;
    });
  if (!photo) return undefined;
  const [place, name] = photo.uri!.split(/\/(?=[^/]*$)/) as [string, string];
  const folder = new PhoneFolder(undefined, () => place);
  try {
    return new File([await folder.file(name)], name, { type: 'image/jpeg' });
  } finally {
    await folder.remove(name);
  }
}
