/** A locker is occupied as long as somebody has paid for it, and by one person. */
import { expect } from 'vitest';
import type { Gym } from '../gym';

/**
 * Both checks read the backend's own tables, so they hold once the desks have uploaded their
 * rentals.
 */
export function expectLockers({ store }: Gym): void {
  const lockers = store.all<{ status: string; running: number }>(
    `SELECT l.status, (SELECT COUNT(*) FROM "LOCKER_RENTALS" r WHERE r.locker_id = l.id AND r.status = 'ACTIVE') AS running
     FROM "LOCKERS" l`,
  );
  // A second active rental on an occupied locker fails here, as does one left on a locker of any
  // other status.
  for (const { status, running } of lockers) expect(running).toBe(status === 'OCCUPIED' ? 1 : 0);
  const rentals = store.all<{ amount: number; paid: number }>(
    `SELECT ROUND(a.amount * 100) AS amount, (
       SELECT ROUND(SUM(d.total) * 100) FROM sale_details d JOIN sales s ON s.id = d.sale_id
       WHERE d.item_reference_id = r.id AND s.status <> 'CANCELLED') AS paid
     FROM "LOCKER_RENTALS" r JOIN locker_rental_amounts a ON a.locker_rental_id = r.id WHERE r.status = 'ACTIVE'`,
  );
  // Both sides are rounded to cents in SQL. Without an uncancelled sale the sum is NULL, which
  // equals no amount.
  for (const { amount, paid } of rentals) expect(amount).toBe(paid);
}
