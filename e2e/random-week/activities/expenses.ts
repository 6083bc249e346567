/** Expenses: from the drawer at once, or written down first and paid later, from the drawer or not. */
import { randomUUID } from 'node:crypto';
import { todayInZone } from '@/common/days/calendar-days';
import { type Cents, fromCents, toCents } from '@/common/money/cents';
import { expensesLocalService } from '@/features/finance/expenses/records/expenses-local-service';
import { expensesRemoteService } from '@/features/finance/expenses/records/expenses-remote-service';
import { unwrapApiResponse } from '@main/bridge/envelope';
import { type Gym, type Turn, ZONE } from '../gym';
import { openDrawer } from './drawer';
import { press } from './press';

/**
 * Takes the cash out of the drawer, or puts it back, once the backend has booked that. The user learns it from the screen
 * or, after a lost answer, from the list of expenses.
 */
export function followCash({ store, drawers, spentCash }: Gym, id: string, cents: Cents): void {
  const paidFrom = store.get<{ session: string }>(
    `SELECT t.session_id AS session FROM "EXPENSES" e JOIN cash_register_transactions t ON t.id = e.transaction_id
     WHERE e.id = ? AND t.deleted_at IS NULL`,
    id,
  );
  // Compares what the backend has booked with what was already followed. Only a difference moves
  // cash, so calling this again for the same expense changes nothing.
  const before = spentCash.get(id);
  if (paidFrom && !before) {
    spentCash.set(id, { session: paidFrom.session, cents });
    drawers.get(paidFrom.session)!.cash -= cents;
  }
  if (before && !paidFrom) {
    spentCash.delete(id);
    drawers.get(before.session)!.cash += before.cents;
  }
}

export async function spendFromDrawer(turn: Turn): Promise<void> {
  const { gym, random } = turn;
  const { id: sessionId, drawer } = await openDrawer(turn);
  // An empty drawer can't pay, and the range from 1 to 0 below would hold no amount.
  if (drawer.cash === 0) return;
  const id = randomUUID();
  // At most $200.00, and never more than the drawer holds.
  const cents = random.int(1, Math.min(drawer.cash, 20_000));
  const request = { id, branchId: gym.branchId, concept: 'Hielo', amount: fromCents(cents), sessionId };
  await press(
    (key) => expensesRemoteService.createPettyCash({ ...request, pettyCashCategory: 'OTHER_PETTY' }, key),
    `expense-create:${id}`,
  );
  // Runs whatever `press` returned, since the expense may be booked although its answer was lost.
  followCash(gym, id, cents);
}

/**
 * Only writes the expense down. No drawer is involved until `settleExpense` picks it; about half
 * of them are due today and the rest have no date.
 */
export async function writeDownExpense({ gym, random }: Turn): Promise<void> {
  const amount = fromCents(random.int(1, 90_000));
  const dueDate = random.chance(0.5) ? todayInZone(ZONE) : undefined;
  const input = { branchId: gym.branchId, concept: 'Luz', amount, category: 'SERVICES' as const, dueDate };
  unwrapApiResponse(await expensesLocalService.create(input), '');
}

interface KnownExpense {
  id: string;
  amount: number;
}

export async function settleExpense(turn: Turn): Promise<void> {
  const { gym, desk, random } = turn;
  // Owed means not paid by any route: neither a payment date nor a drawer movement.
  const owed = await desk.rows<KnownExpense>(
    `SELECT id, amount FROM "EXPENSES" WHERE status IN ('PENDING', 'APPROVED') AND paid_at IS NULL AND transaction_id IS NULL
       AND deleted_at IS NULL ORDER BY created_at, id`,
  );
  if (owed.length === 0) return;
  const { id, amount } = random.pick(owed);
  // The drawer is opened or resumed even if the payment then turns out to be a transfer.
  const { id: sessionId, drawer } = await openDrawer(turn);
  // Cash is tried in six of ten cases, and only if the drawer covers it: $300 owed with $200 in
  // the drawer goes by transfer.
  const inCash = random.chance(0.6) && toCents(amount) <= drawer.cash;
  const payment = inCash ? { paymentMethod: 'CASH' as const, sessionId } : { paymentMethod: 'TRANSFER' as const };
  await press(
    (key) => expensesRemoteService.settle({ id, ...payment, date: todayInZone(ZONE) }, key),
    `expense-settle:${id}`,
  );
  // A transfer has no drawer movement, so this leaves the cash as it is.
  followCash(gym, id, toCents(amount));
}

/**
 * Paid expenses can be cancelled too. If the backend then removes the drawer movement,
 * `followCash` puts the cash back into the drawer that paid, which may belong to somebody else.
 */
export async function cancelExpense({ gym, desk, random }: Turn): Promise<void> {
  const live = await desk.rows<KnownExpense>(
    `SELECT id, amount FROM "EXPENSES" WHERE status NOT IN ('CANCELLED', 'REJECTED') AND deleted_at IS NULL
     ORDER BY created_at, id`,
  );
  if (live.length === 0) return;
  const { id, amount } = random.pick(live);
  await press((key) => expensesRemoteService.cancel({ expenseId: id }, key), `expense-cancel:${id}`);
  followCash(gym, id, toCents(amount));
}
