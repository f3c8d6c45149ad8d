import { stored } from '#base/shared.ts';

/** Whether articles of a company have come since its catalogues were last downloaded. All catalogues are asked for then, because they name these articles. */
export const newArticles = (company: number) => stored(`newArticles_${company}`, false);
