/** Maintenance orders as the desk and the backend both see them. */
import { quotedCodes } from '@/common/text/sql-lists';
import { expenses } from '@main/powersync/tables/cash.tables';
import type { MaintenanceOrderStatus } from '@main/powersync/tables/enums';

export const OPEN_ORDER_STATUSES = ['REQUESTED', 'IN_PROGRESS'] as const satisfies readonly MaintenanceOrderStatus[];

export const isOpenOrder = ({ status }: { status: string | null }): boolean =>
  OPEN_ORDER_STATUSES.some((open) => open === status);

/** The same of `o`, the order. */
export const IS_OPEN_ORDER = `o.status IN (${quotedCodes(OPEN_ORDER_STATUSES)})`;

interface FinishedOrder {
  status: string | null;
  completedBy: string | null;
  reviewedAt: string | null;
}

/** The technician has finished it, and the gym hasn't looked at the work yet. */
export const waitsForReview = ({ status, completedBy, reviewedAt }: FinishedOrder): boolean =>
  status === 'COMPLETED' && completedBy === 'PROVIDER' && !reviewedAt;

export const WAITS_FOR_REVIEW = "o.status = 'COMPLETED' AND o.completed_by = 'PROVIDER' AND o.reviewed_at IS NULL";

const LONGEST_CONCEPT = expenses.columns.concept.maxLength;
const TITLE = 'Mantenimiento · ';

/** The concept of an expense that pays the service of these machines. */
export function conceptoDelGasto(names: readonly string[]): string {
  if (names.length === 0) return 'Mantenimiento de equipos';
  if (names.length === 1) return (TITLE + names[0]).slice(0, LONGEST_CONCEPT);
  for (let named = names.length; named > 0; named--) {
    const rest = named < names.length ? ` y ${names.length - named} más` : '';
    const concept = TITLE + names.slice(0, named).join(', ') + rest;
    if (concept.length <= LONGEST_CONCEPT) return concept;
  }
  return `${TITLE}${names.length} equipos`;
}
