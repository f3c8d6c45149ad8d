import { checkmarkCircleOutline, radioOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { badge, icon } from '#ui/pieces.ts';
import type { Activity } from '../records.ts';
import type { RowDraft, TagKind } from '../rules/row.ts';
import { isDue, tagKinds, tagOf, tagsFor } from '../rules/tags.ts';

const words = { I: ['mob.Att_TagImpianto', 'mob.Att_Impianto'], R: ['mob.Att_TagRisorsa', 'mob.Att_Risorsa'] } as const;

/** The tags of a row, with buttons that read them. Without `read` the device has no reader. */
export function rowTags(draft: RowDraft, activity: Activity, read?: (kind: TagKind) => void): TemplateResult {
  const { note_ini, note_fi } = draft.proof ?? {};
  const line = (kind: TagKind): TemplateResult | typeof nothing => {
    const tags = tagsFor(kind, draft, activity);
    const [[button, name], known, isRead] = [words[kind], tagOf(kind, draft, tags), draft.read?.includes(kind)];
    const canRead = read && tags.length > 0 && isDue(kind, draft);
    if (!canRead && !known) return nothing;
    return html`
      <div class="line">
        ${canRead ? html`<button type="button" class="btn" @click=${() => read(kind)}>${icon(radioOutline)}${text(button)}*</button>` : nothing}
        ${known ? (isRead ? badge('good', checkmarkCircleOutline, known.des || '--') : html`<span>${text(name)} ${known.des || '--'}</span>`) : nothing}
      </div>`;
  };
  return html`${tagKinds.map(line)}${note_ini || note_fi ? html`<div>${text('mob.Att_TagNonLetto')} ${note_ini || note_fi}</div>` : nothing}`;
}
