// What a session begins with.
import { company } from '#core/company/company.ts';
import { attempt } from '#ui/act.ts';
import { open } from '#ui/stack.ts';
import { tiles } from './tiles.ts';

/** The module that is all the current company uses, if it can do without a desktop. */
function loneModule() {
  const { modules } = company.value;
  return ['_ACCO', '_PRCR'].includes(modules.join()) ? tiles[modules[0]!] : undefined;
}

/** The module that a user of one company has in the place of the desktop. */
export const homeModule = () => (company.value.only ? loneModule() : undefined);

export const openHome = (): Promise<void> => attempt(() => homeModule()?.open() ?? open('idMain'));

/** Opens what a new user needs first: the lone module, or the synchronisation. */
export async function gui_prepare_initial_setting(): Promise<void> {
  await (loneModule() ?? tiles.SYNCR)?.open();
}
