// Why a document or its mails could not be sent.
import { text } from '#base/texts.ts';
import { idExt_readFileJson } from '#device/json-files.ts';
import type { ListedDocument } from './documents.ts';

interface Fault { readonly testo: string }

const faultsIn = async (id: number, side: 'mrv' | 'erp'): Promise<string[]> =>
  [(await idExt_readFileJson<{ errore?: Fault | Fault[] }>(`Ordini/Errori/${id}_${side}.json`).catch(() => ({ errore: [] }))).errore ?? []].flat().map(({ testo }) => testo);

/** The reasons that the server, the ERP and the mails gave. */
export async function errorsOf({ id_app, err_trasf_mrv, err_trasf_erp, nr_mail_err }: ListedDocument): Promise<string[]> {
  return [
    ...err_trasf_mrv === 'S' ? await faultsIn(id_app!, 'mrv') : [],
    ...err_trasf_erp === 'S' ? await faultsIn(id_app!, 'erp') : [],
    ...nr_mail_err ? [text('mob.Doc_ErroreInvioMail')] : [],
  ];
}
