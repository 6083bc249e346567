/** Lockers: rented through the cart, and renewed for cash. */
import { todayInZone } from '@/common/days/calendar-days';
import { MINUTE_MS } from '@/common/days/time-zones';
import { toCents } from '@/common/money/cents';
import { lockerRentalsService, lockersService } from '@/features/facilities/lockers/lockers-services';
import { rentalLine } from '@/features/facilities/lockers/rental-line';
import { lostReservationRefusal } from '@/features/sales/checkout/lost-places';
import { lockers } from '@main/powersync/tables/reception.tables';
import { recordOf } from '@main/powersync/tables/rows';
import { type Turn, ZONE } from '../gym';
import { openDrawer } from './drawer';
import { press } from './press';
import { charge } from './sales';

const PERIODS = ['DAILY', 'WEEKLY'] as const;

export async function rentLocker(turn: Turn): Promise<void> {
  const { gym, desk, random } = turn;
  // Sorted by number, so the same draw over the same free lockers gives the same one.
  const free = await desk.rows(`SELECT * FROM "LOCKERS" WHERE status = 'AVAILABLE' ORDER BY number`);
  if (free.length === 0) return;
  const locker = recordOf(lockers, random.pick(free));
  // The locker is reserved before its line is made. Without a reservation nothing goes into the
  // cart.
  if (!(await press((key) => lockersService.reserve(locker.id, key)))) return;
  const userId = random.pick(gym.buyers);
  const rental = { period: random.pick(PERIODS), start: todayInZone(ZONE), client: { userId, name: 'Ximena' } };
  const line = rentalLine(locker, rental, 0.16);
  // The cart may wait for longer than the locker is held.
  if (random.chance(0.2)) gym.passTime(random.int(20, 50) * MINUTE_MS);
  // Asked after the possible wait, since the hold may have run out by then. In that case nothing
  // is charged.
  if (!(await lostReservationRefusal([line]))) await charge(turn, [line], userId);
}

/** The backend makes the sale, in the drawer that it holds for open. */
export async function renewRental(turn: Turn): Promise<void> {
  const { gym, desk, random } = turn;
  const running = await desk.rows<{ id: string; end: string; user: string; daily: number; weekly: number }>(
    `SELECT r.id, r.end_date AS "end", r.user_id AS user, l.daily_rental_price AS daily, l.weekly_rental_price AS weekly
     FROM "LOCKER_RENTALS" r JOIN "LOCKERS" l ON l.id = r.locker_id WHERE r.status = 'ACTIVE' ORDER BY l.number`,
  );
  if (running.length === 0) return;
  // Opened only once there is a rental to renew, so a turn without one leaves the drawer alone.
  const { id: session, drawer } = await openDrawer(turn);
  const { id, user, daily, weekly } = random.pick(running);
  const period = random.pick(PERIODS);
  // The price comes from the locker itself: the daily or the weekly one, to match the period sent.
  const amount = period === 'DAILY' ? daily : weekly;
  // Finds the sales of this rental through the id kept in the metadata of their lines. It is a
  // function because it must read after the press.
  const renewals = () =>
    gym.store.all<{ id: string }>(
      `SELECT s.id FROM sale_details d JOIN sales s ON s.id = d.sale_id
       WHERE d.item_type = 'LOCKER_RENTAL' AND json_extract(d.metadata, '$.rentalId') = ?`,
      id,
    );
  await press((key) => lockerRentalsService.renew(id, { period, amount }, key));
  const total = toCents(amount);
  // The sale is taken from the store and not from the answer, so it is recorded even if the answer
  // was lost. Sales already known are skipped, so a rental renewed twice counts each sale once.
  for (const sale of renewals().filter((one) => !gym.sales.has(one.id))) {
    gym.sales.set(sale.id, {
      seller: desk.person.userId,
      total,
      buyer: user,
      payments: [{ method: 'CASH', cents: total, session }],
      periods: [],
      goods: [],
      isCancelled: false,
    });
    // Added only for a sale that was really found. If the renewal was refused, the drawer's
    // expected cash stays the same.
    drawer.cash += total;
  }
}
