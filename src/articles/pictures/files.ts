// The names of stored pictures.
import { safeName } from '#base/safe-name.ts';

const folders = { art: 'ImgArticoli', col: 'ImgColori', clsa: 'ImgClsArt' } as const;

/** Pictures of articles, colours or classes. */
export type PictureKind = keyof typeof folders;

/** The folder of the pictures of an article or, without its code, of a company. */
export const pictureFolder = (kind: PictureKind, company: number, article?: string | null): string =>
  `Articoli/${folders[kind]}/${company}${article ? `/${safeName(article)}` : ''}`;

/** The name under which a picture is stored. */
export const pictureName = (name: string): string => safeName(name.replaceAll(' ', '_'));

/** The path of the picture that stands for an article in lists. It is named after the article's code. */
export const mainPicture = (company: number, article: string): string => `${pictureFolder('art', company, article)}/${pictureName(article)}`;
