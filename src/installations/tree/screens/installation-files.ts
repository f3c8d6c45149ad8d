import { attachOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { all_apriAllegato } from '#attachments/open.ts';
import { all_getIconaFile } from '#attachments/rules/file-kinds.ts';
import { momentText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { address } from '#core/server/request.ts';
import { act } from '#ui/act.ts';
import { panelHead } from '#ui/page-head.ts';
import { empty, listRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { InstallationFile } from '../node.ts';

declare global {
  interface Elements { allegatiImpianto: InstallationFiles }
}

/** The files of an installation or of a part of it, by their type. */
@screen('allegatiImpianto')
export class InstallationFiles extends Screen<readonly InstallationFile[]> {
  override readonly panel = true;

  protected override render(): TemplateResult {
    const types = [...new Set(this.params.map(({ desc_tp }) => desc_tp ?? ''))].sort();
    return html`
      ${panelHead(text('mob.Qst_AllegatiImpianto'))}
      <div class="scroll">
        ${types.map((type) => html`<h3 class="section"><strong>${type}</strong></h3><div>${this.params.filter(({ desc_tp }) => (desc_tp ?? '') === type).map(row)}</div>`)}
        ${this.params.length === 0 ? empty(attachOutline, text('mob.G_NoData')) : ''}
      </div>`;
  }
}

/** Some servers send only the number, others the unit, too. */
const sizeOf = ({ dim_kb }: InstallationFile): string => (dim_kb && /\d$/.test(dim_kb) ? `${dim_kb} kB` : dim_kb ?? '');

const row = (file: InstallationFile): TemplateResult => listRow({
  kind: [all_getIconaFile(file.name ?? ''), ''], title: file.name ?? '', open: () => act(() => all_apriAllegato(address.value + file.path, file.name ?? '', file.mime_type ?? '')),
  lines: [file.desc ?? '', [sizeOf(file), file.ute_ins, file.dt_ini && momentText(file.dt_ini)].filter(Boolean).join(' · ')],
});
