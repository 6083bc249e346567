/** The days that the cut history shows, and those that it compares them with. */
import { addDaysToDay, type DayString, daysBetween } from '@/common/days/calendar-days';

/** Both days included. */
export interface Period {
  desde: DayString;
  hasta: DayString;
}

export const CASH_CUT_PERIOD_PRESETS = [
  { key: 'hoy', label: 'Hoy' },
  { key: '7d', label: '7 días' },
  { key: 'mes', label: 'Este mes' },
  { key: 'mes-anterior', label: 'Mes anterior' },
  { key: 'anio', label: 'Año' },
] as const;

const lengthOf = ({ desde, hasta }: Period) => daysBetween(desde, hasta) + 1;

export const daysOf = (period: Period): DayString[] =>
  Array.from({ length: lengthOf(period) }, (_, index) => addDaysToDay(period.desde, index));

/** As many days, ending on the day before. */
export const previousPeriod = (period: Period): Period => ({
  desde: addDaysToDay(period.desde, -lengthOf(period)),
  hasta: addDaysToDay(period.desde, -1),
});
