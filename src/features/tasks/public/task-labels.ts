/** The words and colours for a task's priority, wherever tasks show. */
import { factOf, isOneOf } from '@/common/text/codes';
import { BADGE_COLORS, type BadgeColor } from '@/common/ui/display/badge';
import type { TaskPriority } from '@main/powersync/tables/enums';
import type { TaskInstance } from './task-records';

export const TASK_PRIORITY_LABELS: Record<TaskPriority, string> = { HIGH: 'Alta', MEDIUM: 'Media', LOW: 'Baja' };

export const TASK_PRIORITY_COLORS: Record<TaskPriority, BadgeColor> = { HIGH: 'red', MEDIUM: 'orange', LOW: 'blue' };

/** Without a colour of its own a task takes that of its priority. */
export const taskColor = ({ color, priority }: Pick<TaskInstance, 'color' | 'priority'>): BadgeColor =>
  isOneOf(BADGE_COLORS, color) && color !== 'default' ? color : (factOf(TASK_PRIORITY_COLORS, priority) ?? 'default');
