/*
 * Gives each ClassType its Spanish label; since the Record needs every key, a new type doesn't
 * compile until it has a label here.
 */
import type { ClassType } from '@main/powersync/tables/enums';

export const CLASS_TYPE_LABELS: Readonly<Record<ClassType, string>> = {
  yoga: 'Yoga',
  spinning: 'Spinning',
  funcional: 'Funcional',
  crossfit: 'CrossFit',
  pilates: 'Pilates',
  zumba: 'Zumba',
  boxeo: 'Boxeo',
  hiit: 'HIIT',
  other: 'Otro',
};
