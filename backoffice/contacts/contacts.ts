// The address book, with all data that belongs to its people.
import type { Area } from '../call.ts';
import { addressBook, referencesOf } from './address-book.ts';
import { classes, subjectClasses } from './classes.ts';
import { deadlines } from './deadlines.ts';
import { older } from './older.ts';
import { prospects } from './prospects.ts';
import { visits } from './visits.ts';

const settings = { prosp: 'S', prpge: 'S', clssw: 'S', ginca: 'S', mecfa: 'CF' };
const classCodes = subjectClasses.map(({ cclssog }) => cclssog).join();

export const contacts: Area = {
  calls: [addressBook, classes, deadlines, older, prospects, visits],
  companies: [{
    ...settings, modules: ['_RUBR', '_SURF', '_GIRI'], clssog_erp: classCodes, clssog_all: classCodes, clssog: subjectClasses,
    sogpr: referencesOf(1).join(),
  }, { ...settings, modules: ['_RUBR'], sogpr: referencesOf(2).join() }, { ...settings, modules: ['_RUBR'] }],
};
