/** Lockers and loans: who may take what, and what a step leaves behind. */
import { randomUUID } from 'node:crypto';
import { expect, onTestFinished, test } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { MINUTE_MS } from '@/common/days/time-zones';
import { drawerBody } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

/**
 * One gym is started for the whole file, and the tests share its store, its clock and one cash
 * drawer. Each test therefore adds lockers of its own, compares cash as a difference, and has to
 * leave the clock as it found it.
 */
const { service, store, as, dropsOf } = await startTestGym();
const manager = as('manager');
const { branchId, userId } = manager;
/**
 * Fixed once at loading, so every date expected through `day` counts from the same day of the
 * gym's zone: `day(-3)` is three days ago, `day(7)` a week ahead.
 */
const today = todayInZone('America/Mexico_City');
const day = (days: number) => addDaysToDay(today, days);
const drawer = drawerBody(manager);
// Has to be done before the first sale, since every cash payment below names this drawer. It
// belongs to the manager; the owner opens none, which the renewal test relies on.
await manager.call('POST /cash-register-sessions/open', drawer);

const one = (sql: string, ...params: string[]) => store.get<any>(sql, ...params);
const statusOf = (locker: string) => one('SELECT status FROM "LOCKERS" WHERE id = ?', locker).status;
/**
 * Newest first, because a locker can be rented more than once. Gives undefined while the locker
 * has had no rental.
 */
const rentalOf = (locker: string) =>
  one('SELECT * FROM "LOCKER_RENTALS" WHERE locker_id = ? ORDER BY rowid DESC', locker);

let lastNumber = 0;
/**
 * The counter gives each locker a number of its own (T1, T2 and so on), as a number already used
 * in the branch would be refused. `more` is spread last and can replace any default. The weekly
 * price of 60 is the amount that the sales and renewals below charge.
 */
async function addLocker(more: object = {}): Promise<string> {
  const id = randomUUID();
  const locker = { id, branchId, number: `T${++lastNumber}`, size: 'SMALL', weeklyRentalPrice: 60, ...more };
  expect((await as('owner').call('POST /lockers', locker)).status).toBe(201);
  return id;
}

/** The counter's sale of a week that began some days ago. Returns its id. */
async function sellWeek(lockerId: string, { startedAgo = 0, paid = 60 } = {}): Promise<string> {
  // With `startedAgo` 3 the week runs from `day(-3)` to `day(4)`; with 20 it ended on `day(-13)`,
  // which makes an expired rental.
  const metadata = {
    lockerId,
    period: 'WEEKLY',
    startDate: day(-startedAgo),
    endDate: day(7 - startedAgo),
    clientId: userId,
  };
  const item = {
    id: randomUUID(),
    itemType: 'LOCKER_RENTAL',
    itemReferenceId: lockerId,
    description: 'Renta',
    quantity: 1,
    unitPrice: 60,
    subtotal: 60,
    taxRate: 0.16,
    total: 60,
    metadata,
  };
  const payment = { id: randomUUID(), paymentMethod: 'CASH', amount: paid, sessionId: drawer.id };
  // Anything below the full 60 makes it a sale on credit: the locker is then kept for it, but no
  // rental begins until the rest is paid.
  const status = paid < 60 ? 'PENDING' : 'COMPLETED';
  const sale = { id: randomUUID(), subtotal: 60, total: 60, paymentMethod: 'CASH', status };
  expect((await manager.call('POST /sales', { ...sale, items: [item], payments: [payment] })).status).toBe(201);
  return sale.id;
}

/** Returns the rental. */
async function rent(lockerId: string, startedAgo = 0): Promise<string> {
  // Sold with the default full payment, so the rental already exists when its id is read on the
  // next line.
  await sellWeek(lockerId, { startedAgo });
  return rentalOf(lockerId).id;
}

test('a locker is held for one cart at a time, and free again when nobody has paid in time', async () => {
  const locker = await addLocker();
  const reserve = () => manager.call(`POST /lockers/${locker}/reserve`, {});
  expect((await reserve()).body).toMatchObject({ status: 'RESERVED', reservedBy: userId });
  expect(await as('cashier').call(`POST /lockers/${locker}/reserve`, {})).toMatchObject({ status: 409 });
  // Moves the service's clock instead of waiting: 31 minutes later the first reservation has run
  // out and the locker can be reserved anew.
  service.set({ clockOffsetMs: 31 * MINUTE_MS });
  expect((await reserve()).status).toBe(201);
  // The clock is shared, so an offset left behind would shift the days and reservations of the
  // tests that follow.
  service.set({ clockOffsetMs: 0 });
});

test('a sale on credit keeps its locker until it is paid or cancelled', async () => {
  const [locker, other] = [await addLocker(), await addLocker()];
  const reserve = async (id: string) => (await as('cashier').call(`POST /lockers/${id}/reserve`, {})).status;
  // Registered before the clock is moved, so it is set back even if an expectation fails halfway.
  onTestFinished(() => service.set({ clockOffsetMs: 0 }));
  expect(await reserve(locker)).toBe(201);
  const sale = await sellWeek(locker, { paid: 20 });
  service.set({ clockOffsetMs: 31 * MINUTE_MS });
  // The same 31 minutes that end a cart's reservation don't end this one: the unpaid 40 of the
  // credit sale keeps the locker.
  expect(await reserve(locker)).toBe(409);
  // 20 were paid at the sale, so these 40 complete the 60. Only then does the rental start and the
  // locker become occupied.
  const rest = { id: randomUUID(), paymentMethod: 'CASH', amount: 40, sessionId: drawer.id };
  expect((await manager.call('POST /sale-payments', { ...rest, saleId: sale })).status).toBe(201);
  expect([statusOf(locker), rentalOf(locker).status]).toEqual(['OCCUPIED', 'ACTIVE']);

  // Nobody holds it any more when the sales of two desks arrive.
  const [first, second] = [await sellWeek(other, { paid: 20 }), await sellWeek(other, { paid: 20 })];
  // Both credit sales were accepted for the one locker, and either of them is enough to refuse a
  // new cart.
  expect(await reserve(other)).toBe(409);
  // Nor does one that was paid at once take it away, when it arrives after them.
  await sellWeek(other);
  // The paid sale is accepted as well, with 201, but starts no rental: the locker stays reserved
  // for the credit sales that came first.
  expect([statusOf(other), rentalOf(other)]).toEqual(['RESERVED', undefined]);
  await manager.call(`POST /sales/${first}/cancel`, {});
  // One of the two credit sales is gone, the other still keeps the locker. It becomes free only
  // with the second cancellation.
  expect(await reserve(other)).toBe(409);
  await manager.call(`POST /sales/${second}/cancel`, {});
  expect(await reserve(other)).toBe(201);
  // What a cart holds isn't freed with an earlier sale.
  const freed = await sellWeek(other, { paid: 20 });
  // The release separates the locker from the credit sale, so the reservation that follows belongs
  // to a new cart. Cancelling the earlier sale must then leave that reservation alone.
  await manager.call(`POST /lockers/${other}/release`, {});
  expect(await reserve(other)).toBe(201);
  await manager.call(`POST /sales/${freed}/cancel`, {});
  expect(statusOf(other)).toBe('RESERVED');
});

test('a renewal charges the week once, moves the end, and a cancelled one takes both back', async () => {
  const locker = await addLocker();
  const rental = await rent(locker, 3);
  // Each call gets a fresh key unless one is passed. Passing the same key twice stands for a
  // request that is sent again.
  const renew = (amount: number, key = randomUUID()) =>
    manager.call(`POST /locker-rentals/${rental}/renew`, { period: 'WEEKLY', amount }, key);
  const cash = () => one('SELECT total_sales FROM cash_register_sessions WHERE id = ?', drawer.id).total_sales;
  const paid = () => one('SELECT amount FROM locker_rental_amounts WHERE locker_rental_id = ?', rental).amount;
  // Other tests sell into the same drawer, so only the difference to this amount says something
  // about the renewal.
  const before = cash();

  // The amount has to match the price of the period. 50 instead of 60 is refused, and the message
  // names the right price.
  expect(await renew(50)).toMatchObject({ status: 409, body: { message: expect.stringContaining('$60.00') } });
  const key = randomUUID();
  // The rental ends on `day(4)`, and one more week makes `day(11)`. The repeated request gets the
  // same answer instead of adding a second week, which would give `day(18)`.
  for (let attempt = 0; attempt < 2; attempt++) expect((await renew(60, key)).body).toMatchObject({ endDate: day(11) });
  // The drawer grew by one renewal (60), while the rental's amount holds both weeks: 60 + 60 =
  // 120.
  expect([cash() - before, paid(), statusOf(locker)]).toEqual([60, 120, 'OCCUPIED']);

  // The renewal's sale isn't part of its answer, so it is looked up as the newest line whose
  // description starts that way.
  const { sale_id } = one(`SELECT sale_id FROM sale_details WHERE description LIKE 'Renovación%' ORDER BY rowid DESC`);
  await manager.call(`POST /sales/${sale_id}/cancel`, {});
  // The cancellation takes back one week (11 - 7 = 4) and one payment (120 - 60 = 60). The first
  // week is still paid, so the locker stays occupied.
  expect([rentalOf(locker).end_date, paid(), statusOf(locker)]).toEqual([day(4), 60, 'OCCUPIED']);

  const expired = await addLocker();
  const old = await rent(expired, 20);
  const answer = await manager.call(`POST /locker-rentals/${old}/renew`, { period: 'WEEKLY', amount: 60 });
  // This rental ended on `day(-13)`. The new week counts from today, so it ends on `day(7)` and
  // not on `day(-6)`.
  expect(answer.body).toMatchObject({ endDate: day(7) });

  await manager.call(`POST /lockers/${locker}/release`, {});
  // The release cancelled the rental, and a cancelled rental can't be renewed.
  expect((await renew(60)).status).toBe(409);
  // The owner may renew but has no open drawer to take the cash, hence 422 and not a refusal of
  // rights.
  const withoutDrawer = await as('owner').call(`POST /locker-rentals/${old}/renew`, { period: 'WEEKLY', amount: 60 });
  expect(withoutDrawer.status).toBe(422);
});

test('two desks charge one renewal; whichever of its sales is cancelled, the other keeps its week', async () => {
  // 'Renta' has no wildcard and finds the lines written by `sellWeek`; 'Renovación%' finds
  // renewals. The newest line wins, so the id has to be read before another sale of that kind is
  // made.
  const saleOf = (text: string) =>
    one('SELECT sale_id FROM sale_details WHERE description LIKE ? ORDER BY rowid DESC', text).sale_id;
  const cancel = (sale: string) => manager.call(`POST /sales/${sale}/cancel`, {});
  const locker = await addLocker();
  const rental = await rent(locker);
  const first = saleOf('Renta');
  const renew = () => manager.call(`POST /locker-rentals/${rental}/renew`, { period: 'WEEKLY', amount: 60 });
  expect((await renew()).body).toMatchObject({ endDate: day(14) });
  // The first renewal already paid the week up to `day(14)`, so the second desk is told so instead
  // of charging it again.
  expect(await renew()).toMatchObject({ status: 409, body: { message: expect.stringContaining('ya está pagado') } });

  await cancel(first);
  // Two weeks were paid and one is cancelled. The renewal's week remains, moved forward to end on
  // `day(7)`.
  expect(rentalOf(locker)).toMatchObject({ status: 'ACTIVE', end_date: day(7) });
  // It is being repaired when the member gets the rest back.
  await manager.call(`POST /lockers/${locker}/set-maintenance`, {});
  await cancel(saleOf('Renovación%'));
  // With its last paid week gone the rental is cancelled, but the locker under repair must not
  // become available through it.
  expect([statusOf(locker), rentalOf(locker).status]).toEqual(['MAINTENANCE', 'CANCELLED']);

  // The renewal of an expired rental has its week from today on.
  const late = await addLocker();
  const old = await rent(late, 20);
  const oldSale = saleOf('Renta');
  await manager.call(`POST /locker-rentals/${old}/renew`, { period: 'WEEKLY', amount: 60 });
  await cancel(oldSale);
  // The old week, over since `day(-13)`, has no part in the current end date. Cancelling its sale
  // must not take seven days off it.
  expect(rentalOf(late)).toMatchObject({ status: 'ACTIVE', end_date: day(7) });
});

test('maintenance interrupts no rental; changes and deletions of many spare the rented ones', async () => {
  const [rented, held, free] = [await addLocker(), await addLocker(), await addLocker()];
  await rent(rented);
  await manager.call(`POST /lockers/${held}/reserve`, {});
  const ids = [rented, held, free];
  const change = (updates: object) => as('owner').call('PATCH /lockers/bulk', { ids, updates });
  // Only the free locker is changed. The rented and the reserved one are passed over without an
  // error, and the count tells it.
  expect((await change({ status: 'MAINTENANCE', size: 'LARGE' })).body).toEqual({ updated: 1 });
  expect(ids.map(statusOf)).toEqual(['OCCUPIED', 'RESERVED', 'MAINTENANCE']);

  await manager.call(`POST /lockers/${rented}/set-maintenance`, {});
  expect(rentalOf(rented).status).toBe('ACTIVE');
  // The rented locker is in maintenance by now, so it counts among the changeable ones and makes
  // the second of the two. Since its rental still runs, it goes back to OCCUPIED and not to
  // AVAILABLE.
  expect((await change({ status: 'AVAILABLE' })).body).toEqual({ updated: 2 });
  expect(ids.map(statusOf)).toEqual(['OCCUPIED', 'RESERVED', 'AVAILABLE']);
  expect((await as('owner').call('POST /lockers/bulk-delete', { ids })).body).toEqual({ deleted: 1, skipped: 2 });

  // Unlike maintenance, a release ends the rental together with the occupation.
  await manager.call(`POST /lockers/${rented}/release`, {});
  expect([statusOf(rented), rentalOf(rented).status]).toEqual(['AVAILABLE', 'CANCELLED']);
});

test('a locker deleted by a desk that knew nothing of its rental: the sale is reported, unless the rental was over', async () => {
  const remove = (locker: string) => as('owner').call(`DELETE /lockers/${locker}`);
  // The sale was sent with the locker's id as its reference, yet the line is found by the rental's
  // id: the service points it to the rental once that exists.
  const lineOf = (rental: string) => one('SELECT id FROM sale_details WHERE item_reference_id = ?', rental).id;
  const [running, over] = [await addLocker(), await addLocker()];
  const lines = [lineOf(await rent(running)), lineOf(await rent(over, 20))];
  // `running` is deleted twice, and the repeated deletion succeeds too but adds no second report.
  // `over` ended thirteen days ago, so nothing paid is lost with it.
  for (const locker of [running, over, running]) expect((await remove(locker)).status).toBe(200);
  expect(lines.map(dropsOf)).toEqual([['SETTLE_FAILED'], []]);
});

test('two desks that each add or rename a locker while one is offline get no number twice', async () => {
  const owner = as('owner');
  const own = { id: randomUUID(), branchId, number: 'D-1', size: 'SMALL' };
  const other = await addLocker({ number: 'D-2' });
  // The second time under a new key, as after a refusal of what came with it.
  for (let attempt = 0; attempt < 2; attempt++) expect((await owner.call('POST /lockers', own)).status).toBe(201);
  const taken = { status: 409, body: { message: 'Ya hay un casillero D-1 en la sucursal.' } };
  // Same number but another id, so this is a different locker and not a repeated creation.
  expect(await owner.call('POST /lockers', { ...own, id: randomUUID() })).toMatchObject(taken);
  expect(await owner.call(`PATCH /lockers/${other}`, { number: 'D-1' })).toMatchObject(taken);
  // A locker may send its own unchanged number along with other changes; only a new number is
  // compared with the others.
  expect((await owner.call(`PATCH /lockers/${own.id}`, { number: 'D-1', size: 'LARGE' })).status).toBe(200);
  // A deleted locker gives its number back, so the rename refused above now succeeds.
  await owner.call(`DELETE /lockers/${own.id}`);
  expect((await owner.call(`PATCH /lockers/${other}`, { number: 'D-1' })).status).toBe(200);
});

test('a new set of lockers skips the numbers in use and takes the default prices of its size', async () => {
  const owner = as('owner');
  const prices = { size: 'LARGE', dailyPrice: 30, weeklyPrice: null, monthlyPrice: 280, yearlyPrice: null };
  // Saved twice, first with 1 and then with 280, to show that the second call replaces the prices
  // of that size instead of adding a row.
  for (const monthlyPrice of [1, 280])
    await owner.call(`PUT /locker-pricing-config/${branchId}`, { ...prices, monthlyPrice });
  expect(store.all('SELECT monthly_price FROM locker_pricing_config WHERE size = ?', 'LARGE')).toHaveLength(1);
  // Occupies a number in the middle of the range below and has a monthly price of its own, which
  // differs from the default.
  await addLocker({ number: 'A-09', monthlyRentalPrice: 5, size: 'LARGE' });
  const range = { branchId, startNumber: 8, endNumber: 10, prefix: 'A-', padLength: 2, size: 'LARGE' };
  const create = (more: object) => owner.call('POST /lockers/bulk', { ...range, applyDefaultPricing: true, ...more });
  // 8 to 10 with two digits gives A-08, A-09 and A-10. A-09 exists already, so two are created and
  // one is skipped.
  expect((await create({})).body).toEqual({ created: 2, skipped: 1 });
  const priced = () =>
    store
      .all(`SELECT number, monthly_rental_price AS price FROM "LOCKERS" WHERE number LIKE 'A-%' ORDER BY number`)
      .map(({ number, price }) => `${number} ${price}`);
  expect(priced()).toEqual(['A-08 280', 'A-09 5', 'A-10 280']);
  // 8 to 208 are 201 numbers, more than one request may create.
  expect((await create({ endNumber: 208 })).status).toBe(400);

  const apply = (overwriteExisting: boolean) =>
    owner.call(`POST /locker-pricing-config/${branchId}/apply`, { overwriteExisting });
  await apply(false);
  expect(priced()[1]).toBe('A-09 5');
  await apply(true);
  expect(priced()[1]).toBe('A-09 280');
});

test('a loan takes a piece off the shelf until the end of the day, and its return puts it back once', async () => {
  const item = { branchId, name: 'Toalla', description: '', itemType: 'TOWEL', barcode: '', currentCondition: 'GOOD' };
  const create = (totalQuantity: number, availableQuantity: number) =>
    manager.call('POST /loan-items', { ...item, totalQuantity, availableQuantity });
  // Three available out of a total of none.
  expect((await create(0, 3)).status).toBe(400);
  const { id } = (await create(1, 1)).body;
  const shelf = () => one('SELECT available_quantity, current_condition FROM loan_items WHERE id = ?', id);
  const loan = { branchId, loanItemId: id, userId, conditionWhenLoaned: 'GOOD', loanNotes: '', loanedByUserId: userId };
  const lent = await manager.call('POST /member-loans', loan);
  // The end of a day in Mexico City falls on the next date in UTC, so the date in the answer is
  // one ahead of the gym's day.
  expect(todayInZone('America/Mexico_City')).toBe(addDaysToDay(lent.body.expectedReturnDate.slice(0, 10), -1));
  expect(await manager.call('POST /member-loans', loan)).toMatchObject({ status: 409 });
  // A piece that is still out blocks the deletion of its item.
  expect((await as('owner').call(`DELETE /loan-items/${id}`)).status).toBe(409);
  expect(shelf().available_quantity).toBe(0);
  // A name alone keeps the quantities.
  await manager.call(`PATCH /loan-items/${id}`, { name: 'Toalla grande' });
  expect(shelf().available_quantity).toBe(0);

  const giveBack = (returnNotes: string) =>
    manager.call(`POST /member-loans/${lent.body.id}/return`, {
      conditionWhenReturned: 'DAMAGED',
      returnNotes,
      returnedByUserId: userId,
    });
  // A note of blanks doesn't tell the damage. The refusal leaves the loan active, so the next
  // attempt can still return it.
  expect((await giveBack(' ')).status).toBe(400);
  expect((await giveBack('Rota')).body).toMatchObject({ status: 'DAMAGED', returnNotes: 'Rota' });
  expect((await giveBack('Rota')).status).toBe(409);
  // The refused second return added nothing: one piece in total, one available. As the only piece,
  // it passes its damage on to the item.
  expect(shelf()).toEqual({ available_quantity: 1, current_condition: 'DAMAGED' });
  expect((await as('owner').call(`DELETE /loan-items/${id}`)).status).toBe(200);
});
