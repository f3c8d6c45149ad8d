import { stored } from '#base/shared.ts';

/** Whether articles of a company have come since its catalogues were last downloaded. All catalogues are asked for then, because they name these articles. */
export const newArticles = (company: number) => stored(`newArticles_${company}`, false);

/** The same for its delivery tables. An article that comes back needs its table, also if that has not changed. */
export const newInDeliveries = (company: number) => stored(`newInDeliveries_${company}`, false);
