// Customers as odd as those of a real company, by their ids. They are in all demo companies; the address book finds them by their code: "000121".
type Fields = Readonly<Record<string, unknown>>;

interface Odd {
  readonly fields?: Fields;
  readonly terms?: Fields;
  /** What it owes: payments like those of others, paid ones, and credit notes. */
  readonly payments?: readonly ('open' | 'paid' | 'credit')[];
}

export const oddCustomers: Readonly<Record<string, Odd>> = {
  121: { fields: { fn: "Dell'Orso & D'Angelo", ln: "Ferramenta all'Ingrosso", ind: "Via dell'Arco 3", ci: "Reggio nell'Emilia", cap: '42121', pr: 'RE' } },
  122: { fields: { fn: 'Überlinger Eisenwaren Müller', ln: 'GmbH', ind: 'Schlößlestraße 7', ci: 'Überlingen', cap: '88662', pr: '', na: 'DE' } },
  123: { fields: { fn: 'Consorzio Cooperativo degli Installatori Elettrici Bolognesi', ln: '' } },
  125: { terms: { cdp: '   ', ddp: '' } },
  127: { payments: ['open', 'paid', 'open', 'credit', 'open', 'paid'] },
  128: { payments: ['paid'] },
  129: { payments: ['credit'] },
};
