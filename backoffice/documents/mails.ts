// The calls by which devices have mails with documents sent, and ask for prints.
import { perDevice, Refusal, type Caller, type Calls, type Who } from '../call.ts';
import { documentWith } from './demo.ts';
import { sentDocument } from './sending.ts';

interface Mail { readonly idmail: number; readonly idtpl: number; readonly to: readonly string[]; readonly cc: readonly string[]; readonly ccn: readonly string[] }

const outbox = perDevice(() => new Map<number, Mail & { readonly document: string }>());

/** The mails that have gone out. One that was sent again after a lost answer is there once. */
export const mailsOf = ({ uuid }: Who) => [...outbox(uuid).values()];

const send = (find: (who: Caller, id: string) => unknown, name: 'idmrv' | 'iderp') => ({ iddoc, mail }: { iddoc: string; mail: readonly Mail[] }, who: Caller): object => {
  if (!find(who, iddoc)) throw new Refusal('Documento non trovato');
  return {
    esiti: mail.map((one) => {
      const wrong = [...one.to, ...one.cc, ...one.ccn].find((address) => !/^\S+@\S+\.\S+$/.test(address));
      if (!wrong) outbox(who.uuid).set(one.idmail, { ...one, document: iddoc });
      return { idmail: one.idmail, esito: wrong ? 'ERR' : 'OK', errmsg: wrong ? `Indirizzo non valido: ${wrong}` : '', [name]: iddoc };
    }),
  };
};

const linkPdfDoc = ({ id_doc }: { id_doc: string | null }, who: Caller): object =>
  ({ risultato: id_doc && documentWith(who, id_doc) ? [`${who.address}stampe/${id_doc}.pdf`] : [] });

export const documentMails: Calls = {
  'res/mobile/RestMobile/inviaMailDocMrv': { root: 'spedmail', post: send((who, id) => sentDocument(who, Number(id)), 'idmrv') },
  'res/mobile/RestMobile/inviaMailDocErp': { root: 'spedmail', post: send(documentWith, 'iderp') },
  'res/mobile/DocumentiApp/linkPdfDoc': { root: 'pdfDoc', post: linkPdfDoc },
};
