// What the user can do with a part of an installation.
import { checkmarkOutline, createOutline } from 'ionicons/icons';
import { attachmentsIn } from '#attachments/rules/listed.ts';
import { text } from '#base/texts.ts';
import { idExt_apriPaginaMrvInBrowser, idExt_StoricoImpianti_Open } from '#core/server/pages.ts';
import { db } from '#database/db.ts';
import { resumed } from '#device/app.ts';
import { act } from '#ui/act.ts';
import { idExt_openDetailMenu, type Entry } from '#ui/dialogs.ts';
import { open } from '#ui/stack.ts';
import type { InstallationNode } from '../tree/node.ts';
import { idPra_apriListaAttributiImpianto } from '../tree/online.ts';

interface Form { readonly code: string; readonly name: string; readonly id: number | null | undefined }

/** The forms of a part. One that was filled in has an id. */
const formsOf = ({ cod_modulo_1: one, des_modulo_1, id_modulo_1, cod_modulo_2: two, des_modulo_2, id_modulo_2 }: InstallationNode): Form[] => [
  ...(one ? [{ code: one, name: des_modulo_1 ?? one, id: id_modulo_1 }] : []), ...(two ? [{ code: two, name: des_modulo_2 ?? two, id: id_modulo_2 }] : []),
];

interface Entries { attributes?: Entry; files?: Entry; forms?: Entry; history?: Entry; work?: Entry }

/** The entries of the menu. With `work` they include the work on the part. */
export function entriesFor(node: InstallationNode, work: boolean): Entries {
  const { attributi, allegati, IMPGE, livello, nr_pra_art } = node;
  return {
    ...(attributi === 'S' && { attributes: text('mob.Imp_Attributi') }),
    ...(attachmentsIn(allegati).length > 0 && { files: text('mob.Imp_Allegati') }),
    ...(formsOf(node).length > 0 && { forms: text('mob.Imp_Moduli') }),
    ...((IMPGE === 'N' || livello === 1) && { history: text('mob.Imp_Storico') }),
    ...(work && { work: `${text('mob.Pra_Ricambi')}${nr_pra_art > 0 ? ` (${nr_pra_art})` : ''}` }),
  };
}

interface Ways {
  readonly company: number;
  /** Opens the work on the part, if there can be any. */
  readonly work?: (() => Promise<void>) | undefined;
  /** Is called when the user comes back from a form, which may have changed the installation. */
  back(): Promise<void>;
}

/** Opens the menu of a part next to the button that was tapped. */
export async function openNodeMenu(event: Event, node: InstallationNode, { company, work, back }: Ways): Promise<void> {
  const anchor = event.currentTarget as Element;
  switch (await idExt_openDetailMenu(anchor, entriesFor(node, Boolean(work)))) {
    case 'attributes': return act(() => idPra_apriListaAttributiImpianto(db, company, { id_impianto_rag: node.id_imp_rag, id_impianto_r: node.id_imp_r }));
    case 'files': return void open('allegatiImpianto', attachmentsIn(node.allegati));
    case 'forms': return openForm(anchor, node, back);
    case 'history': return act(() => idExt_StoricoImpianti_Open(db, node.id_imp_rag ?? null, node.id_imp_r));
    case 'work': return work?.();
    case undefined:
  }
}

/** Lets the user choose a form, and opens it on the server. */
async function openForm(anchor: Element, node: InstallationNode, back: () => Promise<void>): Promise<void> {
  const forms = formsOf(node);
  const chosen = await idExt_openDetailMenu(anchor, Object.fromEntries(forms.map(({ code, name, id }) => [code, { text: name, icon: id ? checkmarkOutline : createOutline }])));
  const form = forms.find(({ code }) => code === chosen);
  if (!form) return;
  void resumed().then(back);
  await act(() => idExt_apriPaginaMrvInBrowser(db, {
    extId: 'compModulo', idPraticaImpR: node.id_pra_imp_r, codModuloCompT: form.code, ...(form.id && { idModuloCompT: form.id }),
  }));
}
