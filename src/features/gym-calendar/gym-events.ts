/** The gym's special days. Nothing stores them yet: what the calendar shows are samples. */
import { addDays, format } from 'date-fns';
import { es } from 'date-fns/locale/es';
import { type DayString, toDayString } from '@/common/days/calendar-days';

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

/** In the order of the upcoming list. */
const SAMPLES = [
  {
    id: 1,
    title: 'Inscripción a mitad de precio',
    category: 'promotion',
    description: 'Quien se inscriba en estos días paga la mitad de la inscripción.',
  },
  {
    id: 2,
    title: 'Mantenimiento de caminadoras',
    category: 'maintenance',
    description: 'El área de cardio abre con la mitad de los equipos.',
  },
  {
    id: 3,
    title: 'Competencia interna',
    category: 'event',
    description: 'Los socios compiten por equipos en tres pruebas de fuerza.',
  },
  {
    id: 4,
    title: 'Día festivo',
    category: 'holiday',
    allDay: true,
    description: 'El gimnasio permanece cerrado todo el día.',
  },
];

const colorOf = (category: string) => FIRST_CATEGORIES.find(({ key }) => key === category)!.color;

/** @param days first and, where there is one, last day of each sample */
const samplesOn = (days: readonly (readonly [first: Date, last?: Date])[]): GymCalendarEvent[] =>
  SAMPLES.map((sample, index) => {
    const [date, endDate] = days[index]!;
    return { ...sample, color: colorOf(sample.category), date, ...(endDate && { endDate }) };
  });

const inJuly = (day: number) => new Date(2025, 6, day);

export const CALENDAR_SAMPLES = samplesOn([[inJuly(15), inJuly(22)], [inJuly(10)], [inJuly(18)], [inJuly(25)]]);

export const upcomingSamples = (today: Date): GymCalendarEvent[] =>
  samplesOn([[addDays(today, 3), addDays(today, 10)], [addDays(today, 5)], [addDays(today, 7)], [addDays(today, 10)]]);

/** The rows of the week and the day: an event that starts at another hour shows in the month alone. */
export const HOURS = Array.from({ length: 14 }, (_, index) => index + 7);

/** @param hour without one, of the whole day */
export const eventsAt = (events: readonly GymCalendarEvent[], day: DayString, hour?: number): GymCalendarEvent[] =>
  events.filter(({ date }) => toDayString(date) === day && (hour === undefined || date.getHours() === hour));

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
