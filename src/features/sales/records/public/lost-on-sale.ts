/**
 * A sale may be paid after what it reserved was taken back, or given to somebody else: long after, if it was on credit, or
 * on a computer that was offline.
 */
import { readRow, readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { lostReservation } from '@/features/sales/cart/public/lost-reservations';
import { lockerRentals, lockers } from '@main/powersync/tables/reception.tables';
import { saleDetailsPublic, salesPublic } from '@main/powersync/tables/replica-only.tables';
import { saleDetails, sales } from '@main/powersync/tables/sales.tables';
import { appointments, classEnrollments, classSessions } from '@main/powersync/tables/schedule.tables';
import { watchMoney } from '../money-watch';

/** Whether the buyer has the locker `d`, by a rental that no sale names as its own. */
const IS_RENTED_TO_BUYER = `EXISTS (SELECT 1 FROM "LOCKER_RENTALS" r
  WHERE r.locker_id = d.item_reference_id AND +r.user_id = d.metadata ->> 'clientId' AND +r.status = 'ACTIVE'
    AND +r.deleted_at IS NULL AND NOT EXISTS (SELECT 1 FROM sale_details WHERE item_reference_id = r.id)
    AND NOT EXISTS (SELECT 1 FROM sale_details_public WHERE item_reference_id = r.id))`;

/**
 * A locker's line names the rental instead once the sale has begun one: that locker is the buyer's own. The rental may come
 * before the line's change.
 */
const LINES_SQL = `SELECT description AS name,
    iif(item_type = 'LOCKER_RENTAL' AND item_reference_id = metadata ->> 'lockerId' AND NOT ${IS_RENTED_TO_BUYER},
      item_reference_id, NULL) AS lockerId,
    iif(item_type = 'CLASS_ENROLLMENT', item_reference_id, NULL) AS enrollmentId,
    iif(item_type = 'APPOINTMENT', item_reference_id, NULL) AS appointmentId
  FROM sale_details d WHERE sale_id = ? AND +deleted_at IS NULL`;

/** What the buyer would pay for and no longer has, in words for the cashier; null when nothing is known to be lost. */
export async function lostOnSale(id: string, settledAt?: string): Promise<string | null> {
  const lines = await readRows<Parameters<typeof lostReservation>[0][number]>(LINES_SQL, [id]);
  const lost = await lostReservation(lines, { id, ...(settledAt && { settledAt }) });
  return lost && lost.replace(/\.?$/, '.');
}

/** The line of a sale that is paid in full names its locker only if no rental began: the hold is that of somebody's debt. */
const HELD_FOR_OTHERS_SQL = `SELECT l.number FROM sales s JOIN sale_details d ON d.sale_id = s.id
  JOIN "LOCKERS" l ON l.id = d.item_reference_id
  WHERE s.id = ? AND +s.payment_status = 'paid' AND +d.item_type = 'LOCKER_RENTAL' AND +d.deleted_at IS NULL
    AND +l.status = 'RESERVED' AND +l.reserved_until IS NULL`;

/** The same of a sale that was paid, once the server has settled it. */
export async function lostOnPaidSale(saleId: string): Promise<string | null> {
  const sale = await readRow<{ updated_at: string | null }>('SELECT updated_at FROM sales WHERE id = ?', [saleId]);
  const lost = await lostOnSale(saleId, sale?.updated_at ?? new Date().toISOString());
  if (lost) return lost;
  const [held] = await readRows<{ number: string }>(HELD_FOR_OTHERS_SQL, [saleId]);
  return held ? `El casillero ${held.number} ya está vendido a crédito.` : null;
}

/** Whoever has just taken money for it is told if it turns out to be lost. */
export const watchReservations = (saleId: string): void =>
  watchMoney({ kind: 'reservation', id: `reservations:${saleId}`, saleId });

const TABLES = [
  lockers,
  lockerRentals,
  classEnrollments,
  classSessions,
  appointments,
  saleDetails,
  sales,
  saleDetailsPublic,
  salesPublic,
] as const;

export const useLostOnSale = (saleId: string, { enabled }: { enabled: boolean }) =>
  useReport(['sales', 'lost-on-sale', saleId], () => lostOnSale(saleId), { tables: TABLES, enabled });
