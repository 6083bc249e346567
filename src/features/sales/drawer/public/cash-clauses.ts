/** What counts as money of a sale, a payment or an expense, in SQL, for every figure of the cash register. */

/** A sale on credit begins with $0 in cash, which is no payment. */
export const HAS_AMOUNT = 'sp.amount <> 0';

/** A payment (`sp`) that is neither deleted nor reversed. */
export const LIVE_PAYMENT_CLAUSE = `(sp.deleted_at IS NULL AND COALESCE(sp.is_reversal, 0) = 0 AND ${HAS_AMOUNT})`;

/** Reversed cash did enter its drawer: it left again as a movement of its own. */
export const COUNTED_PAYMENT_CLAUSE = `(${LIVE_PAYMENT_CLAUSE} OR
  (sp.payment_method = 'CASH' AND sp.deleted_at IS NOT NULL AND sp.is_reversal = 1 AND sp.session_id IS NOT NULL
    AND ${HAS_AMOUNT}))`;

/** The payment's sale (`sa`) may not be on this computer. */
export const LIVE_SALE_OR_NONE_CLAUSE = '(sa.id IS NULL OR sa.deleted_at IS NULL)';

/**
 * A line (`sd`) of a sale (`sa`) that stands. The plus signs keep SQLite from starting at the index of what isn't
 * deleted, which holds nearly every line that was ever sold.
 */
const LIVE_SALE_DETAIL_CLAUSE = "+sd.deleted_at IS NULL AND +sa.deleted_at IS NULL AND sa.status <> 'CANCELLED'";

/** Only these count as money spent. */
export const EXPENSE_COUNTED_CLAUSE = "status IN ('APPROVED', 'PAID')";

/** Adds up an amount in pesos as whole cents, row by row, as the server does. */
export const centsSumSql = (amount: string): string => `COALESCE(SUM(ROUND((${amount}) * 100)), 0)`;

/** What the sold lines cost the gym, in cents: only phone top-ups have such a cost. `group` adds a column `grupo`. */
export const saleCostSql = (condition: string, group?: string): string => `
  SELECT ${group ? `${group} AS grupo, ` : ''}${centsSumSql('COALESCE(sd.cost_amount, 0)')} AS cost
  FROM sale_details sd JOIN sales sa ON sa.id = sd.sale_id
  WHERE ${condition} AND ${LIVE_SALE_DETAIL_CLAUSE} ${group ? 'GROUP BY 1' : ''}`;
