/*
 * Turns a person into a row of the list, with icons, name, lines of detail and buttons at its end.
 * People and stops of a visit round take the same way through personRow; a stop is told by its
 * date and gets the button from visitButton as well. Nothing is kept here: the open person and
 * today's date are read from shared values while the row is drawn.
 */
import { callOutline, checkmarkCircle, ellipseOutline, homeOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { dateText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { today } from '#base/today.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { icon, iconButton, listRow } from '#ui/pieces.ts';
import type { ListedPerson } from '../../listed.ts';
import { datiSog, subjectOpen } from '../../opened.ts';
import { changeIcon, managerIcon, personIcon } from '../../parts/person-icons.ts';
import { idExt_FastContactOpenPopup } from '../../reach/fast-contacts.ts';
import { codeLine, nameLines, placeLine } from '../../rules/person-text.ts';
import { localDay, visitDay } from '../../visits/rules/day.ts';
import { giri_changeVisitato, type Stop } from '../../visits/stops.ts';

/** A row of the address book. A stop of a visit round also has a button that marks the visit as made. */
export function personRow(person: ListedPerson, open: (person: ListedPerson) => void): TemplateResult {
  const [name, second] = nameLines(person);
  const change = changeIcon(person);
  // Serves both the button and the swipe; a user gets neither.
  const contacts = (): void => void act(() => idExt_FastContactOpenPopup(db, person));
  const isUser = person.tipo === 'U';
  // The title may be a template with an icon, so name repeats it as plain text. Parts that are
  // missing are left out, which gives "Zoe Shopper, Shop 01" for a contact person of a shop.
  return listRow({
    kind: personIcon(person),
    code: codeLine(person),
    title: change === nothing ? name : html`${name} ${change}`,
    name: [name, person.cod_sog, person.rag_dest, person.manager_name].filter(Boolean).join(', '),
    lines: [
      second,
      person.id_destinatario ? html`${icon(homeOutline)}${person.rag_dest}` : '',
      placeLine(person),
      person.manager_name ? html`${managerIcon(person)}${person.manager_name}` : '',
    ],
    end: html`${isStop(person) ? visitButton(person) : nothing}${isUser ? nothing : iconButton(callOutline, text('mob.G_Contatti'), contacts)}`,
    selected: subjectOpen.value && datiSog.value?.id === person.id,
    faded: person.attivo_sn === 'N' || Boolean(person.selezionato),
    open: () => open(person),
    ...(!isUser && { swipe: contacts }),
  });
}

/**
 * Compares with undefined and not for truth, so that a date of 0 would still make a stop.
 */
const isStop = (person: ListedPerson): person is Stop => person.prossima_data_mill !== undefined;

function visitButton(stop: Stop): TemplateResult {
  const { prossima_data_mill, selezionato: visited } = stop;
  // Today is brought into the form in which stops store their day, because === needs the same form
  // on both sides. localDay converts the stored day only for display.
  const day = prossima_data_mill === visitDay(new Date(today.value)) ? text('mob.G_Oggi') : dateText(localDay(prossima_data_mill));
  return html`
    <button type="button" class="btn bare upright" style="margin-inline-end: var(--gap-2)" aria-label="${text('mob.G_Visitato')}: ${day}"
      aria-pressed=${Boolean(visited)} @click=${() => act(() => giri_changeVisitato(db, stop, !visited))}>
      <span>${day}</span>
      ${icon(visited ? checkmarkCircle : ellipseOutline)}
      ${visited ? html`<span>${text('mob.G_Visitato')}</span>` : nothing}
    </button>`;
}
