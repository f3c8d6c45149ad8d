import { expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { summaryOf, type Outcome } from './outcomes.ts';

const good: Outcome = { document: {} as DocumentiRow, errors: [], files: '', resync: false };
const [sent, faulty] = [text('mob.Doc_DocumentiInviati'), text('mob.Doc_ConErrori')];

test.each<[string, Outcome[], number, string]>([
  ['one that was accepted', [good], 0, text('mob.Doc_InvioCompletato')],
  ['one with errors', [{ ...good, errors: ['Refused', 'ERP'], files: 'PDF' }], 0, '- Refused<br>- ERP<br>- PDF'],
  ['several', [good, good], 0, `2 ${sent}`],
  ['several, one of which has failed the checks', [good, good], 1, `3 ${sent}<br>( 1 ${faulty} )`],
  ['one after another has failed the checks', [{ ...good, files: 'PDF' }], 1, `2 ${sent}<br>( 2 ${faulty} )`],
])('the user is told about documents: %s', (_, outcomes, refused, summary) => {
  expect(summaryOf(outcomes, refused)).toBe(summary);
});
