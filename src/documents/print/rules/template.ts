// Fills the templates that the back office has for prints. They are HTML with places for values: "($cod_art$)".

/** Markup that is put into a page as it is. Everything else is text. */
export interface Markup { readonly markup: string }

export type Values = Readonly<Record<string, string | number | Markup | null | undefined>>;

const signs: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', '\n': '<br>', '\r': '' };
const escaped = (text: string): string => text.replace(/[&<>"\r\n]/g, (sign) => signs[sign]!);

/** The place of a signature. It keeps its text, which other programs for signing look for. */
export const SIGNATURE = 'data-signature';
const signature: Markup = { markup: `<span ${SIGNATURE}>($firma$)</span>` };

/** Puts values into a template. One that is empty leaves its place blank, and a place without a value stays. What looks like a place inside a value is text. */
export const filled = (template: string, values: Values): string => template.replace(/\(\$(\w+)\$\)/g, (place, name: string) => {
  const value = name === 'firma' ? signature : values[name];
  if (value === undefined && !(name in values)) return place;
  return typeof value === 'object' && value ? value.markup : escaped(String(value ?? ''));
});

/** The template of a row with what comes before and after the rows: they are the body of a table. Without one there are no rows. */
export function rowTemplate(body: string): { readonly before: string; readonly row: string; readonly after: string } | undefined {
  const [, before, row, after] = /^(.*?<tbody[^>]*>)(.*)(<\/tbody>.*)$/is.exec(body) ?? [];
  return before === undefined ? undefined : { before, row: row!, after: after! };
}
