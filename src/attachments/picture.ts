// Changes pictures before they are sent.
import { reduced, split } from './rules/limits.ts';

/** Whether a picture has the format in which some phones keep their photos, and which many computers can't open. */
export const isHeic = (name: string): boolean => /\.hei[cf]$/i.test(name);

/** Makes a picture as small as it is sent. Only a JPEG that is small enough stays as it is, and so do files that are no pictures. */
export async function ottimizzaImg(file: File): Promise<File> {
  const [base, extension] = split(file.name);
  if (!/^\.(png|jpe?g)$/i.test(extension) && !isHeic(file.name)) return file;
  const picture = await createImageBitmap(file).catch((error) => { if (!isHeic(file.name)) throw error; });
  if (!picture) return file; // Android can't read this format, but the office may
  try {
    const whole = { x: 0, y: 0, width: picture.width, height: picture.height };
    const [width, height] = reduced(whole.width, whole.height);
    if (width === whole.width && height === whole.height && /jpe?g/i.test(extension)) return file;
    return new File([await drawn(picture, whole, { width, height, type: 'image/jpeg', quality: 0.7 })], `${base}.jpeg`);
  } finally {
    picture.close(); // a large photo takes 50 MB
  }
}

interface Area { readonly x: number; readonly y: number; readonly width: number; readonly height: number }
interface Result { readonly width: number; readonly height: number; readonly type: string; readonly quality: number }

/** Draws a part of a picture at another size. */
export async function drawn(picture: ImageBitmap | HTMLImageElement, { x, y, width, height }: Area, result: Result): Promise<Blob> {
  const canvas = new OffscreenCanvas(result.width, result.height);
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high'; // otherwise small print on a large photo can't be read any more
  if (result.type === 'image/jpeg') {
    context.fillStyle = 'white'; // otherwise what is transparent becomes black
    context.fillRect(0, 0, result.width, result.height);
  }
  context.drawImage(picture, x, y, width, height, 0, 0, result.width, result.height);
  return canvas.convertToBlob(result);
}
