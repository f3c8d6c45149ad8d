// Whether a document can be changed, and what it shows. The fields of its rows ask for the user's rights themselves.
import type { DocumentHeader } from '#documents/header.ts';

/** Whether a document can only be read: it belongs to the ERP, or it isn't on the device. */
export const isReadOnly = ({ isDocERP, id_app, nuovoDoc }: Pick<DocumentHeader, 'isDocERP' | 'id_app' | 'nuovoDoc'>): boolean =>
  Boolean(isDocERP) || !(id_app || nuovoDoc);

/** Whether the document shows what the customer still has to pay. */
export const showsCredit = ({ id_sogg, CKINS, CKCON, GGBLO, scaduto, scadDtSync }: DocumentHeader): boolean =>
  Boolean(id_sogg) && id_sogg !== '0'
  && (CKINS === 'S' || CKCON !== 'N' || (Number(GGBLO || -1) >= 0 && (Boolean(Number(scaduto)) || !scadDtSync)));
