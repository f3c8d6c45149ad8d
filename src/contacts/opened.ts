// The person that is open in the address book. Only the address book reads it: other screens and jobs are given whom they are about.
import { batch } from '@preact/signals-core';
import { shared, stored } from '#base/shared.ts';
import type { Sql } from '#database/database.ts';
import { currentKey, type PersonKey } from './current-key.ts';
import { idOf } from './person.ts';
import { idExt_caricaInfoComSogPerId, idRubr_getAnagrafica, withTerms, type InfoComm, type SubjectData } from './subject.ts';

export const datiSog = stored<SubjectData | null>('objDatiSog', null);
/** Its terms. */
export const infoComm = stored<InfoComm | null>('objInfoCom', null);

/** The panel beside the list is open: it shows this person. */
export const subjectOpen = shared(false);

const put = (subject: SubjectData | null, terms: InfoComm | null): void => batch(() => { // so that no screen shows one without the other
  datiSog.value = subject;
  infoComm.value = terms;
});

/** A person as it is now. One that was opened from a visit round stays that stop, with the address of the visit. */
function asOpened(opened: SubjectData, now: SubjectData): SubjectData {
  const { id, indirizzo, cap, localita, provincia, prossima_data_mill, id_destinatario } = opened;
  return { ...opened, ...now, ...(prossima_data_mill && { id }), ...(id_destinatario && { indirizzo, cap, localita, provincia }) };
}

/** Opens a person in the address book as it is now. */
export async function idRubr_inizializzaCardDetail(db: Sql, person: SubjectData): Promise<void> {
  const company = person.id_az_mrv!;
  const { tipo, id } = currentKey({ tipo: person.tipo, id: idOf(person) }, company);
  const { subject, terms } = await idExt_caricaInfoComSogPerId(db, id, tipo, company);
  put(asOpened(person, subject), terms);
}

/** Shows a person that has changed as it is now, if it is open. It may have another id or kind now. If it was deleted, everything that shows it closes. */
export async function refreshSubject(db: Sql, company: number, key: PersonKey): Promise<void> {
  const now = currentKey(key, company);
  const [person] = await idRubr_getAnagrafica(db, now.tipo, now.id, company);
  const party = person && await withTerms(db, person);
  const open = datiSog.value;
  if (open?.tipo !== key.tipo || idOf(open) !== String(key.id) || open.id_az_mrv !== company) return;
  if (party) return put(asOpened(open, party.subject), party.terms);
  subjectOpen.value = false;
  put(null, null);
}
