/** How a task's colour, priority and days are shown here. */
import { factOf, labelOf } from '@/common/text/codes';
import { Badge } from '@/common/ui/display/badge';
import type { TaskColor } from '@main/powersync/tables/enums';
import { TASK_PRIORITY_COLORS, TASK_PRIORITY_LABELS, taskColor } from '../public/task-labels';
import type { TaskTemplate } from '../public/task-records';
import { storedDays } from '../records/recurrence';

type OwnColor = Exclude<TaskColor, 'default'>;

export const TASK_COLOR_LABELS: Record<TaskColor, string> = {
  default: 'Por defecto',
  red: 'Rojo',
  orange: 'Naranja',
  yellow: 'Amarillo',
  green: 'Verde',
  blue: 'Azul',
  purple: 'Morado',
};

/** Chosen by people to tell tasks apart, so they are the same in every theme. */
const SHADES: Record<OwnColor, string> = {
  red: '#ef4444',
  orange: '#f97316',
  yellow: '#eab308',
  green: '#22c55e',
  blue: '#3b82f6',
  purple: '#a855f7',
};

type Coloured = Pick<TaskTemplate, 'color' | 'priority'>;

/** None for a priority that is unknown here. */
export const shadeOf = (task: Coloured): string | undefined => factOf(SHADES, taskColor(task));

export const ColorBar = ({ task }: { task: Coloured }) => (
  <span aria-hidden style={{ backgroundColor: shadeOf(task) }} className="w-1 shrink-0 self-stretch rounded-full" />
);

export const PriorityBadge = ({ priority }: Pick<TaskTemplate, 'priority'>) => (
  <Badge color={factOf(TASK_PRIORITY_COLORS, priority)}>{labelOf(TASK_PRIORITY_LABELS, priority)}</Badge>
);

/** From Sunday on, as they are stored. */
export const WEEKDAY_LABELS = ['Dom', 'Lun', 'Mar', 'Mié', 'Jue', 'Vie', 'Sáb'];

export function recurrenceText({
  recurrenceType,
  recurrenceDays,
}: Pick<TaskTemplate, 'recurrenceType' | 'recurrenceDays'>): string {
  const days = storedDays(recurrenceDays) ?? [];
  switch (recurrenceType) {
    case 'NONE':
      return 'Una vez';
    case 'DAILY':
      return 'Diaria';
    case 'WEEKLY':
      return `Semanal (${days.map((day) => WEEKDAY_LABELS[day] ?? day).join(', ')})`;
    case 'MONTHLY':
      return `Mensual (día ${days.join(', ')})`;
    default:
      return recurrenceType;
  }
}
