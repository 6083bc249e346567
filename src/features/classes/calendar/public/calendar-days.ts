/** Which days a calendar shows, and how it names them. Weeks begin on Monday. */
import { addMonths } from 'date-fns';
import { useState } from 'react';
import { useTodayDateString } from '@/common/clock/use-today';
import { addDaysToDay, type DayString, parseDay, toDayString, weekdayOf } from '@/common/days/calendar-days';
import { formatDayLocale, formatWeekdayLong } from '@/common/days/date-texts';
import { capitalized } from '@/common/text/words';

export type CalendarView = 'day' | 'week' | 'month';

const mondayOf = (day: DayString) => addDaysToDay(day, -((weekdayOf(day) + 6) % 7));

const daysFrom = (first: DayString, count: number) =>
  Array.from({ length: count }, (_, index) => addDaysToDay(first, index));

export const weekDaysOf = (day: DayString): DayString[] => daysFrom(mondayOf(day), 7);

/** Whole weeks, so that the month may begin and end with days of its neighbours. */
function monthDaysOf(day: DayString): DayString[] {
  const first = mondayOf(`${day.slice(0, 7)}-01`);
  const nextMonth = `${monthsLater(day, 1).slice(0, 7)}-01`;
  const weeks: DayString[] = [];
  for (let monday = first; monday < nextMonth; monday = addDaysToDay(monday, 7)) weeks.push(...daysFrom(monday, 7));
  return weeks;
}

const monthsLater = (day: DayString, months: number) => toDayString(addMonths(parseDay(day), months));

const DAYS_OF: Record<CalendarView, (day: DayString) => DayString[]> = {
  day: (day) => [day],
  week: weekDaysOf,
  month: monthDaysOf,
};

export const calendarDaysOf = (view: CalendarView, day: DayString): DayString[] => DAYS_OF[view](day);

/** The selected day one view further, or back. */
export function stepDay(view: CalendarView, day: DayString, direction: 1 | -1): DayString {
  return view === 'month' ? monthsLater(day, direction) : addDaysToDay(day, direction * (view === 'week' ? 7 : 1));
}

const monthName = (day: DayString) => formatDayLocale(day, { month: 'long' });

/** "2 - 8 de febrero, 2026", "29 de septiembre - 5 de octubre, 2025", "29 de diciembre 2025 - 4 de enero 2026" */
export function weekRangeLabel(first: DayString, last: DayString): string {
  const dayOf = (day: DayString) => String(Number(day.slice(8)));
  const dayAndMonth = (day: DayString) => `${dayOf(day)} de ${monthName(day)}`;
  const [firstYear, lastYear] = [first.slice(0, 4), last.slice(0, 4)];
  if (firstYear !== lastYear) return `${dayAndMonth(first)} ${firstYear} - ${dayAndMonth(last)} ${lastYear}`;
  const start = first.slice(0, 7) === last.slice(0, 7) ? dayOf(first) : dayAndMonth(first);
  return `${start} - ${dayAndMonth(last)}, ${lastYear}`;
}

export function calendarTitle(view: CalendarView, days: readonly DayString[]): string {
  const first = days[0]!;
  if (view === 'week') return weekRangeLabel(first, days.at(-1)!);
  if (view === 'month')
    return capitalized(formatDayLocale(days[Math.floor(days.length / 2)]!, { month: 'long', year: 'numeric' }));
  return capitalized(formatWeekdayLong(first));
}

/** The day a calendar is at: the gym's today until somebody moves it. */
export function useCalendarDay(view: CalendarView) {
  const today = useTodayDateString();
  const [chosen, setChosen] = useState<DayString | null>(null);
  /** Chosen in the date picker, for which its column is marked. */
  const [picked, setPicked] = useState<DayString | null>(null);
  const [returns, setReturns] = useState(0);
  const selected = chosen ?? today;
  return {
    today,
    selected,
    picked,
    /** Counts the presses on "Hoy". */
    returns,
    goToToday() {
      setChosen(null);
      setPicked(null);
      setReturns(returns + 1);
    },
    move: (direction: 1 | -1) => setChosen(stepDay(view, selected, direction)),
    pick(day: DayString) {
      setChosen(day);
      setPicked(day);
    },
  };
}

export type CalendarDay = ReturnType<typeof useCalendarDay>;
