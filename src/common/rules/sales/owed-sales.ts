/**
 * Which sales somebody still owes. What was paid tells it, not whether the sale was completed: a payment can be undone
 * afterwards.
 */
import { isOneOf } from '@/common/text/codes';
import { SALE_STATUSES } from '@main/powersync/tables/enums';

/** Nothing is charged for a sale in a state that is unknown here. */
export const isOwed = ({ status, paymentStatus }: { status: string; paymentStatus: string }): boolean =>
  isOneOf(SALE_STATUSES, status) && status !== 'CANCELLED' && paymentStatus !== 'paid';

/** Of the sale with that name or alias. The plus sign keeps SQLite from the index of all that was never cancelled. */
export const owedSaleSql = (sale: string): string =>
  `${sale}.payment_status IN ('pending', 'partial') AND +${sale}.status <> 'CANCELLED'`;
