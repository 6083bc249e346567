import { addDaysToDay, dayStringInZone, todayInZone } from '@/common/days/calendar-days';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { formatInZone } from '@/common/days/date-texts';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';

/** When a used-up quota frees: "hoy a las 18:30", "mañana a las 09:05" or "el martes 12 de agosto". */
export function describeSendTime(stored: string | null | undefined, zone: string): string | null {
  const instant = leerMarcaDeTiempo(stored);
  if (instant === null) return null;
  const [today, day] = [todayInZone(zone), dayStringInZone(instant, zone)];
  if (day === today) return `hoy a las ${timeOfDayInZone(instant, zone)}`;
  if (day === addDaysToDay(today, 1)) return `mañana a las ${timeOfDayInZone(instant, zone)}`;
  // In one piece, the platform would put a comma after the weekday.
  const part = (options: Intl.DateTimeFormatOptions) => formatInZone(instant, options, zone);
  return `el ${part({ weekday: 'long' })} ${part({ day: 'numeric' })} de ${part({ month: 'long' })}`;
}
