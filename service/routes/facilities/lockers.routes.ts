/** Lockers: one by one, many at once, and the steps of renting them. */
import { z } from 'zod';
import { bulkCount, bulkLabel, MAX_BULK_LOCKERS } from '@/common/rules/lockers/bulk-numbers';
import { RENTAL_PERIODS, type RentalPeriod } from '@/common/rules/lockers/rental-periods';
import { LOCKER_SIZES } from '@main/powersync/tables/enums';
import { lockerRentals, lockers } from '@main/powersync/tables/reception.tables';
import { saleDetails } from '@main/powersync/tables/sales.tables';
import { defaultPrices, freedState, holdLocker, type LockerRow, renewRental } from '../../books/lockers';
import { emptyLocker, runningRentals } from '../../books/reservations';
import { crudRoutes } from '../../core/crud-routes';
import { reportDegradation } from '../../core/drops';
import { Refusal } from '../../core/errors';
import { readBody, requireOnly } from '../../core/fields';
import { gymDay } from '../../core/gym-days';
import { checkReferences, deleteRow, findOwn, recordOf, requireOwn } from '../../core/resources';
import { ignoreUnauthorized, requireRight, type ProtectedColumns } from '../../core/rights';
import { route, type Call } from '../../core/routes';
import type { Row } from '../../core/rows';

/**
 * For changes to a single locker, where `beforeUpdate` passes them on. `changeMany` asks for the
 * same right itself and refuses the whole request without it.
 */
const PRICES: ProtectedColumns = {
  columns: ['daily_rental_price', 'weekly_rental_price', 'monthly_rental_price', 'yearly_rental_price'],
  right: 'precioDeCasillero',
  rowRight: 'lockers:update',
};

/**
 * `endNumber` has no lower limit of its own: a range that ends before it starts has no positive
 * count and fails in the refinement, like one that is too long.
 */
const newLockers = z
  .strictObject({
    branchId: z.uuid(),
    startNumber: z.int().min(0),
    endNumber: z.int(),
    prefix: z.string().optional(),
    suffix: z.string().optional(),
    padLength: z.int().min(1).max(3),
    size: z.enum(LOCKER_SIZES),
    applyDefaultPricing: z.boolean(),
  })
  .refine((range) => bulkCount(range) > 0 && bulkCount(range) <= MAX_BULK_LOCKERS, {
    message: `must be a range of 1 to ${MAX_BULK_LOCKERS} numbers`,
    path: ['endNumber'],
  });

const lockerIds = z.array(z.uuid()).min(1);

/**
 * RESERVED and OCCUPIED can't be set by hand, since they follow from reservations and rentals.
 */
const manyChanges = z.strictObject({
  ids: lockerIds,
  updates: z.strictObject({
    size: z.enum(LOCKER_SIZES).optional(),
    status: z.enum(['AVAILABLE', 'MAINTENANCE']).optional(),
    monthlyRentalPrice: z.number().min(0).optional(),
  }),
});

const renewal = z.strictObject({
  period: z.enum(Object.keys(RENTAL_PERIODS) as [RentalPeriod, ...RentalPeriod[]]),
  amount: z.number().min(0),
});

function createMany(call: Call) {
  const { branchId, startNumber, endNumber, prefix = '', suffix = '', ...input } = readBody(call.body, newLockers);
  const label = { prefix, suffix, padLength: input.padLength };
  checkReferences(call, lockers, { branch_id: branchId });
  // Only live lockers count, so the number of a deleted one can be given again.
  const taken = new Set(
    call.store
      .all<{ number: string }>('SELECT number FROM "LOCKERS" WHERE branch_id = ? AND deleted_at IS NULL', branchId)
      .map(({ number }) => number),
  );
  // From 8 to 10 with the prefix 'A-' and two digits: A-08, A-09, A-10.
  const numbers = Array.from({ length: bulkCount({ startNumber, endNumber }) }, (_, index) =>
    bulkLabel(label, startNumber + index),
  );
  // The numbers rise and share prefix, suffix and padding, so none is longer than the last one.
  // Checking it before the first insertion is enough for the whole range.
  if (numbers.at(-1)!.length > lockers.columns.number.maxLength)
    throw new Refusal(400, [`number must be shorter than or equal to ${lockers.columns.number.maxLength} characters`]);
  // Undefined if no defaults are wanted or the size has none; spreading it below then adds no
  // price columns.
  const prices = input.applyDefaultPricing ? defaultPrices(call, branchId).get(input.size) : undefined;
  const created = numbers.filter((number) => !taken.has(number));
  for (const number of created)
    call.store.insert(lockers, {
      gym_id: call.session.gymId,
      branch_id: branchId,
      number,
      size: input.size,
      ...prices,
    });
  return { created: created.length, skipped: numbers.length - created.length };
}

/** The gym's own lockers among these that nobody holds or rents. */
const freeLockers = (call: Call, ids: readonly string[]): LockerRow[] =>
  [...new Set(ids)]
    .flatMap((id) => (findOwn(call, lockers, id) as LockerRow | undefined) ?? [])
    .filter(({ status, deleted_at }) => !deleted_at && status !== 'RESERVED' && status !== 'OCCUPIED');

/**
 * Lockers that are reserved, occupied, deleted or not the gym's own are left out silently, and the
 * count shows how many remained. One in maintenance may still have a running rental, so for
 * AVAILABLE the state comes from `freedState`: a locker rented all along becomes OCCUPIED again.
 */
function changeMany(call: Call) {
  const { ids, updates } = readBody(call.body, manyChanges);
  const { size, status, monthlyRentalPrice } = updates;
  // Asked before any locker is touched, and also for a price of 0, which is why it compares with
  // undefined.
  if (monthlyRentalPrice !== undefined) requireRight(call, 'precioDeCasillero');
  const changed = freeLockers(call, ids);
  for (const locker of changed)
    call.store.update(lockers, locker.id, {
      ...(size && { size }),
      ...(status === 'MAINTENANCE' && { status }),
      ...(status === 'AVAILABLE' && freedState(call, locker)),
      ...(monthlyRentalPrice !== undefined && { monthly_rental_price: monthlyRentalPrice }),
    });
  return { updated: changed.length };
}

function deleteMany(call: Call) {
  const { ids } = readBody(call.body, z.strictObject({ ids: lockerIds }));
  // The status alone isn't enough: a rented locker in maintenance gets through `freeLockers`, but
  // its rental still runs.
  const deleted = freeLockers(call, ids).filter(({ id }) => runningRentals(call, id).length === 0);
  for (const { id } of deleted) deleteRow(call, lockers, id);
  // Repeated ids count once, and ids that weren't found are among the skipped.
  return { deleted: deleted.length, skipped: new Set(ids).size - deleted.length };
}

/** Two doors with one number would both be rented out. Each desk checks it, but can't know of one added at another meanwhile. */
function requireFreeNumber({ store }: Call, changes: Row, { id, branch_id, number }: Row): void {
  // A desk may send the unchanged number along with other fields. That mustn't be refused, so only
  // a number that differs from the current one is looked up.
  const isChanged = 'number' in changes && changes.number !== number;
  const other =
    isChanged &&
    store.get(
      'SELECT 1 FROM "LOCKERS" WHERE number = ? AND branch_id = ? AND id <> ? AND deleted_at IS NULL',
      changes.number!,
      branch_id!,
      id!,
    );
  if (other) throw new Refusal(409, `Ya hay un casillero ${changes.number} en la sucursal.`);
}

/** Whoever deletes a locker offline may not know that it was rented meanwhile: its member has paid for nothing. */
function reportRentalsLostWith(call: Call, { id, number }: LockerRow): void {
  const today = gymDay(call);
  for (const rental of runningRentals(call, id)) {
    // A rental that ends today is still running, and so is one without an end; only one that ended
    // before today has nothing left to lose.
    if (rental.end_date && rental.end_date < today) continue;
    // The report is attached to a sale line, so it takes the one from the newest sale of this
    // rental that wasn't cancelled. Without such a line nothing is reported.
    const line = call.store.get<{ id: string }>(
      `SELECT d.id FROM sale_details d JOIN sales s ON s.id = d.sale_id
       WHERE d.item_reference_id = ? AND s.status <> 'CANCELLED' ORDER BY s.created_at DESC`,
      rental.id,
    );
    const lost = `El casillero ${number} se eliminó con su renta pagada hasta el ${rental.end_date}`;
    if (line) reportDegradation(call, 'SETTLE_FAILED', saleDetails.name, line.id, lost);
  }
}

/** A step of one locker, sent without a body. */
const step = (change: (call: Call, locker: LockerRow) => void) => (call: Call) => {
  requireOnly(call.body);
  const locker = requireOwn(call, lockers, call.params.id!) as LockerRow;
  change(call, locker);
  // Read again, because `locker` still holds the values from before the change.
  return recordOf(lockers, call.store.find(lockers, locker.id)!);
};

export default [
  ...crudRoutes({
    path: '/lockers',
    table: lockers,
    // A queued price change may be uploaded by a user without rights, so `PRICES` decides.
    rights: { create: 'lockers:create', update: 'any-staff', delete: 'lockers:delete' },
    beforeCreate(call, row) {
      // An id that exists already is a repeated creation and skips the check: its number may have
      // gone to another locker after a rename. For a new one, the current number is passed as
      // null, as otherwise the row would be compared with itself and never count as changed.
      if (!findOwn(call, lockers, String(row.id))) requireFreeNumber(call, row, { ...row, number: null });
      return row;
    },
    // The number is checked first and refuses the whole change. Price columns are handled by
    // `ignoreUnauthorized`, and what it returns is what gets saved.
    beforeUpdate(call, changes, current) {
      requireFreeNumber(call, changes, current);
      return ignoreUnauthorized(call, PRICES, lockers, current, changes);
    },
    remove(call, table, id) {
      const locker = findOwn(call, table, id) as LockerRow | undefined;
      if (locker) {
        // Must come before `emptyLocker`, which ends the rentals that the report looks for. For
        // the same reason a second deletion finds none and reports nothing again.
        reportRentalsLostWith(call, locker);
        emptyLocker(call, id);
      }
      return deleteRow(call, table, id);
    },
  }),
  route('POST /lockers/bulk', 'lockers:admin', createMany),
  route('PATCH /lockers/bulk', 'lockers:update', changeMany),
  route('POST /lockers/bulk-delete', 'lockers:delete', deleteMany),
  route('POST /lockers/:id/reserve', 'lockers:update', step(holdLocker)),
  route(
    'POST /lockers/:id/set-maintenance',
    'lockers:update',
    step(({ store }, { id }) =>
      store.update(lockers, id, { status: 'MAINTENANCE', reserved_until: null, reserved_by: null }),
    ),
  ),
  // Whoever removes a reserved locker from the cart gives it back.
  route(
    'POST /lockers/:id/release',
    ['lockers:update', 'pos:create'],
    step((call, { id, status }) => {
      // Releasing an occupied locker ends its rental, and releasing one in maintenance puts it
      // back in use, so the right to sell isn't enough for these. An available one passes, which
      // lets a cart give back a locker that is already free.
      if (status !== 'RESERVED' && status !== 'AVAILABLE') requireRight(call, 'lockers:update');
      emptyLocker(call, id);
    }),
  ),
  route('POST /locker-rentals/:id/renew', 'lockers:update', (call) => {
    const { period, amount } = readBody(call.body, renewal);
    // The id in this path is the rental's, not the locker's as in the routes above.
    const rental = requireOwn(call, lockerRentals, call.params.id!) as Parameters<typeof renewRental>[1];
    // The amount is what the desk means to charge. `renewRental` refuses one that doesn't match
    // the price, such as 50 for a week at 60.
    renewRental(call, rental, period, amount);
    return recordOf(lockerRentals, call.store.find(lockerRentals, rental.id)!);
  }),
];
