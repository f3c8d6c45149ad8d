// The data of the toolkit page: articles with their pictures.

/** For buttons without a function. */
export const none = (): void => {};

/** A drawing instead of a photo. */
const drawing = (colour: string): string => `data:image/svg+xml,${encodeURIComponent(`
  <svg xmlns="http://www.w3.org/2000/svg" width="900" height="600"><rect width="900" height="600" fill="#fff"/>
  <path d="M330 90h80l40 90 40-90h80l70 90v330H260V180z" fill="${colour}"/><path d="M260 390h380v50H260z" fill="#e9e4f5"/></svg>`)}`;
export const pictures = ['#f47b20', '#e8d91c', '#2a4bb0', '#c62f33', 'missing'].map((colour) => (colour === 'missing' ? '/missing.png' : drawing(colour)));

export interface Article { id: number; code: string; title: string; price: string; quantity: string }
export const articles: readonly Article[] = [
  ['TR18-2B', 'Trapano avvitatore 18V con 2 batterie 4,0 Ah', '161,60', '3'], ['PU-HSS19', 'Set punte HSS 19 pezzi in cassetta metallica', '21,29', '10'],
  ['VT4X40-Z', 'Viti truciolari 4x40 zincate', '0,035', '0'], ['SM125', 'Smerigliatrice angolare 125 mm 1.100 W', '-78,66', '-1'],
  ['GU-NIT', 'Guanti in nitrile taglie assortite', '2,15', '0'],
].map(([code, title, price, quantity], id) => ({ id, code, title, price, quantity }) as Article);
