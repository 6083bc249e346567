/** Where timed events stand in the day columns of a calendar: their height in the day, and side by side when they overlap. */
import { minutesOfTime } from '@/common/days/clock-times';

export const HOUR_HEIGHT_PX = 80;

export interface TimedEvent {
  id: string;
  /** "HH:mm", as the end; seconds are ignored. */
  startTime: string;
  endTime: string;
}

/** In pixels from the top of the day column. */
export interface BlockPosition {
  top: number;
  height: number;
}

/** In percent of the day column's width. */
export interface EventColumnSlot {
  width: number;
  left: number;
}

const WHOLE_COLUMN: EventColumnSlot = { width: 100, left: 0 };

export const parseTimeToMinutes = minutesOfTime;

/** An event outside the visible hours lands above or below the grid. */
export function blockPosition(
  startTime: string,
  endTime: string,
  firstHour: number,
  hourHeight: number = HOUR_HEIGHT_PX,
): BlockPosition {
  const start = parseTimeToMinutes(startTime);
  const end = parseTimeToMinutes(endTime);
  return { top: ((start - firstHour * 60) / 60) * hourHeight, height: ((end - start) / 60) * hourHeight };
}

/** Only the part within the visible hours, of which the last is shown whole; null when none is. */
export function clippedBlockPosition(
  startTime: string,
  endTime: string,
  firstHour: number,
  lastHour: number,
  hourHeight: number = HOUR_HEIGHT_PX,
): BlockPosition | null {
  const windowStart = firstHour * 60;
  const start = Math.max(parseTimeToMinutes(startTime), windowStart);
  const end = Math.min(parseTimeToMinutes(endTime), (lastHour + 1) * 60);
  // False for unreadable times too.
  if (!(start < end)) return null;
  return { top: ((start - windowStart) / 60) * hourHeight, height: ((end - start) / 60) * hourHeight };
}

interface Span {
  id: string;
  start: number;
  end: number;
}

const spanOf = ({ id, startTime, endTime }: TimedEvent): Span => ({
  id,
  start: parseTimeToMinutes(startTime),
  end: parseTimeToMinutes(endTime),
});

const spansOverlap = (a: Span, b: Span) => a.start < b.end && b.start < a.end;

/** Ends are exclusive: a class until 10:00 and one from 10:00 don't overlap. */
export function eventsOverlap(a: TimedEvent, b: TimedEvent): boolean {
  return spansOverlap(spanOf(a), spanOf(b));
}

/** Sorted spans, cut wherever one overlaps nothing before it. */
function clustersOf(spans: readonly Span[]): Span[][] {
  const clusters: Span[][] = [];
  for (const span of spans) {
    const current = clusters.at(-1);
    if (current?.some((other) => spansOverlap(other, span))) current.push(span);
    else clusters.push([span]);
  }
  return clusters;
}

/** Each span in the first column where it is free, so that a column is used again after an event ends. */
function columnsOf(cluster: readonly Span[]): Span[][] {
  const columns: Span[][] = [];
  for (const span of cluster) {
    const free = columns.find((column) => !column.some((other) => spansOverlap(other, span)));
    if (free) free.push(span);
    else columns.push([span]);
  }
  return columns;
}

/** The place of each event of one day column, by its id. */
export function layoutOverlappingEvents(events: readonly TimedEvent[]): Map<string, EventColumnSlot> {
  const slots = new Map<string, EventColumnSlot>();
  const spans = events.map(spanOf).sort((a, b) => a.start - b.start);
  for (const cluster of clustersOf(spans)) {
    const columns = columnsOf(cluster);
    const share = 100 / columns.length;
    const gap = Math.min(1, share / 10);
    columns.forEach((column, index) => {
      const slot = cluster.length === 1 ? WHOLE_COLUMN : { width: share - gap, left: index * share };
      for (const { id } of column) slots.set(id, slot);
    });
  }
  return slots;
}
