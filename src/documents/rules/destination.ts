import type { DestinatariRow } from '#database/rows.ts';
import type { DocumentHeader } from '../header.ts';

type Destination = Pick<DocumentHeader, 'id_dest' | 'dest_rs1' | 'dest_rs2' | 'dest_ind' | 'dest_loc'>;

/** What the header of a document says about the consignee that its goods go to. Without one they go to the customer itself. */
export const destinationOf = (consignee: DestinatariRow | undefined): Destination => ({
  id_dest: consignee ? String(consignee.id_destinatario) : null,
  dest_rs1: consignee?.ragsoc_1 ?? null,
  dest_rs2: consignee?.ragsoc_2 ?? null,
  dest_ind: consignee?.indirizzo ?? null,
  dest_loc: consignee ? [consignee.cap, consignee.localita, consignee.prov].filter(Boolean).join(' ') : null,
});
