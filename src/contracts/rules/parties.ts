// The holder of a contract, and the one who gets the invoices.
import type { VsgAnasogRow } from '#database/rows.ts';
import type { ContractData } from './contract.ts';

/** "INT" is the holder, "FAT" the one who gets the invoices. */
export type Role = 'INT' | 'FAT';

/** A party as it is in the address book. */
export const partyIn = ({ dati_intest, dati_sogfat }: ContractData, role: Role): VsgAnasogRow | undefined => (role === 'INT' ? dati_intest : dati_sogfat);

/** Whether the holder gets the invoices, too. This is so until someone else is chosen. */
export const isHolderBilled = ({ id_intest = null, tp_intest = null, id_sogfat = null, tp_sogfat = null }: ContractData): boolean =>
  id_intest === id_sogfat && tp_intest === tp_sogfat;

/** The photos of the identity documents of a party, by the names of their files. */
export const photosOf = ({ photos = [] }: Pick<ContractData, 'photos'>, role: Role): readonly string[] => photos.filter((name) => name.split('_')[0] === role);

/** The other photos. The files of a party that is replaced go when the contract is stored. */
const photosWithout = (contract: ContractData, role: Role): Partial<ContractData> =>
  ({ photos: (contract.photos ?? []).filter((name) => !photosOf(contract, role).includes(name)) });

/** The id that a contract knows a person by. */
export const idOf = ({ tipo, id_sogg, id_qel }: VsgAnasogRow): string => String(tipo === 'S' ? id_sogg : id_qel);

/** The residence as it is in the address book. */
export const atHome = ({ indirizzo, localita, cap, provincia }: VsgAnasogRow): Partial<ContractData> =>
  ({ indir_resid_intest: indirizzo, localit_resid_intest: localita, CAP_resid_intest: cap, prov_resid_intest: provincia });

/** A residence for comparisons: an empty text is stored as none, and only the province of a prospect begins with the country. */
const comparable = ({ indir_resid_intest, localit_resid_intest, CAP_resid_intest, prov_resid_intest }: Partial<ContractData>): string =>
  [indir_resid_intest, localit_resid_intest, CAP_resid_intest, prov_resid_intest?.slice(-2)].join('\n');

/** Whether the holder lives at the address that is in the address book. */
export const livesThere = (contract: ContractData): boolean => !contract.dati_intest || comparable(contract) === comparable(atHome(contract.dati_intest));

const residence = ['indir_resid_intest', 'localit_resid_intest', 'CAP_resid_intest', 'prov_resid_intest'] as const;

/** The residence as it is stored. That of the address book is not: it may be corrected there until the documents are made. */
export const storedResidence = (contract: ContractData): Partial<ContractData> =>
  Object.fromEntries(residence.map((field) => [field, livesThere(contract) ? null : contract[field] ?? '']));

/** A stored contract with the residence of its holder. */
export const withResidence = (contract: ContractData): ContractData =>
  (contract.dati_intest && residence.every((field) => (contract[field] ?? null) === null) ? { ...contract, ...atHome(contract.dati_intest) } : contract);

/** What only concerns the person who was the holder before. */
const unknownHolder = (contract: ContractData): Partial<ContractData> => ({
  ...photosWithout(contract, 'INT'),
  dt_nasc_intest: null, profes_intest: null, luogo_nasc_intest: null, prov_nasc_intest: null,
  tipo_doc_id_intest: null, num_doc_id_intest: null, rilasc_doc_id_intest: null, dt_ril_doc_id_intest: null, note_riepilogative: null,
});

const unknownBank = { swift: null, agenzia: null, indir_banca: null };
const noAccount = { iban: null, dban: null, ...unknownBank };

/** What only concerns the person who got the invoices before, also the account that was to be used. */
const unknownPayer = (contract: ContractData): Partial<ContractData> => ({
  ...photosWithout(contract, 'FAT'), tipo_doc_id_sogfat: null, num_doc_id_sogfat: null, rilasc_doc_id_sogfat: null, dt_ril_doc_id_sogfat: null,
  ...(contract.id_sogfat && noAccount),
});

/** The account of the one who pays. A person without an account leaves what was entered before. */
const accountOf = ({ iban, dban }: VsgAnasogRow): Partial<ContractData> => (iban ? { ...unknownBank, iban, ...(dban && { dban }) } : {});

/** Whether a person is a party of the contract already. */
export const isParty = (contract: ContractData, role: Role, person: VsgAnasogRow): boolean =>
  (role === 'INT' ? [contract.tp_intest, contract.id_intest] : [contract.tp_sogfat, contract.id_sogfat]).join() === [person.tipo, idOf(person)].join();

/** Makes a person the holder. A holder who gets the invoices, too, does so from now on. */
export function withHolder(contract: ContractData, person: VsgAnasogRow): ContractData {
  const another = isParty(contract, 'INT', person) ? {} : unknownHolder(contract);
  const next = { ...contract, ...another, tp_intest: person.tipo, id_intest: idOf(person), dati_intest: person, ...atHome(person) };
  return isHolderBilled(contract) ? withPayer(next, person) : next;
}

/** Makes a person the one who gets the invoices. */
export const withPayer = (contract: ContractData, person: VsgAnasogRow): ContractData => ({
  ...contract, ...(isParty(contract, 'FAT', person) ? {} : unknownPayer(contract)), ...accountOf(person), tp_sogfat: person.tipo, id_sogfat: idOf(person), dati_sogfat: person,
});

/** Has the invoices sent to the holder, whose account and identity document count for them, too. */
export function withHolderBilled(contract: ContractData): ContractData {
  const { dati_intest, tipo_doc_id_intest, num_doc_id_intest, rilasc_doc_id_intest, dt_ril_doc_id_intest } = contract;
  return {
    ...contract, ...photosWithout(contract, 'FAT'), id_sogfat: contract.id_intest ?? null, tp_sogfat: contract.tp_intest ?? null, dati_sogfat: dati_intest,
    tipo_doc_id_sogfat: tipo_doc_id_intest ?? null, num_doc_id_sogfat: num_doc_id_intest ?? null,
    rilasc_doc_id_sogfat: rilasc_doc_id_intest ?? null, dt_ril_doc_id_sogfat: dt_ril_doc_id_intest ?? null,
    ...unknownBank, iban: dati_intest?.iban ?? null, dban: dati_intest?.dban ?? null,
  };
}

/** Leaves open who gets the invoices. */
export const withoutPayer = (contract: ContractData): ContractData =>
  ({ ...contract, ...unknownPayer(contract), id_sogfat: null, tp_sogfat: null, dati_sogfat: undefined, ...noAccount });

/** Makes the owner of a quota that is sold again the holder, who also gets the invoices. Nobody else can be either. */
export const withOwner = (contract: ContractData, person: VsgAnasogRow | undefined): ContractData => (person ? withPayer(withHolder(contract, person), person)
  : withoutPayer({ ...contract, ...unknownHolder(contract), id_intest: null, tp_intest: null, dati_intest: undefined }));

/** The data of an identity document, without the party in their names. */
export type DocumentField = 'tipo_doc_id' | 'num_doc_id' | 'rilasc_doc_id' | 'dt_ril_doc_id';

/** Takes an entry about the identity document of a party. That of a holder who gets the invoices counts for them, too. */
export const withDocument = (contract: ContractData, role: Role, field: DocumentField, value: string | number | null): ContractData => ({
  ...contract, ...(role === 'INT' && { [`${field}_intest`]: value }), ...((role === 'FAT' || isHolderBilled(contract)) && { [`${field}_sogfat`]: value }),
});

/** Takes the corrected data of a party. A new account is that of the contract if the party pays. */
export function withCorrected(contract: ContractData, role: Role, person: VsgAnasogRow): ContractData {
  const before = partyIn(contract, role)!;
  const pays = role === 'FAT' || isHolderBilled(contract);
  return {
    ...contract, ...(pays && accountAfter(contract, before, person)), ...(role === 'INT' && livesThere(contract) && atHome(person)),
    ...(role === 'INT' && { dati_intest: person }), ...(pays && { dati_sogfat: person }),
  };
}

/** What the correction changes in the account of the contract. An account that was entered only there stays unless that of the person has changed. */
function accountAfter({ iban, dban }: ContractData, before: VsgAnasogRow, { iban: typed, dban: bank }: VsgAnasogRow): Partial<ContractData> {
  const bare = (text?: string | null): string => text?.replace(/\s/g, '') ?? ''; // an IBAN may be written in groups
  const isSame = (one?: string | null, other?: string | null): boolean => bare(one) === bare(other);
  const isNewBank = !isSame(bank, before.dban);
  if (!isSame(typed, before.iban)) return isNewBank ? { ...unknownBank, iban: typed, dban: bank } : { swift: null, iban: typed, dban: dban || bank };
  const isPaidFrom = isSame(typed, iban);
  return isNewBank && isPaidFrom ? { dban: bank } : {};
}
