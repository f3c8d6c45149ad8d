// What the name of a file says about it.
import { archiveOutline, attachOutline, cubeOutline, documentOutline, documentTextOutline, easelOutline, filmOutline, gridOutline, imageOutline, lockClosedOutline, mailOutline, musicalNotesOutline, readerOutline, codeSlashOutline, browsersOutline } from 'ionicons/icons';
import { big, formatted, rounded } from '#base/amount.ts';

const icons: readonly (readonly [icon: string, extensions: string])[] = [
  [filmOutline, '3gp avi flv mkv mov mp4 mpg qt'],
  [archiveOutline, '7z rar zip'],
  [imageOutline, 'bmp gif jpeg jpg png tif tiff'],
  [gridOutline, 'csv xls xlsx'],
  [documentTextOutline, 'doc docx rtf'],
  [cubeOutline, 'dwg dxf'],
  [mailOutline, 'eml msg'],
  [browsersOutline, 'exe'],
  [codeSlashOutline, 'htm html'],
  [musicalNotesOutline, 'mp3 ogg wav'],
  [documentOutline, 'pdf'],
  [easelOutline, 'ppt pptx'],
  [readerOutline, 'txt'],
  [lockClosedOutline, 'p7m'],
];

/** The part after the last point: "PDF" for "offer.2.PDF?v=1". A name without a point is returned whole. */
export const all_getEstensioneFile = (name: string): string => name.slice(name.lastIndexOf('.') + 1).split('?')[0]!;

/** The icon for a file, by its name. */
export function all_getIconaFile(name: string): string {
  const extension = all_getEstensioneFile(name).toLowerCase();
  return icons.find(([, extensions]) => extensions.split(' ').includes(extension))?.[0] ?? attachOutline;
}

/** Whether a file with this extension is a picture. */
export const all_isImmagine = (extension: string): boolean =>
  ['JPG', 'JPEG', 'PNG', 'GIF', 'WEBP', 'TIFF', 'PSD', 'RAW', 'BMP', 'HEIF', 'INDD'].includes(extension.toUpperCase());

/** A size as text: 1500 is "1,50 kB". */
export function all_calcolaDimensioneDaKb(size: number): string {
  const units = ['B', 'kB', 'MB', 'GB', 'TB', 'PB'];
  let [rest, unit] = [size, 0];
  while (rest > 1000 && unit < units.length - 1) [rest, unit] = [rest / 1000, unit + 1];
  return `${formatted(rounded(big(rest)))} ${units[unit]}`;
}
