// The present day, also for an app that is left open overnight.
import { signal, type ReadonlySignal } from '@preact/signals-core';
import { dayOf } from './dates.ts';
import { shared } from './shared.ts';
import { countChange } from './table-changes.ts';

const day = shared(dayOf(Date.now()));

/** The midnight with which today began. A view that reads it while it is drawn is drawn again on the next day. */
export const today: ReadonlySignal<number> = day;

/** The day that a page shows. It begins with today, and goes on with it until the user chooses another one. */
export class ShownDay {
  private readonly chosen = signal<number | undefined>(undefined);

  get value(): number {
    return this.chosen.value ?? today.value;
  }

  set value(day: number) {
    this.chosen.value = day === today.value ? undefined : day;
  }
}

/** Stands among the tables of a list whose records depend on the day. */
export const TODAY = 'today';

function follow(): void {
  const now = dayOf(Date.now());
  if (now === day.value) return;
  day.value = now;
  countChange([TODAY]);
}

if (typeof document === 'object') {
  document.addEventListener('visibilitychange', follow); // a phone that slept has not counted the minutes
  setInterval(follow, 60_000);
}
