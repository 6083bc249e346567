/** Where the marks of a window's movements stand, and how high they are. */
import { formatInZone, formatTime, parseDateTime } from '@/common/days/date-texts';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { AnchoredWindow } from './analysis-window';
import type { KardexMovement } from './reconcile-difference';

const MAX_INDIVIDUAL_MARKS = 60;

export interface MovementMark {
  /** From the start of the window, 0 to 1. */
  offset: number;
  units: number;
  title: string;
}

/** "5 mar" in the zone. */
export function shortDay(stored: string, zone: string): string {
  const instant = parseDateTime(stored);
  return instant ? formatInZone(instant, { day: 'numeric', month: 'short' }, zone) : '—';
}

/**
 * A negative number brings its own minus, and zero stays without a sign.
 */
const plusSigned = (units: number): string => `${units > 0 ? '+' : ''}${units}`;

/** One for each movement, or for each UTC day when there are many. */
export function movementMarks(
  { startsAt, endsAt }: Pick<AnchoredWindow, 'startsAt' | 'endsAt'>,
  movements: readonly KardexMovement[],
  zone: string,
): MovementMark[] {
  const start = leerMarcaDeTiempo(startsAt) ?? 0;
  // An end that can't be read counts as 0, which leaves no positive length after a start from 1970
  // on, so there are no marks. The check below also prevents a division by zero.
  const length = (leerMarcaDeTiempo(endsAt) ?? 0) - start;
  if (length <= 0) return [];
  const placed = movements.flatMap(({ dateTime, quantityAdjustment: units }) => {
    const instant = leerMarcaDeTiempo(dateTime);
    // Clamped, so that a movement dated outside the window stands at its nearer edge instead of
    // off the strip.
    return instant === null
      ? []
      : [{ dateTime, instant, units, offset: Math.min(1, Math.max(0, (instant - start) / length)) }];
  });
  // Counts the movements received, including those dropped above for want of a date.
  if (movements.length <= MAX_INDIVIDUAL_MARKS)
    return placed.map(({ dateTime, units, offset }) => ({
      offset,
      units,
      title: `${shortDay(dateTime, zone)} ${formatTime(dateTime, zone)}: ${plusSigned(units)}`,
    }));

  const days = new Map<string, { offset: number; units: number }>();
  for (const { instant, units, offset } of placed) {
    const day = new Date(instant).toISOString().slice(0, 10);
    // The first movement of a day in the list fixes where its mark stands; later ones only add
    // their units. Movements of -2 and +5 on one day leave a single mark of 3.
    const mark = days.get(day) ?? { offset, units: 0 };
    days.set(day, { ...mark, units: mark.units + units });
  }
  return [...days].map(([day, mark]) => ({ ...mark, title: `${day}: ${plusSigned(mark.units)} (día completo)` }));
}
