/** The days on which a specialist takes bookings: from today on, as far ahead as the specialist's rules say. */
import { addDaysToDay, type DayString, parseDay } from '@/common/days/calendar-days';
import { type AppointmentConfig, bookingWindowOf } from '@/common/rules/appointments/booking-rules';

export const lastBookableDay = (today: DayString, config: AppointmentConfig | undefined): DayString =>
  addDaysToDay(today, bookingWindowOf(config));

/** What a date picker takes as `disabled`. */
export const daysNotBookable = (today: DayString, config: AppointmentConfig | undefined) => [
  { before: parseDay(today) },
  { after: parseDay(lastBookableDay(today, config)) },
];
