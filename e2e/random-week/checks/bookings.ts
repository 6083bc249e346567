/** Nobody has what somebody else has too: lockers, class places, a specialist's time, lent items. */
import { expect } from 'vitest';
import type { Gym } from '../gym';

/** A locker is occupied as long as somebody has paid for it, and by one person. */
function expectLockers({ store }: Gym): void {
  const lockers = store.all<{ status: string; running: number }>(
    `SELECT l.status, (SELECT COUNT(*) FROM "LOCKER_RENTALS" r WHERE r.locker_id = l.id AND r.status = 'ACTIVE') AS running
     FROM "LOCKERS" l`,
  );
  // An occupied locker has exactly one active rental, and a locker in another status has none.
  for (const { status, running } of lockers) expect(running).toBe(status === 'OCCUPIED' ? 1 : 0);
  // Both amounts are rounded to cents in the query, so that they can be compared exactly.
  // Cancelled sales do not count as paid.
  const rentals = store.all<{ amount: number; paid: number }>(
    `SELECT ROUND(a.amount * 100) AS amount, (
       SELECT ROUND(SUM(d.total) * 100) FROM sale_details d JOIN sales s ON s.id = d.sale_id
       WHERE d.item_reference_id = r.id AND s.status <> 'CANCELLED') AS paid
     FROM "LOCKER_RENTALS" r JOIN locker_rental_amounts a ON a.locker_rental_id = r.id WHERE r.status = 'ACTIVE'`,
  );
  // A sum over no rows is null, so an active rental whose sales were all cancelled fails here too.
  for (const { amount, paid } of rentals) expect(amount).toBe(paid);
}

export function expectBookings(gym: Gym): void {
  const { store } = gym;
  expectLockers(gym);
  // The left join keeps classes without enrolments, which then count 0 instead of dropping out of
  // the check.
  const classes = store.all<Record<'counted' | 'taken' | 'people' | 'capacity', number>>(
    `SELECT s.current_enrollment AS counted, s.max_capacity AS capacity, COUNT(e.id) AS taken,
       COUNT(DISTINCT e.user_id) AS people
     FROM "CLASS_SESSIONS" s LEFT JOIN "CLASS_ENROLLMENTS" e
       ON e.session_id = s.id AND e.status IN ('pending', 'confirmed') AND e.deleted_at IS NULL
     GROUP BY s.id`,
  );
  for (const { counted, taken, people, capacity } of classes) {
    // The stored counter, the enrolments and the different people must all agree. Five enrolments
    // by four people would mean that somebody holds two places.
    expect([counted, people]).toEqual([taken, taken]);
    expect(taken).toBeLessThanOrEqual(capacity);
  }
  // Comparing ids yields each pair once and no appointment with itself. The strict comparison of
  // times lets 10 to 11 and 11 to 12 stand side by side, while 10 to 11 and 10:30 to 11:30 clash.
  expect(
    store.all(
      `SELECT a.id, b.id FROM "APPOINTMENTS" a JOIN "APPOINTMENTS" b ON b.id > a.id AND b.specialist_id = a.specialist_id
         AND b.date = a.date AND b.start_time < a.end_time AND a.start_time < b.end_time
       WHERE a.status IN ('pending', 'confirmed') AND b.status IN ('pending', 'confirmed')`,
    ),
  ).toEqual([]);
  // Reads a single row and counts active loans of whatever item, so the sum holds only while there
  // is one kind of item to lend.
  const { available, total, lent } = store.get<Record<'available' | 'total' | 'lent', number>>(
    `SELECT available_quantity AS available, total_quantity AS total,
       (SELECT COUNT(*) FROM member_loans WHERE status = 'ACTIVE') AS lent FROM loan_items`,
  )!;
  expect(available).toBe(total - lent);
  expect(available).toBeGreaterThanOrEqual(0);
  // Work is paid once: an expense that no order names would be a second one.
  expect(
    store.all(
      `SELECT id FROM "EXPENSES" e WHERE category = 'MAINTENANCE' AND status NOT IN ('CANCELLED', 'REJECTED')
         AND NOT EXISTS (SELECT 1 FROM maintenance_orders o WHERE o.expense_id = e.id)`,
    ),
  ).toEqual([]);
}
