// The events of a day, drawn over its hours.
import { dayOf, lastDayOf, minutesOf } from '#base/dates.ts';
import type { PlanningEventItem, WorkingHours } from '../records.ts';
import { hasTimes, sortEvents, workingMinutes } from './days.ts';

/** An event over the hours. Events at the same time stand side by side. */
export interface Block {
  readonly event: PlanningEventItem;
  /** Where it begins and how long it is, in half hours. */
  readonly from: number;
  readonly length: number;
  /** Its column, and how many of the `columns` it is wide. */
  readonly column: number;
  readonly span: number;
  readonly columns: number;
}

export interface HourGrid {
  /** The half hours, in minutes since midnight. */
  readonly cells: readonly number[];
  readonly blocks: readonly Block[];
  readonly allDay: readonly PlanningEventItem[];
  readonly untimed: readonly PlanningEventItem[];
}

const HALF = 30;
const DAY = 24 * 60;

interface Timed { readonly event: PlanningEventItem; readonly from: number; readonly to: number }

/** Lays out a day. The grid has the working hours, and those of events that would be invisible otherwise. */
export function layoutGrid(events: readonly PlanningEventItem[], day: number, hours: WorkingHours): HourGrid {
  const sorted = sortEvents(events, 'longer');
  const isOver = ({ dtIni, dtFin }: PlanningEventItem): boolean => lastDayOf(dtIni, dtFin) < dayOf(day); // it may have ended at midnight
  const timed = sorted.filter((event) => hasTimes(event.tpOra) && !isOver(event)).map((event) => onDay(event, dayOf(day)));
  const [begin, end] = gridHours(timed, workingMinutes(hours));
  const visible = timed.map(({ event, from, to }) => ({ event, from: Math.max(from, begin), to: Math.min(to, end) })).sort((a, b) => a.from - b.from || b.to - a.to);
  return {
    cells: Array.from({ length: (end - begin) / HALF }, (_, i) => begin + i * HALF),
    blocks: groupsOf(visible).flatMap(sideBySide).map(({ from, to, ...block }) => ({ ...block, from: (from - begin) / HALF, length: (to - from) / HALF })),
    allDay: sorted.filter(({ tpOra }) => tpOra === 'I'),
    untimed: sorted.filter(({ tpOra }) => tpOra === 'N'),
  };
}

/** The part of an event that is on this day. */
function onDay(event: PlanningEventItem, day: number): Timed {
  const { dtIni, dtFin } = event;
  const from = dayOf(dtIni) < day ? 0 : minutesOf(dtIni);
  const to = !dtFin ? from : dayOf(dtFin) > day ? DAY : minutesOf(dtFin);
  return { event, from, to: Math.max(from, to) };
}

/** The first and last minute of the grid, in whole half hours. */
function gridHours(events: readonly Timed[], [begin, end]: readonly [number, number]): [begin: number, end: number] {
  const early = events.filter(({ to }) => to <= begin).map(({ from }) => from);
  const late = events.filter(({ from }) => from >= end).map(({ from, to }) => Math.max(to, from + 1));
  return [Math.floor(Math.min(begin, ...early) / HALF) * HALF, Math.ceil(Math.max(end, ...late) / HALF) * HALF];
}

/** Splits events, sorted by their start, where one begins after all others before it have ended. */
function groupsOf(events: readonly Timed[]): Timed[][] {
  const groups: Timed[][] = [];
  let end = -1;
  for (const event of events) {
    if (event.from >= end) groups.push([]);
    groups.at(-1)!.push(event);
    end = Math.max(end, event.to);
  }
  return groups;
}

/** Gives each event the first free column, and the free ones to its right. */
function sideBySide(events: readonly Timed[]): (Timed & Pick<Block, 'column' | 'span' | 'columns'>)[] {
  const columns: Timed[][] = [];
  for (const event of events) {
    const free = columns.find((column) => column.at(-1)!.to <= event.from);
    if (free) free.push(event);
    else columns.push([event]);
  }
  const isFree = (column: readonly Timed[], { from, to }: Timed): boolean => column.every((other) => other.to <= from || other.from >= to);
  return events.map((event) => {
    const column = columns.findIndex((column) => column.includes(event));
    const next = columns.findIndex((other, i) => i > column && !isFree(other, event));
    return { ...event, column, span: (next < 0 ? columns.length : next) - column, columns: columns.length };
  });
}
