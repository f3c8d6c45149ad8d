// What the parts of the stand-in phone have in common.

export type System = 'android' | 'ios';

/** What the app gives a plugin. Each plugin has options of its own. */
export type Options = Record<string, any>;

/** The methods of a plugin. What they return or throw is the answer to the app. */
export type Plugin = Readonly<Record<string, (options: Options) => unknown>>;

/** What a plugin rejects a call with. */
export class Rejection extends Error {
  constructor(message: string, readonly code?: string) { super(message); }
}

/** The answer of a method that only the other system has. */
export const unimplemented = (): never => { throw new Rejection('not implemented', 'UNIMPLEMENTED'); };

/** Something that was handed to another app: what the app called, and with which options. */
export interface Handed extends Options { readonly by: string }

/** The phone as its plugins see it. */
export interface Handset {
  readonly system: System;
  /** The folder with all files of the phone. */
  readonly folder: string;
  readonly isOnline: boolean;
  /** Whether the user closes what the system opens for him, without choosing anything. */
  readonly cancels: boolean;
  /** Whether the reader of NFC tags is on. */
  readsTags: boolean;
  /** The picture that the camera takes and that is in the gallery. */
  picture(): Promise<Buffer>;
  hand(what: Handed): void;
  /** Sends an event to the app. One that is `kept` waits until the app listens. */
  emit(plugin: string, event: string, data?: object, kept?: boolean): Promise<void>;
}
