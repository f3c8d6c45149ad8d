/** A note on a document. Companies without types of notes leave the type empty. */
export interface Note { readonly tipo: string; readonly descr: string }
