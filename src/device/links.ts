// Opens other apps of the device: phone, messages, mail and maps.
import { openInBrowser } from './browser.ts';
import { getOsType } from './identity.ts';

const number = (text: string): string => text.replace(/[^\d+*#]/g, '').replaceAll('#', '%23');

/** A link that calls a number or writes to an address. */
export const phoneLink = (text: string): string => `tel:${number(text)}`;
export const mailLink = (address: string): string => `mailto:${encodeURIComponent(address).replaceAll('%40', '@')}`;

export const callNumber = (text: string): void => location.assign(phoneLink(text));
export const textNumber = (text: string): void => location.assign(`sms:${number(text)}`);
export const writeMail = (address: string): void => location.assign(mailLink(address));

/** Shows an address on the map. */
export async function idExt_localizza(address: string): Promise<void> {
  const words = address.split(' ').map(encodeURIComponent).join('+');
  const system = getOsType();
  if (system) location.assign(system === 'Android' ? `geo:0,0?q=${words}` : `maps:q=${words}`);
  else await openInBrowser(`https://www.openstreetmap.org/search?query=${words}`);
}
