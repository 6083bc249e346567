/** The cash drawer and the expenses. */

import {
  boolean,
  day,
  dayOrInstant,
  gymReference,
  index,
  instant,
  integer,
  json,
  many,
  one,
  real,
  reference,
  syncedTable,
  text,
} from './define-table';
import {
  CASH_SESSION_STATUSES,
  CASH_TRANSACTION_TYPES,
  EXPENSE_CATEGORIES,
  EXPENSE_PAYMENT_METHODS,
  EXPENSE_STATUSES,
  EXPENSE_TYPES,
  PETTY_CASH_CATEGORIES,
} from './enums';

/**
 * Opening a session is uploaded as an ordinary row, but its later steps are not: `status`, the
 * counted balance, the closing and reconciling times and their notes never travel with the row.
 * The step waits in the two `pending_workflow_` columns, which the server doesn't have. Local
 * writes leave out the sums and differences, as the server decides them. The totals read 0 until
 * then, while `expected_closing_balance` and both discrepancies have no default and read null, so
 * null must not be taken for a drawer that balances. `opening_notes` isn't clearable: emptied
 * here, it comes back from the server.
 */
export const cashRegisterSessions = syncedTable({
  name: 'cash_register_sessions',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    register_id: text({ notNull: true }),
    user_id: reference('USERS', 'set null', { notNull: true }),
    branch_id: reference('BRANCHES', 'cascade', { notNull: true }),
    status: text({ notNull: true, default: 'OPEN', values: CASH_SESSION_STATUSES, uploaded: 'never' }),
    opening_balance: real({ notNull: true }),
    expected_closing_balance: real({ serverOwned: true }),
    actual_closing_balance: real({ uploaded: 'never' }),
    // Counted minus expected: negative is a shortage.
    discrepancy: real({ serverOwned: true }),
    // Where set, shown in place of `discrepancy`: movements reached the server after the cut.
    adjusted_discrepancy: real({ serverOwned: true }),
    opened_at: instant({ notNull: true }),
    closed_at: instant({ uploaded: 'never' }),
    reconciled_at: instant({ uploaded: 'never' }),
    total_sales: real({ default: 0, serverOwned: true }),
    total_returns: real({ default: 0, serverOwned: true }),
    total_cash_in: real({ default: 0, serverOwned: true }),
    total_cash_out: real({ default: 0, serverOwned: true }),
    transaction_count: integer({ default: 0, serverOwned: true }),
    opening_notes: text(),
    closing_notes: text({ uploaded: 'never' }),
    reconciliation_notes: text({ uploaded: 'never' }),
    // The step taken here and not yet delivered: close, pause, resume or reconcile.
    pending_workflow_action: text({ deskOnly: true }),
    pending_workflow_payload: json({ deskOnly: true }),
  },
  indexes: [
    index('cash_register_sessions_gym_idx', 'gym_id'),
    index('cash_register_sessions_register_idx', 'register_id'),
    index('cash_register_sessions_user_idx', 'user_id'),
    index('cash_register_sessions_branch_idx', 'branch_id'),
    index('cash_register_sessions_status_idx', 'status'),
    index('cash_register_sessions_opened_at_idx', 'opened_at'),
    index('cash_register_sessions_closed_at_idx', 'closed_at'),
    index('cash_register_sessions_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    user: one('USERS', 'user_id'),
    branch: one('BRANCHES', 'branch_id'),
    transactions: many('cash_register_transactions'),
    sales: many('sales'),
    pettyCashExpenses: many('EXPENSES'),
  },
});

/** The type tells the direction: a CASH_OUT may be stored negative, so take the absolute amount. */
export const cashRegisterTransactions = syncedTable({
  name: 'cash_register_transactions',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    session_id: reference('cash_register_sessions', 'cascade', { notNull: true }),
    // Owner of the session.
    user_id: text({ serverOwned: true }),
    transaction_type: text({ notNull: true, values: CASH_TRANSACTION_TYPES }),
    amount: real({ notNull: true }),
    related_sale_id: reference('sales', 'set null'),
    related_return_id: reference('returns', 'set null'),
    related_payroll_payout_id: text(),
    // Reached the server after the cut was signed.
    is_post_close_adjustment: boolean({ serverOwned: true }),
    reference: text(),
    reason: text(),
    notes: text(),
    date_time: instant({ notNull: true }),
  },
  indexes: [
    index('cash_register_transactions_gym_created_idx', 'gym_id', 'created_at'),
    // All that the sums of a session's movements use, so that SQLite answers them without parsing the rows.
    index(
      'cash_register_transactions_session_idx',
      'session_id',
      'transaction_type',
      'amount',
      'is_post_close_adjustment',
      'is_synced',
      'deleted_at',
    ),
    index('cash_register_transactions_user_idx', 'user_id'),
    index('cash_register_transactions_type_idx', 'transaction_type'),
    index('cash_register_transactions_sale_idx', 'related_sale_id'),
    index('cash_register_transactions_return_idx', 'related_return_id'),
    index('cash_register_transactions_date_time_idx', 'date_time'),
    index('cash_register_transactions_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    session: one('cash_register_sessions', 'session_id'),
    sale: one('sales', 'related_sale_id'),
    return: one('returns', 'related_return_id'),
  },
});

/** Not every user is sent every expense: an id elsewhere may name a row that is not here. */
export const expenses = syncedTable({
  name: 'EXPENSES',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    branch_id: reference('BRANCHES', 'cascade'),
    authorized_by: reference('EMPLOYEES', 'set null'),
    // Free text.
    received_by: text({ clearable: true }),
    concept: text({ notNull: true, maxLength: 100 }),
    amount: real({ notNull: true }),
    category: text({ notNull: true, values: EXPENSE_CATEGORIES }),
    status: text({ notNull: true, default: 'PENDING', values: EXPENSE_STATUSES, serverOwned: 'provisional' }),
    date: dayOrInstant({ notNull: true }),
    comments: text({ clearable: true }),
    payment_method: text({ values: EXPENSE_PAYMENT_METHODS, clearable: true }),
    invoice_number: text({ maxLength: 50, clearable: true }),
    // Superseded by `EXPENSE_ATTACHMENTS`.
    receipt_url: text(),
    paid_at: instant(),
    payment_reference: text({ clearable: true }),
    due_date: day(),
    paid_by: text(),
    created_by: reference('USERS', 'set null', { serverOwned: 'provisional' }),
    approved_by: reference('USERS', 'set null'),
    approved_at: instant(),
    // PETTY_CASH leaves the drawer at once; GENERAL needs approval.
    expense_type: text({ notNull: true, default: 'GENERAL', values: EXPENSE_TYPES, uploaded: 'when new' }),
    petty_cash_category: text({ values: PETTY_CASH_CATEGORIES }),
    session_id: reference('cash_register_sessions', 'set null', { uploaded: 'when new' }),
    transaction_id: reference('cash_register_transactions', 'set null'),
    purchase_order_id: text({ serverOwned: true }),
  },
  indexes: [
    index('expenses_gym_created_idx', 'gym_id', 'created_at'),
    index('expenses_branch_idx', 'branch_id'),
    index('expenses_authorized_by_idx', 'authorized_by'),
    index('expenses_received_by_idx', 'received_by'),
    index('expenses_category_idx', 'category'),
    index('expenses_status_idx', 'status'),
    index('expenses_payment_method_idx', 'payment_method'),
    index('expenses_paid_at_idx', 'paid_at'),
    index('expenses_date_idx', 'date'),
    index('expenses_created_by_idx', 'created_by'),
    index('expenses_approved_by_idx', 'approved_by'),
    index('expenses_approved_at_idx', 'approved_at'),
    index('expenses_expense_type_idx', 'expense_type'),
    index('expenses_petty_cash_category_idx', 'petty_cash_category'),
    index('expenses_session_idx', 'session_id'),
    index('expenses_transaction_idx', 'transaction_id'),
    index('expenses_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    branch: one('BRANCHES', 'branch_id'),
    authorizedByEmployee: one('EMPLOYEES', 'authorized_by'),
    attachments: many('EXPENSE_ATTACHMENTS'),
    history: many('EXPENSE_HISTORY'),
    session: one('cash_register_sessions', 'session_id'),
    transaction: one('cash_register_transactions', 'transaction_id'),
  },
});

/**
 * Rows come from the server alone: one written here would be lost or refused, so a change of
 * status is not logged from this computer. `previous_status` may be null, `new_status` may not.
 * Both can hold a code this version doesn't know, so a reader needs a fallback for them; `action`
 * declares no values and is typed as plain text. `metadata` reads as a JSON string that the reader
 * has to parse. There is no gym column, the gym being that of the expense. A join to the expense
 * can find nothing, since that row may not have been sent to this user.
 */
export const expenseHistory = syncedTable({
  name: 'EXPENSE_HISTORY',
  writtenBy: 'server',
  columns: {
    expense_id: reference('EXPENSES', 'cascade', { notNull: true }),
    changed_by: reference('USERS', 'no action', { notNull: true }),
    previous_status: text({ values: EXPENSE_STATUSES }),
    new_status: text({ notNull: true, values: EXPENSE_STATUSES }),
    // CREATED, APPROVED, REJECTED, PAID, CANCELLED or UPDATED.
    action: text({ notNull: true, maxLength: 50 }),
    comments: text(),
    change_date: instant({ notNull: true, generated: 'now' }),
    metadata: json(),
  },
  indexes: [
    index('expense_history_expense_idx', 'expense_id'),
    index('expense_history_changed_by_idx', 'changed_by'),
    index('expense_history_new_status_idx', 'new_status'),
    index('expense_history_action_idx', 'action'),
    index('expense_history_change_date_idx', 'change_date'),
    index('expense_history_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    expense: one('EXPENSES', 'expense_id'),
    user: one('USERS', 'changed_by'),
  },
});

/**
 * Describes the files of an expense; an expense can have several, and the row holds an address in
 * `file_url`, not the content. The server writes the rows, so a new attachment shows up here only
 * once it has been synced. Name and address are required, while type, size, hash and uploader may
 * be null, so a list must cope without them and a join to the uploader must keep rows that have
 * none. Unlike in the other tables with a gym, `gym_id` is plain text that may be null and has no
 * link to `GYMS`. Nothing declared here keeps two rows from sharing a `file_hash`.
 */
export const expenseAttachments = syncedTable({
  name: 'EXPENSE_ATTACHMENTS',
  writtenBy: 'server',
  columns: {
    expense_id: reference('EXPENSES', 'cascade', { notNull: true }),
    gym_id: text(),
    file_name: text({ notNull: true, maxLength: 255 }),
    file_type: text({ maxLength: 50 }),
    file_size: integer(),
    file_url: text({ notNull: true }),
    file_hash: text(),
    uploaded_by: reference('USERS', 'set null'),
    uploaded_at: instant({ notNull: true, generated: 'now' }),
    description: text(),
  },
  indexes: [
    index('expense_attachments_expense_idx', 'expense_id'),
    index('expense_attachments_gym_idx', 'gym_id'),
    index('expense_attachments_deleted_at_idx', 'deleted_at'),
    index('expense_attachments_uploaded_by_idx', 'uploaded_by'),
    index('expense_attachments_file_type_idx', 'file_type'),
  ],
  relations: {
    expense: one('EXPENSES', 'expense_id'),
    uploadedByUser: one('USERS', 'uploaded_by'),
  },
});

/**
 * The gym's own settings for expenses, edited here and uploaded. With both defaults of 7, a list
 * opened on the 15th reaches back to the 8th and ahead to the 22nd. The two day counts never read
 * null in a record, because the default stands in, and an edit can't set them to null. The
 * threshold has no default, so its null reaches the reader and must be kept apart from 0, which is
 * an amount like any other. It has to stay `clearable`: without that, emptying it would not be
 * uploaded and the server's old amount would come back with the next sync.
 */
export const expensePolicies = syncedTable({
  name: 'expense_policies',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    // Days around today that reception's list of scheduled expenses covers.
    reception_lookback_days: integer({ notNull: true, default: 7 }),
    reception_lookahead_days: integer({ notNull: true, default: 7 }),
    // NULL: no order needs approval.
    purchase_approval_threshold: real({ clearable: true }),
  },
  indexes: [index('expense_policies_gym_idx', 'gym_id'), index('expense_policies_deleted_at_idx', 'deleted_at')],
  relations: {
    gym: one('GYMS', 'gym_id'),
  },
});
