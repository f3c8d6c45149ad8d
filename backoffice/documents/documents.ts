import type { Area } from '../call.ts';
import { documentLists } from './configuration.ts';
import { documentDownload } from './download.ts';
import { documentFiles } from './files.ts';
import { documentMails } from './mails.ts';
import { documentSending } from './sending.ts';

const rights = Object.fromEntries(['docpr', 'docsc', 'docst', 'pagam', 'modiva', 'lprom', 'alledoc', 'upvrg'].map((name) => [name, 'S']));
const common = { ...rights, pecsc: 'CONT', dtcon: 'S', fcdoc: 'ORD,OC,FT' };

export const documents: Area = {
  calls: [documentDownload, documentSending, documentMails, documentFiles],
  companies: [{ ...common, ...documentLists(1), modules: ['_DOCU'] }, { ...common, ...documentLists(2), modules: ['_DOCU'] }, common],
};
