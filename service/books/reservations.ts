/** Reservations that a sale pays for: lockers, class places and appointments. */
import { addDaysToDay, type DayString, daysBetween } from '@/common/days/calendar-days';
import { sumMoney } from '@/common/money/cents';
import { isOpenAppointment } from '@/common/rules/appointments/appointment-states';
import { takesPlace } from '@/common/rules/classes/class-places';
import { owedSaleSql } from '@/common/rules/sales/owed-sales';
import { lockerRentalAmounts, lockerRentals, lockers } from '@main/powersync/tables/reception.tables';
import { saleDetails } from '@main/powersync/tables/sales.tables';
import { appointments, classEnrollments, classSessions } from '@main/powersync/tables/schedule.tables';
import { users } from '@main/powersync/tables/users.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay } from '../core/gym-days';
import type { RowOf } from '../core/rows';

/** A line with its sale's buyer. */
export type SoldLine = RowOf<typeof saleDetails> & { buyer: string | null };

/** The line's parsed `metadata`; empty when it holds no object. */
export function detailsOf<Details>({ metadata }: Pick<SoldLine, 'metadata'>): Partial<Details> {
  try {
    return (JSON.parse(metadata ?? 'null') as Partial<Details> | null) ?? {};
  } catch {
    return {};
  }
}

interface Cancellation {
  reason: string | null;
  /** The buyer also gives up the reservation; otherwise they keep it and owe it again. */
  givesUp: boolean;
}

interface Reservation {
  /** For a sale on credit: nothing else ends what it reserves before it is paid or cancelled. */
  keep?(keeper: Bookkeeper, line: SoldLine): void;
  /** Returns why the reservation can't be confirmed, or null. */
  confirm(keeper: Bookkeeper, line: SoldLine): string | null;
  release(keeper: Bookkeeper, line: SoldLine, cancellation: Cancellation): void;
}

type RentalPeriod = NonNullable<RowOf<typeof lockerRentals>['period']>;

interface LockerDetails {
  lockerId: string;
  /** Set when the line renews a rental instead of starting one. */
  rentalId: string | null;
  clientId: string | null;
  startDate: string | null;
  endDate: string | null;
  period: RentalPeriod;
}

const PERIODS: readonly unknown[] = lockerRentals.columns.period.values;

type Rental = RowOf<typeof lockerRentals>;

export const runningRentals = ({ store }: Pick<Bookkeeper, 'store'>, lockerId: string): Rental[] =>
  store.all<Rental>(
    `SELECT * FROM "LOCKER_RENTALS" WHERE locker_id = ? AND status IN ('ACTIVE', 'PENDING') AND deleted_at IS NULL`,
    lockerId,
  );

function endRentals(keeper: Bookkeeper, lockerId: string): void {
  for (const { id } of runningRentals(keeper, lockerId))
    keeper.store.update(lockerRentals, id, { status: 'CANCELLED' });
}

/** Cancels the locker's running rentals and makes it available. */
export function emptyLocker(keeper: Bookkeeper, id: string): void {
  const { store } = keeper;
  endRentals(keeper, id);
  store.update(lockers, id, { status: 'AVAILABLE', reserved_until: null, reserved_by: null });
}

type Place = RowOf<typeof classEnrollments>;

/** Cancels the enrollment and frees its place in the session. */
export function giveUpPlace({ store }: Bookkeeper, place: Place): void {
  if (!takesPlace(place)) return;
  store.update(classEnrollments, place.id, { status: 'cancelled' });
  const { id, current_enrollment } = store.find(classSessions, place.session_id!)!;
  store.update(classSessions, id, { current_enrollment: current_enrollment! - 1 });
}

/** Adds the days that a line paid for, or takes them back, and its money likewise. */
function moveRentalEnd({ store }: Bookkeeper, rental: Rental, line: SoldLine, from: DayString, sign: 1 | -1): void {
  const days = Math.max(0, daysBetween(from, detailsOf<LockerDetails>(line).endDate!));
  store.update(lockerRentals, rental.id, { end_date: addDaysToDay(rental.end_date ?? from, sign * days) });
  const paid = store.get<{ id: string; amount: number }>(
    'SELECT id, amount FROM locker_rental_amounts WHERE locker_rental_id = ? AND deleted_at IS NULL',
    rental.id,
  );
  if (paid) store.update(lockerRentalAmounts, paid.id, { amount: sumMoney([paid.amount, sign * line.total!]) });
}

/** False once every sale that paid for the rental is cancelled. One that no sale began is older than the books. */
function isStillPaid({ store }: Bookkeeper, { id }: Rental): boolean {
  const lines = store.all<Pick<SoldLine, 'metadata'> & { status: string }>(
    `SELECT d.metadata, s.status FROM sale_details d JOIN sales s ON s.id = d.sale_id
     WHERE d.item_reference_id = ? AND d.deleted_at IS NULL`,
    id,
  );
  const wasSold = lines.some((line) => !detailsOf<LockerDetails>(line).rentalId);
  return !wasSold || lines.some(({ status }) => status !== 'CANCELLED');
}

/** The line names the locker until the sale is paid, and then its rental. `before`: only by a sale that came before this one. */
const isOnCredit = ({ store }: Bookkeeper, lockerId: string, before: string | null = null): boolean =>
  store.get(
    `SELECT 1 FROM sale_details d JOIN sales s ON s.id = d.sale_id
     WHERE d.item_reference_id = ? AND d.item_type = 'LOCKER_RENTAL' AND d.deleted_at IS NULL
       AND ${owedSaleSql('s')} AND s.deleted_at IS NULL
       AND (? IS NULL OR s.rowid < (SELECT rowid FROM sales WHERE id = ?))`,
    lockerId,
    before,
    before,
  ) !== undefined;

/** With an end, the hold is that of somebody's cart. */
const isKept = ({ status, reserved_until }: RowOf<typeof lockers>) => status === 'RESERVED' && reserved_until === null;

const lockerRental: Reservation = {
  keep({ store, session }, { item_reference_id, cashier_user_id }) {
    const locker = store.find(lockers, item_reference_id ?? '');
    if (locker?.gym_id !== session.gymId || locker.deleted_at) return;
    // It may be available again: the hold of a sale that arrives late has lapsed.
    if (locker.status === 'RESERVED' || locker.status === 'AVAILABLE')
      store.update(lockers, locker.id, { status: 'RESERVED', reserved_until: null, reserved_by: cashier_user_id });
  },
  confirm(keeper, line) {
    const { store, session } = keeper;
    const { lockerId, rentalId, clientId, startDate, endDate, period } = detailsOf<LockerDetails>(line);
    const locker = store.find(lockers, lockerId ?? '');
    if (locker?.gym_id !== session.gymId || locker.deleted_at) return 'el casillero no existe';
    if (!startDate || !PERIODS.includes(period) || (rentalId && !endDate)) return 'faltan las fechas de la renta';
    const renewed = runningRentals(keeper, locker.id).find(({ id }) => id === rentalId);
    if (rentalId && !renewed) return 'la renta que se renueva ya terminó';
    if (renewed) {
      moveRentalEnd(keeper, renewed, line, startDate, 1);
      store.update(saleDetails, line.id, { item_reference_id: renewed.id });
      return null;
    }
    if (locker.status === 'OCCUPIED') return `el casillero ${locker.number} ya está rentado`;
    if (isKept(locker) && isOnCredit(keeper, locker.id, line.sale_id))
      return `el casillero ${locker.number} ya está vendido a crédito`;
    const common = { gym_id: session.gymId, created_at: line.created_at };
    const rental = store.insert(lockerRentals, {
      ...common,
      locker_id: locker.id,
      user_id: clientId && store.find(users, clientId)?.gym_id === session.gymId ? clientId : line.buyer,
      start_date: startDate,
      end_date: endDate,
      period,
      status: 'ACTIVE',
    });
    store.insert(lockerRentalAmounts, {
      ...common,
      locker_rental_id: rental,
      owner_user_id: line.cashier_user_id,
      amount: line.total,
    });
    store.update(lockers, locker.id, { status: 'OCCUPIED', reserved_until: null, reserved_by: null });
    // From now on the line names the rental, by which a cancellation finds it.
    store.update(saleDetails, line.id, { item_reference_id: rental });
    return null;
  },
  release(keeper, line) {
    const { store } = keeper;
    const locker = store.find(lockers, line.item_reference_id ?? '');
    if (locker && isKept(locker) && !isOnCredit(keeper, locker.id)) emptyLocker(keeper, locker.id);
    const rental = store.find(lockerRentals, line.item_reference_id ?? '');
    if (rental?.status !== 'ACTIVE') return;
    const { startDate, endDate } = detailsOf<LockerDetails>(line);
    if (startDate && endDate && isStillPaid(keeper, rental)) {
      const today = gymDay(keeper);
      // What was paid for after this period keeps all its days, from today at the earliest.
      const isLast = rental.end_date === endDate;
      moveRentalEnd(keeper, rental, line, isLast || startDate > today ? startDate : today, -1);
      return;
    }
    // A locker under repair stays so.
    if (store.find(lockers, rental.locker_id!)?.status === 'MAINTENANCE') endRentals(keeper, rental.locker_id!);
    else emptyLocker(keeper, rental.locker_id!);
  },
};

/** Two desks may have had the same class place or appointment in their carts. */
const isPaidElsewhere = ({ store }: Bookkeeper, { item_type, item_reference_id, sale_id }: SoldLine): boolean =>
  store.get(
    `SELECT 1 FROM sale_details d JOIN sales s ON s.id = d.sale_id
     WHERE d.item_reference_id = ? AND d.item_type = ? AND d.sale_id <> ? AND d.deleted_at IS NULL
       AND s.status <> 'CANCELLED' AND s.payment_status = 'paid' AND s.deleted_at IS NULL`,
    item_reference_id,
    item_type,
    sale_id,
  ) !== undefined;

const classPlace: Reservation = {
  confirm(keeper, line) {
    const { store, session } = keeper;
    const place = store.find(classEnrollments, line.item_reference_id ?? '');
    if (place?.gym_id !== session.gymId || place.status === 'cancelled')
      return 'el lugar en la clase ya no está apartado';
    store.update(classEnrollments, place.id, { status: 'confirmed' });
    return isPaidElsewhere(keeper, line) ? 'el lugar ya estaba cobrado en otra venta' : null;
  },
  release(keeper, line, { givesUp }) {
    if (!givesUp && isPaidElsewhere(keeper, line)) return;
    const place = keeper.store.find(classEnrollments, line.item_reference_id ?? '');
    if (!place || !takesPlace(place)) return;
    if (givesUp) giveUpPlace(keeper, place);
    else keeper.store.update(classEnrollments, place.id, { status: 'pending' });
  },
};

const appointment: Reservation = {
  confirm(keeper, line) {
    const { store, session } = keeper;
    const booked = store.find(appointments, line.item_reference_id ?? '');
    if (booked?.gym_id !== session.gymId || booked.status === 'cancelled') return 'la cita ya no existe';
    if (booked.status === 'pending') store.update(appointments, booked.id, { status: 'confirmed' });
    return isPaidElsewhere(keeper, line) ? 'la cita ya estaba cobrada en otra venta' : null;
  },
  release(keeper, line, { givesUp, reason }) {
    const { store, session, clock } = keeper;
    if (!givesUp && isPaidElsewhere(keeper, line)) return;
    const booked = store.find(appointments, line.item_reference_id ?? '');
    // An appointment that was attended or missed stays as it is.
    if (!booked || !isOpenAppointment(booked)) return;
    const cancelled = { cancellation_reason: reason, cancelled_at: clock.iso(), cancelled_by: session.userId };
    store.update(appointments, booked.id, givesUp ? { status: 'cancelled', ...cancelled } : { status: 'pending' });
  },
};

export const reservations: Partial<Record<string, Reservation>> = {
  LOCKER_RENTAL: lockerRental,
  CLASS_ENROLLMENT: classPlace,
  APPOINTMENT: appointment,
};
