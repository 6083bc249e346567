/**
 * Who may read a row. Amounts are masked on the desk by rows that never arrive, so this file is what keeps them secret:
 * a row lies in the buckets of the people who may have it, a session reads the buckets that its rights open.
 */
import { SYNC_CLAIM_PAIRS, type SyncClaim } from '@/common/access/sync-claims';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import type { Queries, Row, Value } from '../core/rows';

const forAll = 'all';
type Id = Value | undefined;

const forGym = (gym: Id) => `gym:${gym}`;
const forHolders = (claim: SyncClaim, gymOrBranch: Id) => `${claim}:${gymOrBranch}`;
/** A person's own record, whatever the person's rights. */
const forPerson = (gym: Id, user: Id) => `person:${gym}:${user}`;
/** Money a person handled; whoever may see all of the gym's money has these rows already. */
const forOwner = (gym: Id, user: Id) => `owner:${gym}:${user}`;

export interface Reader {
  userId: string;
  gymId: string;
  branchId: string | null;
  rights: Partial<Record<SyncClaim, true>>;
}

export function bucketsOf({ userId, gymId, branchId, rights }: Reader): string[] {
  const buckets = [forAll, forGym(gymId), forPerson(gymId, userId)];
  if (rights.perm_finance) buckets.push(forHolders('perm_finance', gymId));
  else buckets.push(forOwner(gymId, userId));
  if (rights.perm_expense_settle && !rights.perm_finance) buckets.push(forHolders('perm_expense_settle', branchId));
  for (const claim of ['perm_costs', 'perm_maintenance_costs', 'perm_payroll'] as const)
    if (rights[claim]) buckets.push(forHolders(claim, gymId));
  if (rights.perm_cash_payroll) buckets.push(forHolders('perm_cash_payroll', branchId));
  return buckets;
}

type Audience = (row: Row, store: Queries) => string[];

const money = (row: Row, ...owners: Id[]) => [
  forHolders('perm_finance', row.gym_id),
  ...new Set(owners.filter(Boolean).map((owner) => forOwner(row.gym_id, owner))),
];

const expense = (row: Row) => [
  ...money(row, row.created_by),
  ...(row.due_date ? [forHolders('perm_expense_settle', row.branch_id)] : []),
];

const expenseOf: Audience = (row, store) => {
  const parent = store.get('SELECT * FROM "EXPENSES" WHERE id = ?', row.expense_id ?? null);
  return parent ? expense(parent) : [];
};

/** Whoever runs the payroll, and the employee. */
const wage: Audience = (row, store) => {
  const employee = store.get('SELECT user_id FROM "EMPLOYEES" WHERE id = ?', row.employee_id ?? null);
  return [
    forHolders('perm_payroll', row.gym_id),
    ...(employee?.user_id ? [forPerson(row.gym_id, employee.user_id)] : []),
  ];
};

const gymOfParent =
  (parentTable: string, column: string): Audience =>
  (row, store) => {
    const parent = store.get(`SELECT gym_id FROM "${parentTable}" WHERE id = ?`, row[column] ?? null);
    return parent ? [forGym(parent.gym_id)] : [];
  };

/** Tables whose rows are neither for everybody in the gym nor a mirror that names its readers. */
const audiences: Record<string, Audience> = {
  GYMS: (row) => [forGym(row.id)],
  USER_CREDENTIALS: (row, store) => {
    const user = store.get('SELECT gym_id FROM "USERS" WHERE id = ?', row.user_id ?? null);
    return user ? [forPerson(user.gym_id, row.user_id)] : [];
  },
  employee_schedules: gymOfParent('EMPLOYEES', 'employee_id'),
  MEMBERSHIP_CLASS_ACCESS: gymOfParent('MEMBERSHIPS', 'membership_id'),
  MEMBERSHIP_APPOINTMENT_ACCESS: gymOfParent('MEMBERSHIPS', 'membership_id'),
  sales: (row) => money(row, row.cashier_user_id),
  sale_details: (row) => money(row, row.cashier_user_id),
  sale_payments: (row, store) => {
    const sale = store.get('SELECT cashier_user_id FROM sales WHERE id = ?', row.sale_id ?? null);
    return money(row, row.received_by_id, sale?.cashier_user_id);
  },
  cash_register_sessions: (row) => money(row, row.user_id),
  cash_register_transactions: (row) => money(row, row.user_id),
  EXPENSES: expense,
  purchase_order_payments: (row) => [forHolders('perm_costs', row.gym_id)],
  EXPENSE_HISTORY: expenseOf,
  EXPENSE_ATTACHMENTS: expenseOf,
  employee_salaries: wage,
  employee_payments: wage,
  cash_payable_employees: (row) => [forHolders('perm_cash_payroll', row.branch_id)],
  cash_payroll_payouts: (row) => [
    forHolders('perm_payroll', row.gym_id),
    forHolders('perm_cash_payroll', row.branch_id),
    ...(row.user_id ? [forPerson(row.gym_id, row.user_id)] : []),
  ],
  cash_payroll_payout_reviews: (row) => [forHolders('perm_payroll', row.gym_id)],
};

const claimBehind = (pair: string) =>
  (Object.keys(SYNC_CLAIM_PAIRS) as SyncClaim[]).find((claim) => SYNC_CLAIM_PAIRS[claim] === pair)!;

export function bucketsForRow({ name, mirrorOf }: TableDefinition, row: Row, store: Queries): string[] {
  const audience = audiences[name];
  if (audience) return audience(row, store);
  if (mirrorOf) {
    const claim = claimBehind(mirrorOf.permission);
    return claim === 'perm_finance' ? money(row, row.owner_user_id) : [forHolders(claim, row.gym_id)];
  }
  // Without a gym it belongs to the platform: neighbourhoods, units, system roles and what they may do.
  return [row.gym_id ? forGym(row.gym_id) : forAll];
}
