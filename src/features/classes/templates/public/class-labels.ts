/** The names of what a class can be, and how its state looks. */
import { WEEKDAY_KEYS } from '@/common/rules/appointments/working-hours';
import { CLASS_TYPE_LABELS } from '@/common/rules/classes/type-labels';
import { labelOf } from '@/common/text/codes';
import type { ClassDifficulty, ClassFrequency } from '@main/powersync/tables/enums';

export const CLASS_DIFFICULTY_LABELS: Readonly<Record<ClassDifficulty, string>> = {
  principiante: 'Principiante',
  intermedio: 'Intermedio',
  avanzado: 'Avanzado',
  todos: 'Todos los niveles',
};

export const CLASS_FREQUENCY_LABELS: Readonly<Record<ClassFrequency, string>> = {
  once: 'Una vez',
  daily: 'Diariamente',
  weekly: 'Semanalmente',
  biweekly: 'Cada dos semanas',
  monthly: 'Mensualmente',
};

export const WEEKDAY_LABELS = {
  monday: 'Lunes',
  tuesday: 'Martes',
  wednesday: 'Miércoles',
  thursday: 'Jueves',
  friday: 'Viernes',
  saturday: 'Sábado',
  sunday: 'Domingo',
};

export type WeekDay = keyof typeof WEEKDAY_LABELS;

/** The rooms on offer, by the code that classes store. */
export const CLASS_LOCATION_LABELS: Readonly<Record<string, string>> = {
  'salon-1': 'Salón 1',
  'salon-2': 'Salón 2',
  'area-funcional': 'Área Funcional',
  'salon-spinning': 'Salón de Spinning',
  'area-exterior': 'Área Exterior',
};

export const locationLabel = (stored: string | null | undefined): string =>
  labelOf(CLASS_LOCATION_LABELS, stored?.trim());

export const classTypeLabel = (type: string): string => labelOf(CLASS_TYPE_LABELS, type);

/** "monday" for "Monday" and for 1, as older classes name it; any other text as it is. */
export function weekdayName(stored: string): string {
  const day = String(stored).toLowerCase();
  const name = WEEKDAY_KEYS[Number(day || NaN)] ?? day;
  return Object.hasOwn(WEEKDAY_LABELS, name) ? name : stored;
}

const ORDER = Object.keys(WEEKDAY_LABELS);

/** Monday first: a class stores its days in the order in which they were chosen. */
export const weekdayLabels = (stored: readonly string[]): string[] =>
  stored
    .map(weekdayName)
    .toSorted((one, other) => ORDER.indexOf(one) - ORDER.indexOf(other))
    .map((name) => labelOf(WEEKDAY_LABELS, name));

export const CLASS_TEMPLATE_STATUS_LABELS = { active: 'Activa', paused: 'Pausada', archived: 'Archivada' };

/** "09:00 - 10:00" */
export const timeRange = ({ startTime, endTime }: { startTime: string; endTime: string }): string =>
  `${startTime.slice(0, 5)} - ${endTime.slice(0, 5)}`;
