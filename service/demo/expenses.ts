/** The demo's expenses. Each step is booked by the service's own code at its time, so history and drawers agree. */
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import type { Pesos } from '@/common/money/cents';
import { cashRegisterSessions, expensePolicies, expenses } from '@main/powersync/tables/cash.tables';
import { countDrawer } from '../books/drawer';
import { approvalBy, cancelExpense, changeExpense, type ExpenseRow, payFromDrawer, paymentBy } from '../books/expenses';
import type { Bookkeeper } from '../core/bookkeeper';
import type { RowInput } from '../core/rows';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import { ARTWORK, attach, documentOf } from './expense-files';
import { type Bill, BILLS, OCCASIONAL, type Occasional, PETTY } from './expense-lists';
import { dailyRecordDays } from './history';
import { BRANCH_KEYS, type BranchKey, openingHours } from './opening-hours';
import type { Till } from './till';

/**
 * The owner decides on the occasional purchases; the manager registers and pays them, and does the
 * same for the monthly bills.
 */
const OWNER = 'direccion@animo.example';
const MANAGER = 'gerencia@animo.example';

/** A bill is registered this many days before it is due. */
const NOTICE_DAYS = 20;
/** Older bills have no invoice attached. */
const INVOICE_DAYS = 45;
/** Minutes after midnight. */
const [REGISTERED_AT, DECIDED_AT, PAID_AT] = [680, 730, 760];

/**
 * Reads the row back after adding it, so callers get the full stored expense and not just the
 * values passed in. Author and time come last and cannot be overridden by values.
 */
function insertExpense(demo: DemoBuilder, { session, clock }: Bookkeeper, values: RowInput<typeof expenses>) {
  const id = demo.add(expenses, { ...values, created_by: session.userId, created_at: clock.iso() });
  return demo.store.find(expenses, id)!;
}

const approve = (keeper: Bookkeeper, expense: ExpenseRow, comments?: string) =>
  changeExpense(keeper, expense, 'APPROVED', { status: 'APPROVED', ...approvalBy(keeper) }, comments);

/**
 * The changes are spread last, so a caller can add to or replace what paymentBy and the random
 * eight-digit reference supply.
 */
function pay(demo: DemoBuilder, keeper: Bookkeeper, expense: ExpenseRow, changes: RowInput<typeof expenses>): void {
  const payment_reference = String(demo.random.int(10_000_000, 99_999_999));
  changeExpense(keeper, expense, 'PAID', { ...paymentBy(keeper), payment_reference, ...changes });
}

/**
 * Wages are half the monthly salaries of the branch's undeleted records, with no season or swing.
 * SQLite's total gives 0 when no row matches, where sum would give null, so a branch without staff
 * yields 0.
 */
function amountOf({ store, random }: DemoBuilder, bill: Bill, branch: BranchKey, branchId: string, due: DayString) {
  if (bill.amounts === 'wages')
    return store.get<{ wages: Pesos }>(
      'SELECT total(monthly_salary) / 2 AS wages FROM employee_salaries WHERE branch_id = ? AND deleted_at IS NULL',
      branchId,
    )!.wages;
  // Characters 5 to 7 of the day are the month, so '05' reads entry 4. Bills without a season use
  // a factor of 1.
  const season = bill.season?.[Number(due.slice(5, 7)) - 1] ?? 1;
  // A draw between 0 and 1 is stretched to -1 to 1 and scaled by the swing. The centre's
  // electricity in May is 25,375 give or take 8 %, so from 23,345 to 27,405, rounded to whole
  // pesos.
  return Math.round(bill.amounts[branch] * season * (1 + (bill.swing ?? 0) * (random.next() * 2 - 1)));
}

/** Plans those steps of a bill that fall on that day: it is registered ahead, and paid when due. */
function planBill(demo: DemoBuilder, gym: Essentials, till: Till, bill: Bill, branch: BranchKey, day: DayString) {
  // The defaults apply to bills that name no method or delay: a transfer on the due day.
  const { concept, category, receiver, dayOfMonth, method = 'TRANSFER', daysLate = 0 } = bill;
  const branch_id = gym.branchIds[branch];
  // Works backwards from the day being filled: it shifts the day by dueIn and plans the step only
  // if the result is the bill's day of the month. With dueIn -4, the water bill due on the 18th is
  // paid on the 22nd. The write callback receives that due date.
  const step = (dueIn: number, minute: number, write: (keeper: Bookkeeper, due: DayString) => void) => {
    const due = addDaysToDay(day, dueIn);
    if (Number(due.slice(8)) === dayOfMonth && demo.isToFill(day, minute))
      till.plan(demo.at(day, minute), gym.accounts[MANAGER]!, (keeper) => write(keeper, due));
  };
  // A user of the demo may have paid, rejected or removed it since.
  const findUnpaid = (due: DayString) =>
    demo.store.get<ExpenseRow>(
      `SELECT * FROM "EXPENSES"
       WHERE concept = ? AND received_by = ? AND branch_id = ? AND due_date = ?
         AND status IN ('PENDING', 'APPROVED') AND deleted_at IS NULL`,
      concept,
      receiver,
      branch_id,
      due,
    );

  // The amount is settled here and stored, so the later payment uses the registered figure and
  // draws no new one.
  step(NOTICE_DAYS, REGISTERED_AT, (keeper, due) => {
    const hasInvoice = bill.amounts !== 'wages';
    const expense = insertExpense(demo, keeper, {
      branch_id,
      concept,
      category,
      received_by: receiver,
      amount: amountOf(demo, bill, branch, branch_id, due),
      invoice_number: hasInvoice ? `F-${demo.random.int(10_000, 99_999)}` : null,
      date: day,
      due_date: due,
    });
    // No columns change; the call is there for the 'CREATED' event, in the same way as every later
    // step.
    changeExpense(keeper, expense, 'CREATED', {});
    // Days are year-first text of fixed width, so comparing them as strings compares the dates.
    if (hasInvoice && day >= demo.daysAgo(INVOICE_DAYS))
      attach(demo, keeper, expense.id, documentOf('Factura', expense));
  });
  // The payment finds the expense again by its due date, since it is planned separately from the
  // registration. A bill needs no approval first: a pending one can be paid too.
  step(-daysLate, PAID_AT, (keeper, due) => {
    const expense = findUnpaid(due);
    if (expense) pay(demo, keeper, expense, { payment_method: method, date: day });
  });
}

/**
 * Plans at most one small expense per branch and day, and on an open day only with a chance of
 * 0.3.
 */
function planPettyCash(demo: DemoBuilder, gym: Essentials, till: Till, branch: BranchKey, day: DayString): void {
  const { random, store } = demo;
  // Between 10:00 and 13:00.
  const minute = random.int(600, 780);
  // A closed branch must be ruled out before the shift is looked up below, because that lookup
  // assumes there is one.
  if (!openingHours(branch, day) || !random.chance(0.3) || !demo.isToFill(day, minute)) return;
  const [concept, petty_cash_category, from, to] = random.pick(PETTY);
  const amount = random.int(from, to);
  // The expense is booked by the cashier of this shift and taken from the same shift's drawer.
  const shift = till.shifts.at(branch, day, minute)!;
  till.plan(demo.at(day, minute), shift.cashier, (keeper) => {
    // A user of the demo may have emptied the drawer.
    if (countDrawer(keeper, store.find(cashRegisterSessions, shift.id)!).expected_closing_balance < amount) return;
    // The general category is fixed, and the actual kind of purchase goes into
    // petty_cash_category.
    const expense = insertExpense(demo, keeper, {
      branch_id: gym.branchIds[branch],
      concept,
      amount,
      category: 'OTHERS',
      petty_cash_category,
      expense_type: 'PETTY_CASH',
      date: day,
    });
    // Paying from the drawer and approving happen in the same change, so petty cash has no
    // separate decision step. The status is written after the spread so that it prevails.
    changeExpense(keeper, expense, 'CREATED', { ...payFromDrawer(keeper, expense, shift.id), status: 'APPROVED' });
  });
}

/** Bills and petty cash of the days that still lack records. */
export function addRoutineExpenses(demo: DemoBuilder, gym: Essentials, till: Till, memberCount: number): void {
  const days = dailyRecordDays(memberCount);
  for (const branch of BRANCH_KEYS) {
    // Bills look back NOTICE_DAYS further than petty cash. A bill due on the first day with
    // records was registered 20 days before, and without that row its payment would find nothing.
    for (const day of demo.daysToFill(days + NOTICE_DAYS))
      for (const bill of BILLS) planBill(demo, gym, till, bill, branch, day);
    for (const day of demo.daysToFill(days)) planPettyCash(demo, gym, till, branch, day);
  }
}

/**
 * The id is chosen before the row exists, because all the steps are planned together and the later
 * ones must know which expense to load.
 */
function planOccasional(demo: DemoBuilder, { accounts, branchIds }: Essentials, till: Till, one: Occasional): void {
  const { daysAgo, concept, category, receiver, amount, outcome, comments } = one;
  const [id, date] = [demo.newId(), demo.daysAgo(daysAgo)];
  // Loads the expense when the step runs, not when it is planned, so each step sees the status
  // left by the one before. Registration cannot use it, as there is no row yet.
  const step = (minute: number, by: string, write: (keeper: Bookkeeper, expense: ExpenseRow) => void) =>
    till.plan(demo.at(date, minute), accounts[by]!, (keeper) => write(keeper, demo.store.find(expenses, id)!));

  // Registration at 11:20, decision at 12:10 and payment at 12:40 on the same day; the later steps
  // depend on this order.
  till.plan(demo.at(date, REGISTERED_AT), accounts[MANAGER]!, (keeper) => {
    const values = { id, branch_id: branchIds.centro, concept, category, received_by: receiver, amount, date };
    const expense = insertExpense(demo, keeper, values);
    changeExpense(keeper, expense, 'CREATED', {});
    attach(demo, keeper, id, documentOf('Cotización', expense));
    if (category === 'MARKETING') attach(demo, keeper, id, ARTWORK);
  });
  // For a 'PENDING' purchase this step runs but changes nothing. 'APPROVED' and 'PAID' both take
  // the last branch, so a paid purchase is approved first.
  step(DECIDED_AT, OWNER, (keeper, expense) => {
    if (outcome === 'REJECTED') changeExpense(keeper, expense, outcome, { status: outcome }, comments);
    else if (outcome === 'CANCELLED') cancelExpense(keeper, expense, comments);
    else if (outcome !== 'PENDING') approve(keeper, expense, comments);
  });
  if (outcome === 'PAID')
    step(PAID_AT, MANAGER, (keeper, expense) => pay(demo, keeper, expense, { payment_method: 'CARD' }));
}

/** For a new gym: its policy, and purchases that end in every status. */
export function addOccasionalExpenses(demo: DemoBuilder, gym: Essentials, till: Till): void {
  // OCCASIONAL has amounts on both sides of this threshold, such as 4800 and 12,400.
  demo.add(expensePolicies, { purchase_approval_threshold: 8000 });
  for (const one of OCCASIONAL) planOccasional(demo, gym, till, one);
}
