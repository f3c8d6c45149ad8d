import type { CaseRecord } from '../../src/cases/download/record.ts';

export interface Note {
  readonly id_pra_note: number;
  readonly id_pra_r: number;
  readonly dt_ini: number;
  readonly id_ute: number;
  readonly cogn_nome: string;
  note: string;
  pub: 'S' | 'N';
  dt_ins: number;
}

export interface Step {
  readonly idR: number;
  readonly progres: number;
  readonly dtIncar: number;
  readonly note: string;
  readonly pubb: 'S' | 'N';
  readonly idWkR: number | null;
  readonly titWf: string;
  readonly descLinkWf: string;
  readonly idUteInc: number | null;
  readonly descUteInc: string;
  readonly idGrupLav: number | null;
  readonly descGrupLav: string;
  /** The id that the device gave it. */
  readonly app?: number;
  statoR: 'A' | 'C';
  praNote: Note[];
}

export interface Case {
  readonly id: number;
  readonly company: number;
  /** When it was last changed; 0 for never since the demo began. */
  changed: number;
  /** The fields of its head. */
  fields: Partial<CaseRecord>;
  /** The last one is the active one. */
  steps: Step[];
  gone?: true;
}
