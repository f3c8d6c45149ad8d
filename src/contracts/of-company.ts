import { sql, type Query } from '#database/sql.ts';

/** The condition for the contracts of a company. Those of older versions name none, and belong to every company. */
export const ofCompany = (company: number): Query => sql`ifnull(id_ditta, ${company}) = ${company}`;
