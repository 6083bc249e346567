/** The gym's special days. Nothing stores them yet: what the calendar shows are samples. */
import { addDays, addMonths, differenceInCalendarMonths, format } from 'date-fns';
import { es } from 'date-fns/locale/es';
import { type DayString, parseDay, toDayString } from '@/common/days/calendar-days';

export interface GymCalendarEvent {
  id: number;
  title: string;
  /** Its start, as wall time of the gym. */
  date: Date;
  /** The last day. */
  endDate?: Date;
  /** The key of a category. */
  category: string;
  /** Hexadecimal, as that of the categories. */
  color: string;
  allDay?: boolean;
  description?: string;
}

export interface GymCalendarCategory {
  id: number;
  name: string;
  color: string;
  key: string;
}

export const FIRST_CATEGORIES: readonly GymCalendarCategory[] = [
  { id: 1, name: 'Día Festivo', color: '#ef4444', key: 'holiday' },
  { id: 2, name: 'Promoción', color: '#3b82f6', key: 'promotion' },
  { id: 3, name: 'Mantenimiento', color: '#f59e0b', key: 'maintenance' },
  { id: 4, name: 'Evento', color: '#10b981', key: 'event' },
];

export const categoryLabel = (key: string): string => FIRST_CATEGORIES.find((one) => one.key === key)?.name ?? key;

export const NOT_STORED = 'Son eventos de ejemplo: esta pantalla todavía no guarda cambios.';

interface Sample extends Omit<GymCalendarEvent, 'date' | 'endDate' | 'color'> {
  /** Days from today. */
  first: number;
  last?: number;
}

/** In the order of the upcoming list. */
const SAMPLES: readonly Sample[] = [
  {
    id: 1,
    title: 'Inscripción a mitad de precio',
    category: 'promotion',
    first: 3,
    last: 10,
    description: 'Quien se inscriba en estos días paga la mitad de la inscripción.',
  },
  {
    id: 2,
    title: 'Mantenimiento de caminadoras',
    category: 'maintenance',
    first: 5,
    description: 'El área de cardio abre con la mitad de los equipos.',
  },
  {
    id: 3,
    title: 'Competencia interna',
    category: 'event',
    first: 7,
    description: 'Los socios compiten por equipos en tres pruebas de fuerza.',
  },
  {
    id: 4,
    title: 'Día festivo',
    category: 'holiday',
    first: 10,
    allDay: true,
    description: 'El gimnasio permanece cerrado todo el día.',
  },
];

const colorOf = (category: string) => FIRST_CATEGORIES.find(({ key }) => key === category)!.color;

export const upcomingEvents = (today: Date): GymCalendarEvent[] =>
  SAMPLES.map(({ first, last, ...event }) => ({
    ...event,
    color: colorOf(event.category),
    date: addDays(today, first),
    ...(last && { endDate: addDays(today, last) }),
  }));

/** They come back every month, so that no page of the calendar is empty. */
const inMonthOf = (day: Date, { date, endDate, ...event }: GymCalendarEvent): GymCalendarEvent => {
  const months = differenceInCalendarMonths(day, date);
  return { ...event, date: addMonths(date, months), ...(endDate && { endDate: addMonths(endDate, months) }) };
};

/** The rows of the week and the day: an event that starts at another hour shows in the month alone. */
export const HOURS = Array.from({ length: 14 }, (_, index) => index + 7);

/** @param hour without one, of the whole day */
export const eventsAt = (day: DayString, today: DayString, hour?: number): GymCalendarEvent[] =>
  upcomingEvents(parseDay(today))
    .map((event) => inMonthOf(parseDay(day), event))
    .filter(({ date }) => toDayString(date) === day && (hour === undefined || date.getHours() === hour));

export const written = (date: Date, pattern: string): string => format(date, pattern, { locale: es });

/** Undefined for a name of blanks. */
export function addCategory(
  categories: readonly GymCalendarCategory[],
  name: string,
  color: string,
): GymCalendarCategory[] | undefined {
  if (!name.trim()) return undefined;
  const id = Math.max(0, ...categories.map((category) => category.id)) + 1;
  return [...categories, { id, name, color, key: name.trim().toLowerCase().replace(/\s+/g, '-') }];
}
