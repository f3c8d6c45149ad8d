// A case that was made on this device gets another id when the server has taken it. A screen that was opened before still knows it by the old one.

/** The server's ids of these cases, by their negative ids. A new case may get the same negative id again, and then leaves this list. */
export const idsOnServer = new Map<number, number>();

/** The id that a case has now. */
export const currentId = (id: number): number => idsOnServer.get(id) ?? id;
