/** SQL conditions on "EXPENSES", read without a table alias. What counts as money spent is `EXPENSE_COUNTED_CLAUSE`. */

export const EXPENSE_PENDING_CLAUSE = "status = 'PENDING'";

/** Planned for a day, and neither paid nor called off. */
const SCHEDULED_UNPAID_CLAUSE = "due_date IS NOT NULL AND paid_at IS NULL AND status NOT IN ('REJECTED', 'CANCELLED')";

export const SCHEDULED_DUE_BY_CLAUSE = `${SCHEDULED_UNPAID_CLAUSE} AND due_date <= ?`;
export const SCHEDULED_DUE_BETWEEN_CLAUSE = `${SCHEDULED_UNPAID_CLAUSE} AND due_date BETWEEN ? AND ?`;
export const SCHEDULED_OVERDUE_CLAUSE = `${SCHEDULED_UNPAID_CLAUSE} AND due_date < ?`;
export const SCHEDULED_UPCOMING_CLAUSE = `${SCHEDULED_UNPAID_CLAUSE} AND due_date > ?`;
