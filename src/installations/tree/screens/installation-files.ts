import { attachOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { openAttachment } from '#attachments/change.ts';
import { all_getIconaFile } from '#attachments/rules/file-kinds.ts';
import { momentText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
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

function row(file: InstallationFile): TemplateResult {
  const { desc, mime_type, ute_ins, dt_ini } = file;
  const [name, path] = [file.name ?? '', file.path ?? ''];
  return listRow({
    kind: [all_getIconaFile(name), ''], title: name, open: () => act(() => openAttachment({ name, path, mime_type })),
    lines: [desc ?? '', [sizeOf(file), ute_ins, dt_ini && momentText(dt_ini)].filter(Boolean).join(' · ')],
  });
}
