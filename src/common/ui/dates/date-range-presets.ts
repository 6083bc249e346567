/** The periods that reports are usually looked at, reckoned from the gym's today. */
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';

/**
 * The picker draws its buttons in this order. `as const` keeps the keys as literals, from which
 * the type below is made.
 */
export const DATE_RANGE_PRESETS = [
  { key: 'hoy', label: 'Hoy' },
  { key: 'ayer', label: 'Ayer' },
  { key: '7d', label: 'Últimos 7 días' },
  { key: '30d', label: 'Últimos 30 días' },
  { key: 'mes', label: 'Este mes' },
  { key: 'mes-anterior', label: 'Mes pasado' },
  { key: 'anio', label: 'Este año' },
] as const;

export type DateRangePresetKey = (typeof DATE_RANGE_PRESETS)[number]['key'];

const firstOfMonth = (day: DayString): DayString => `${day.slice(0, 7)}-01`;

/**
 * Both ends belong to the period, so "7d" goes back 6 days and "30d" goes back 29.
 */
export function rangoDelPreset(key: DateRangePresetKey, today: DayString): { desde: DayString; hasta: DayString } {
  const back = (days: number) => addDaysToDay(today, -days);
  switch (key) {
    case 'hoy':
      return { desde: today, hasta: today };
    case 'ayer':
      return { desde: back(1), hasta: back(1) };
    case '7d':
      return { desde: back(6), hasta: today };
    case '30d':
      return { desde: back(29), hasta: today };
    case 'mes':
      return { desde: firstOfMonth(today), hasta: today };
    case 'mes-anterior': {
      // The day before the first of this month, which spares any reckoning of month lengths:
      // 2027-01-15 gives 2027-01-01, then 2026-12-31, whose own first is 2026-12-01.
      const last = addDaysToDay(firstOfMonth(today), -1);
      return { desde: firstOfMonth(last), hasta: last };
    }
    case 'anio':
      return { desde: `${today.slice(0, 4)}-01-01`, hasta: today };
  }
}
