import { watch } from '@lit-labs/preact-signals';
import { cameraOutline, trashOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act, attempt } from '#ui/act.ts';
import { askToDestroy } from '#ui/dialogs.ts';
import { icon, iconButton, listRow, picture } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import { photosOf, type Role } from '../../rules/parties.ts';
import { draft } from '../draft.ts';
import { photoAddress, removePhoto, takePhoto } from '../photos.ts';

/** The photos of a party's identity document. At least one is needed. */
export function partyPhotos(party: Role): TemplateResult {
  const names = photosOf(draft.value, party);
  const show = (at: number): void => void attempt(() => open('pictures', { pictures: names.map((each) => photoAddress(each).value), at }));
  return html`
    <h3 class="section"><strong>${text('mob.Cohv_DocumentoIdentita')} *</strong></h3>
    ${names.length > 0 ? html`<div class="card">${names.map((name, i) => photoRow(name, () => show(i)))}</div>` : nothing}
    <button type="button" class="btn" @click=${() => act(() => takePhoto(db, party))}>${icon(cameraOutline)}${text('mob.G_ScattaFoto')}</button>`;
}

const photoRow = (name: string, open: () => void): TemplateResult => listRow({
  start: picture(watch(photoAddress(name)), 'thumb'), title: name, open,
  end: iconButton(trashOutline, text('mob.Plan_Elimina'), async () => {
    if (await askToDestroy(text('mob.G_Attenzione'), text('mob.Cohv_Cancellareimg'), text('mob.CD_Cancella'))) await act(() => removePhoto(db, name));
  }),
});
