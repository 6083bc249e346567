/** How long a locker can be rented for, and which of its prices applies. */
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';

export type RentalPeriod = 'DAILY' | 'WEEKLY' | 'MONTHLY' | 'YEARLY';

interface PeriodFacts {
  label: string;
  /** A month has 30 days and a year 365, whatever the calendar says. */
  days: number;
  durationText: string;
  priceField: 'dailyRentalPrice' | 'weeklyRentalPrice' | 'monthlyRentalPrice' | 'yearlyRentalPrice';
}

export const RENTAL_PERIODS: Readonly<Record<RentalPeriod, PeriodFacts>> = {
  DAILY: { label: 'Diario', days: 1, durationText: '1 día', priceField: 'dailyRentalPrice' },
  WEEKLY: { label: 'Semanal', days: 7, durationText: '7 días', priceField: 'weeklyRentalPrice' },
  MONTHLY: { label: 'Mensual', days: 30, durationText: '1 mes', priceField: 'monthlyRentalPrice' },
  YEARLY: { label: 'Anual', days: 365, durationText: '1 año', priceField: 'yearlyRentalPrice' },
};

export const rentalEndDay = (start: DayString, period: RentalPeriod): DayString =>
  addDaysToDay(start, RENTAL_PERIODS[period].days);

/** From so many days before its end on, a rental can be renewed. */
export const EXPIRING_SOON_LOCKER_DAYS = 7;

/** A renewal follows the running period. One that has expired goes on from today, so that it never ends in the past. */
export const renewedEndDay = (end: DayString | null, period: RentalPeriod, today: DayString): DayString =>
  rentalEndDay(end && end > today ? end : today, period);
