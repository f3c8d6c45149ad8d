// What attachments belong to: a document, an event, a case, an article.
import type { PickedAttachment } from './picked.ts';
import type { AttachmentArea } from './types.ts';
import type { FailedUpload } from './upload.ts';

/** An attachment with its type. */
export interface AttachmentListEntry {
  readonly tipo_tp?: number | null | undefined;
  readonly desc_tp?: string | null | undefined;
  /** The server's id. A file that was not sent has none. */
  readonly id_allegato: number | null;
  readonly name: string;
  readonly desc?: string | null | undefined;
  readonly dim_kb?: string | null | undefined;
  readonly dt_ini?: number | null | undefined;
  readonly ute_ins?: string | null | undefined;
  readonly mime_type?: string | null | undefined;
  /** The path on the server, or in `documentsFolder` for a file that waits. */
  readonly path: string;
  /** Whether the file waits on the device until it is sent. */
  readonly offline?: boolean;
  /** N if files of this type can't be changed here. */
  readonly sn_upload?: string | null | undefined;
}

/** How the attachments of one thing are read and changed. What is missing can't be done with them. */
export interface AttachmentOwner<T extends AttachmentListEntry = AttachmentListEntry> {
  /** Its attachments have the types of this area. */
  readonly area: AttachmentArea;
  /** The code of the document. */
  readonly codDoc?: string;
  /** The company whose types of the area they have. */
  readonly company: number;
  /** Those that the device knows. They are shown until the list is there. */
  known?(): Promise<readonly T[]>;
  list(): Promise<readonly T[]>;
  /** Adds files, and returns those that could not be sent. Of those that are sent `again`, some may have arrived before. */
  add?(files: readonly PickedAttachment[], again?: boolean): Promise<readonly FailedUpload[]>;
  /** Sends a file that waits, with a new description. */
  send?(entry: T, description: string): Promise<void>;
  describe?(entry: T, description: string): Promise<void>;
  /** Returns the file if it could not be sent. */
  replace?(entry: T, file: PickedAttachment): Promise<readonly FailedUpload[]>;
  remove?(entry: T): Promise<void>;
}
