// Changes pictures before they are sent.
import { reduced, split } from './rules/limits.ts';

/** Makes a picture as small as it is sent. A PNG becomes a JPEG in any case, and other files stay as they are. */
export async function ottimizzaImg(file: File): Promise<File> {
  const [base, extension] = split(file.name);
  if (!/^\.(png|jpe?g)$/i.test(extension)) return file;
  const picture = await createImageBitmap(file);
  try {
    const whole = { x: 0, y: 0, width: picture.width, height: picture.height };
    const [width, height] = reduced(whole.width, whole.height);
    if (width === whole.width && height === whole.height && !/png/i.test(extension)) return file;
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
  if (result.type === 'image/jpeg') {
    context.fillStyle = 'white'; // otherwise what is transparent becomes black
    context.fillRect(0, 0, result.width, result.height);
  }
  context.drawImage(picture, x, y, width, height, 0, 0, result.width, result.height);
  return canvas.convertToBlob(result);
}
