// Who gets a mail.
import { text } from '#base/texts.ts';
import type { IndirizziMailDocRow } from '#database/rows.ts';

/** The recipients, those who get a copy, and those whom the others don't see, in the order in which they are stored. */
export const kinds = ['TO', 'CC', 'CCN'] as const;
export type Kind = typeof kinds[number];
export type Recipients = Readonly<Record<Kind, readonly string[]>>;

/** The words for the kinds. The first two are the same in all languages. */
export const kindNames: Readonly<Record<Kind, string>> = { TO: 'To', CC: 'Cc', get CCN() { return text('mob.G_MailCcn'); } };

export const recipientsOf = (stored: readonly IndirizziMailDocRow[] = []): Recipients => {
  const of = (kind: Kind): string[] => stored.filter(({ tipo }) => tipo === kind).map(({ email }) => email ?? '');
  return { TO: of('TO'), CC: of('CC'), CCN: of('CCN') };
};

/** Adds addresses, and lists those that can't be one. */
export function withAddresses(recipients: Recipients, kind: Kind, typed: readonly string[]): { readonly recipients: Recipients; readonly refused: readonly string[] } {
  const given = typed.map((address) => address.trim()).filter(Boolean);
  const isAddress = (text: string): boolean => /[\w%+-]+@[\w%+-]+\./.test(text);
  return { recipients: { ...recipients, [kind]: [...recipients[kind], ...given.filter(isAddress)] }, refused: given.filter((address) => !isAddress(address)) };
}

/** The recipients as lines. The kind stands only before the first of several. */
export const recipientLines = (stored: readonly IndirizziMailDocRow[] = []): string[] =>
  stored.map(({ tipo, email }, i) => (tipo === stored[i - 1]?.tipo ? email ?? '' : `${tipo}: ${email}`));
