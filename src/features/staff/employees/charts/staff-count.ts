/*
 * Words chart values as numbers of employees, replacing only the exact text.
 */
import { COUNT_FORMAT, type ValueFormat } from '@/common/ui/charts/chart-values';

export const STAFF_COUNT: ValueFormat = { ...COUNT_FORMAT, exact: (count) => `${count} empleado(s)` };
