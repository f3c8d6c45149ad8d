// Chooses the first screen.
import { company } from '#core/company/company.ts';
import { attempt } from '#ui/act.ts';
import { open } from '#ui/stack.ts';
import { tiles } from './tiles.ts';

/** The only module of the current company, if it needs no desktop. */
function loneModule() {
  const { modules } = company.value;
  return ['_ACCO', '_PRCR'].includes(modules.join()) ? tiles[modules[0]!] : undefined;
}

/** The module that replaces the desktop when the user has a single company. */
export const homeModule = () => (company.value.only ? loneModule() : undefined);

export const openHome = (): Promise<void> => attempt(() => homeModule()?.open() ?? open('idMain'));

/** Opens what a new user needs first: the only module, or the synchronisation. */
export async function gui_prepare_initial_setting(): Promise<void> {
  await (loneModule() ?? tiles.SYNCR)?.open();
}
