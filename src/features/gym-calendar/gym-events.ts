/** The gym's special days. Nothing stores them yet: what the calendar shows are samples. */
import { addMonths, format, setDate } from 'date-fns';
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

interface MonthlySample extends Omit<GymCalendarEvent, 'date' | 'endDate' | 'color'> {
  /** Days of the month. */
  first: number;
  last?: number;
}

/** Every month has them all, so that no page of the calendar is empty. They stand in the order of the upcoming list. */
const SAMPLES: readonly MonthlySample[] = [
  {
    id: 1,
    title: 'Inscripción a mitad de precio',
    category: 'promotion',
    first: 15,
    last: 22,
    description: 'Quien se inscriba en estos días paga la mitad de la inscripción.',
  },
  {
    id: 2,
    title: 'Mantenimiento de caminadoras',
    category: 'maintenance',
    first: 10,
    description: 'El área de cardio abre con la mitad de los equipos.',
  },
  {
    id: 3,
    title: 'Competencia interna',
    category: 'event',
    first: 18,
    description: 'Los socios compiten por equipos en tres pruebas de fuerza.',
  },
  {
    id: 4,
    title: 'Día festivo',
    category: 'holiday',
    first: 25,
    allDay: true,
    description: 'El gimnasio permanece cerrado todo el día.',
  },
];

const colorOf = (category: string) => FIRST_CATEGORIES.find(({ key }) => key === category)!.color;

/** The events of the month that the day belongs to. */
const eventsOfMonth = (day: Date): GymCalendarEvent[] =>
  SAMPLES.map(({ first, last, ...event }) => ({
    ...event,
    color: colorOf(event.category),
    date: setDate(day, first),
    ...(last && { endDate: setDate(day, last) }),
  }));

/** The next time of each event. */
export function upcomingEvents(today: Date): GymCalendarEvent[] {
  const nextMonth = eventsOfMonth(addMonths(today, 1));
  return eventsOfMonth(today).map((event, at) => (event.date > today ? event : nextMonth[at]!));
}

/** The rows of the week and the day: an event that starts at another hour shows in the month alone. */
export const HOURS = Array.from({ length: 14 }, (_, index) => index + 7);

/** @param hour without one, of the whole day */
export const eventsAt = (day: DayString, hour?: number): GymCalendarEvent[] =>
  eventsOfMonth(parseDay(day)).filter(
    ({ date }) => toDayString(date) === day && (hour === undefined || date.getHours() === hour),
  );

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
