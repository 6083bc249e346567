/** The public holidays of Mexico, and which of them raise pay. */
import { type DayString, toDayString } from '@/common/days/calendar-days';

const MEXICAN_HOLIDAYS: Readonly<Record<string, string>> = {
  '01-01': 'Año Nuevo',
  '02-05': 'Día de la Constitución',
  '03-21': 'Natalicio de Benito Juárez',
  '05-01': 'Día del Trabajo',
  '09-16': 'Día de la Independencia',
  '11-20': 'Día de la Revolución',
  '12-25': 'Navidad',
};

/** Holidays that are taken on a Monday: [the date they commemorate, month, which Monday]. */
const OBSERVED_MONDAYS = [
  ['02-05', 2, 1],
  ['03-21', 3, 3],
  ['11-20', 11, 3],
] as const;
const FIXED_PAID_HOLIDAYS = ['01-01', '05-01', '09-16', '12-25'];

/** The month index is 0 for January, the weekday 0 for Sunday. */
function nthWeekdayOfMonth(year: number, monthIndex: number, weekday: number, n: number): Date {
  const first = new Date(year, monthIndex, 1).getDay();
  return new Date(year, monthIndex, 1 + ((weekday - first + 7) % 7) + (n - 1) * 7);
}

const holidaysByYear = new Map<string, ReadonlyMap<DayString, string>>();

/** The days of the year that raise pay, with their names. A payroll asks for the same few years thousands of times. */
function paidHolidaysOf(year: string): ReadonlyMap<DayString, string> {
  let holidays = holidaysByYear.get(year);
  if (!holidays) {
    const observed = OBSERVED_MONDAYS.map(([date, month, n]): [DayString, string] => {
      const monday = toDayString(nthWeekdayOfMonth(Number(year), month - 1, 1, n));
      const name = MEXICAN_HOLIDAYS[date]!;
      return [monday, monday.slice(5) === date ? name : `${name} (Observado)`];
    });
    const fixed = FIXED_PAID_HOLIDAYS.map((date): [DayString, string] => [`${year}-${date}`, MEXICAN_HOLIDAYS[date]!]);
    holidays = new Map([...fixed, ...observed]);
    holidaysByYear.set(year, holidays);
  }
  return holidays;
}

const dayOf = (day: DayString | Date): DayString => (typeof day === 'string' ? day : toDayString(day));

export const isPaidHoliday = (day: DayString | Date): boolean => {
  const date = dayOf(day);
  return paidHolidaysOf(date.slice(0, 4)).has(date);
};

/** Also for the dates that are only commemorated and raise no pay. */
export function holidayName(day: DayString | Date): string | null {
  const date = dayOf(day);
  return MEXICAN_HOLIDAYS[date.slice(5)] ?? paidHolidaysOf(date.slice(0, 4)).get(date) ?? null;
}
