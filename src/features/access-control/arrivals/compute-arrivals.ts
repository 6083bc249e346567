/** How many people arrived in each hour of today and of a typical day, and about how many are inside. */
import { addDaysToDay, dayNumberInZone, type DayString, daysBetween } from '@/common/days/calendar-days';
import { hourInZone } from '@/common/days/clock-times';
import { MINUTE_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { AccessType } from '@main/bridge/types/door.types';

export interface EntryRow {
  entryTime: string | null;
  /** Null for a visitor. */
  userId: string | null;
  accessType: string | null;
}

export interface AfluenciaSummary {
  /** People who arrived in each hour, 0 to 23. */
  llegadasHoy: number[];
  /** The same of a typical day; null while no earlier week has one. */
  tipico: number[] | null;
  ahoraAprox: number;
}

/** Nobody registers when they leave: whoever entered within this time counts as inside. */
export const PRESENCE_WINDOW_MINUTES = 90;
const TYPICAL_WEEKS = 4;
const REPORTED_DAYS = 7 * TYPICAL_WEEKS;

/** Staff and guests are no customers. */
export const COUNTED_TYPES: readonly AccessType[] = ['MEMBERSHIP', 'DAY_PASS'];

/** The earlier days of the same weekday, the latest first. */
export const typicalDaysOf = (day: DayString): DayString[] =>
  Array.from({ length: TYPICAL_WEEKS }, (_, week) => addDaysToDay(day, -7 * (week + 1)));

interface Door {
  filas: readonly EntryRow[];
  /** Today. */
  dia: DayString;
  zona: string;
  /** Epoch milliseconds. */
  ahora: number;
}

/** Null when nobody entered in the reported days. */
export function computeAfluencia({ filas, dia, zona, ahora }: Door): AfluenciaSummary | null {
  const today = daysBetween('1970-01-01', dia);
  const windowStart = ahora - PRESENCE_WINDOW_MINUTES * MINUTE_MS;
  const present = new Set<string>();
  /** By day, each person's first entry. */
  const arrivals = new Map<number, Map<string, number>>();

  for (const [index, { entryTime, userId, accessType }] of filas.entries()) {
    if (!COUNTED_TYPES.includes(accessType as AccessType)) continue;
    const instant = leerMarcaDeTiempo(entryTime);
    if (instant === null) continue;
    const day = dayNumberInZone(instant, zona);
    if (day < today - REPORTED_DAYS || day > today) continue;
    const person = userId ?? `#fila-${index}`;
    if (instant > windowStart && instant <= ahora) present.add(person);
    const ofDay = arrivals.get(day) ?? new Map<string, number>();
    arrivals.set(day, ofDay);
    if (instant < (ofDay.get(person) ?? Infinity)) ofDay.set(person, instant);
  }
  if (arrivals.size === 0) return null;

  const hoursOf = (day: number) => {
    const hours = Array.from({ length: 24 }, () => 0);
    for (const instant of arrivals.get(day)?.values() ?? []) hours[hourInZone(instant, zona)]!++;
    return hours;
  };
  // A day without any entry, such as a holiday, is no typical one.
  const typical = typicalDaysOf(dia)
    .map((day) => daysBetween('1970-01-01', day))
    .filter((day) => arrivals.has(day))
    .map(hoursOf);
  return {
    llegadasHoy: hoursOf(today),
    tipico:
      typical.length > 0
        ? hoursOf(today).map((_, hour) => typical.reduce((sum, hours) => sum + hours[hour]!, 0) / typical.length)
        : null,
    ahoraAprox: present.size,
  };
}

export type OccupancyStatus = 'low' | 'moderate' | 'busy' | 'full';

export function occupancyStatus(present: number, capacity: number): OccupancyStatus {
  if (present >= capacity) return 'full';
  if (4 * present >= 3 * capacity) return 'busy';
  return 2 * present >= capacity ? 'moderate' : 'low';
}
