/** Lockers beyond their sale: the hold while a cart waits to be charged, new sets of lockers, and renewals. */
import { addDaysToDay, storedDay } from '@/common/days/calendar-days';
import { formatDayLocale } from '@/common/days/date-texts';
import { compareCents, fromCents, type Pesos, subtractCents, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import {
  EXPIRING_SOON_LOCKER_DAYS,
  RENTAL_PERIODS,
  renewedEndDay,
  type RentalPeriod,
} from '@/common/rules/lockers/rental-periods';
import { CART_LIFETIME_MS } from '@/common/rules/sales/cart-lifetime';
import { vatIn } from '@/common/rules/sales/cart-totals';
import { type lockerPricingConfig, type lockerRentals, lockers } from '@main/powersync/tables/reception.tables';
import { recordOf } from '@main/powersync/tables/rows';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import { gymDay, gymZone } from '../core/gym-days';
import type { RowOf } from '../core/rows';
import { openDrawerOf } from './drawer';
import { runningRentals } from './reservations';
import { bookSale } from './sales';
import { branchTaxRegime } from './taxes';

export type LockerRow = RowOf<typeof lockers>;

/**
 * Only the stored status counts here, so a hold whose time has run out still counts as held until
 * another hold replaces it or endLapsedHolds frees it.
 */
const isHeld = ({ status }: LockerRow) => status === 'RESERVED';

/**
 * The end is exclusive: at the very millisecond of reserved_until the hold is already over. A row
 * without reserved_until never lapses, so neither holdLocker nor endLapsedHolds touches such a
 * hold.
 */
const hasLapsed = ({ clock }: Bookkeeper, { reserved_until }: LockerRow) =>
  reserved_until !== null && Date.parse(reserved_until) <= clock.now();

/** What a locker is once its hold or its maintenance ends: a rental that was running all along goes on. */
export function freedState(keeper: Bookkeeper, { id }: LockerRow) {
  // The rentals decide, not the status stored before the hold: one that is still running gives
  // OCCUPIED, and without any the locker can be rented again.
  const status = runningRentals(keeper, id).length > 0 ? ('OCCUPIED' as const) : ('AVAILABLE' as const);
  return { status, reserved_until: null, reserved_by: null };
}

/**
 * Takes a locker that is free or whose hold has lapsed, so it doesn't depend on endLapsedHolds
 * having run first. Who holds it makes no difference: a caller can't extend a hold of their own
 * that is still running.
 */
export function holdLocker(keeper: Bookkeeper, locker: LockerRow): void {
  const { store, clock, session } = keeper;
  if (locker.status !== 'AVAILABLE' && !(isHeld(locker) && hasLapsed(keeper, locker)))
    throw new Refusal(409, `El casillero ${locker.number} ya no está disponible.`, { code: 'LOCKER_NOT_AVAILABLE' });
  // All three columns are written together, so taking over a lapsed hold also replaces its former
  // holder and its old end.
  store.update(lockers, locker.id, {
    status: 'RESERVED',
    reserved_until: new Date(clock.now() + CART_LIFETIME_MS).toISOString(),
    reserved_by: session.userId,
  });
}

/** Lockers that nobody paid for in time can be rented again. */
export function endLapsedHolds(keeper: Bookkeeper): void {
  const { store, session } = keeper;
  // Brings the held lockers whatever their end is. The time is judged by hasLapsed, the same rule
  // that lets holdLocker take over a hold.
  const held = store.all<LockerRow>(
    `SELECT * FROM "LOCKERS" WHERE gym_id = ? AND status = 'RESERVED' AND deleted_at IS NULL`,
    session.gymId,
  );
  for (const locker of held)
    if (hasLapsed(keeper, locker)) store.update(lockers, locker.id, freedState(keeper, locker));
}

/** Charges a further period in cash, as a sale of the caller's open drawer, and moves the rental's end. */
export function renewRental(
  keeper: Bookkeeper,
  rental: RowOf<typeof lockerRentals>,
  period: RentalPeriod,
  amount: Pesos,
): void {
  // Every refusal below comes before bookSale, the only step here that stores something, so a
  // refused renewal leaves the rental, the drawer and the sales as they were.
  const { store, session, clock } = keeper;
  const locker = store.find(lockers, rental.locker_id!)!;
  // The rental must be among those that run on this locker now. One that has ended can't be
  // renewed from a screen that still shows it.
  if (!runningRentals(keeper, locker.id).some(({ id }) => id === rental.id))
    throw new Refusal(409, `La renta del casillero ${locker.number} ya terminó.`);
  const today = gymDay(keeper);
  const end = rental.end_date && storedDay(rental.end_date, gymZone(keeper));
  // Two desks may look at the same expiring rental, and only one of them has the member's money.
  if (end && end > addDaysToDay(today, EXPIRING_SOON_LOCKER_DAYS))
    throw new Refusal(
      409,
      `El casillero ${locker.number} ya está pagado hasta el ${formatDayLocale(end, { day: 'numeric', month: 'long' })}. No se cobró nada.`,
    );
  // The period picks both the word for the messages and the locker's column that holds its price.
  const { label, priceField } = RENTAL_PERIODS[period];
  // A price that was never set counts as zero, and the next check refuses it instead of renewing
  // for nothing.
  const price = toCents(recordOf(lockers, locker)[priceField] ?? 0);
  if (price <= 0)
    throw new Refusal(
      409,
      `El casillero ${locker.number} no tiene precio ${label.toLowerCase()}: ponle uno para renovar.`,
    );
  // The amount is what the caller expects to charge, and the locker's own price decides. If the
  // desk sends 230 and the price has become 250, nothing is booked and the message gives the 250.
  // Both are compared in cents, so that decimal fractions can't make equal amounts differ.
  if (compareCents(price, toCents(amount)) !== 0)
    throw new Refusal(
      409,
      `El precio de la renta ahora es ${formatMoney(fromCents(price))}. Revísalo antes de cobrar.`,
    );

  // The cash has to belong to a session: the drawer's id goes into both the head of the sale and
  // its payment.
  const drawer = openDrawerOf(keeper);
  if (!drawer)
    throw new Refusal(422, 'No tienes un turno de caja abierto para cobrar la renovación. No se cambió nada.');
  const now = clock.iso();
  const regime = branchTaxRegime(keeper, locker.branch_id!, today);
  // The price already contains the VAT, so the tax is taken out of it and not added. If vatIn
  // finds 16 in a price of 116, the subtotal is 100 and the member still pays 116.
  const vat = vatIn(price, regime.rate);
  const description = `Renovación Casillero #${locker.number} - ${label}`;
  // The rental row isn't written here. Its id and its new end travel in the line's metadata, so
  // both must stay in step with what the sale charges. The head's subtotal is without VAT, while
  // the line's unit price and subtotal include it.
  bookSale(keeper, {
    head: {
      id: crypto.randomUUID(),
      branch_id: locker.branch_id!,
      cashier_user_id: session.userId,
      session_id: drawer.id,
      user_id: rental.user_id,
      subtotal: fromCents(subtractCents(price, vat)),
      discount: 0,
      vat: fromCents(vat),
      total: amount,
      payment_method: 'CASH',
      cash_received: amount,
      change: 0,
      status: 'COMPLETED',
      created_at: now,
    },
    lines: [
      {
        item_type: 'LOCKER_RENTAL',
        item_reference_id: null,
        description,
        quantity: 1,
        unit_price: amount,
        subtotal: amount,
        discount: 0,
        tax_rate: regime.rate,
        tax_amount: fromCents(vat),
        total: amount,
        metadata: JSON.stringify({
          lockerId: locker.id,
          lockerNumber: locker.number,
          rentalId: rental.id,
          clientId: rental.user_id,
          startDate: end ?? today,
          endDate: renewedEndDay(end, period, today),
          period,
          productName: description,
        }),
      },
    ],
    payments: [{ payment_method: 'CASH', amount, session_id: drawer.id, created_at: now }],
  });
}

/** The branch's prices for new lockers, by size, as columns of a locker. */
export function defaultPrices({ store }: Bookkeeper, branchId: string) {
  // Only this branch's prices that aren't deleted are read. A size without a row has no entry in
  // the map, so the caller must expect undefined for it.
  const rows = store.all<RowOf<typeof lockerPricingConfig>>(
    'SELECT * FROM locker_pricing_config WHERE branch_id = ? AND deleted_at IS NULL',
    branchId,
  );
  // Keyed by size, with the price columns renamed to those of a locker. Should two rows have the
  // same size, the later one in the result replaces the earlier.
  return new Map(
    rows.map(({ size, daily_price, weekly_price, monthly_price, yearly_price }) => [
      size!,
      {
        daily_rental_price: daily_price,
        weekly_rental_price: weekly_price,
        monthly_rental_price: monthly_price,
        yearly_rental_price: yearly_price,
      },
    ]),
  );
}
