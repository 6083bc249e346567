/** The effects of a sale, and that a cancellation undoes all of them. */
import { randomUUID } from 'node:crypto';
import { beforeEach, expect, test } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { DAY_MS } from '@/common/days/time-zones';
import type { RunningService } from '../../start';
import { drawerBody } from '../../testing/request-bodies';
import { signIn, type SignedIn } from '../../testing/rest-client';
import { signInAs, startTestService } from '../../testing/test-desk';

/**
 * These four are set anew before each test, with a service of its own, so no test sees the sales
 * or the drawer of another.
 */
let service: RunningService;
let manager: SignedIn;
let branchId: string;
let sessionId: string;
/**
 * Days are taken in this zone and not in UTC, as the expected periods are compared by calendar
 * day.
 */
const today = todayInZone('America/Mexico_City');
const day = (days: number) => addDaysToDay(today, days);

beforeEach(async () => {
  service = await startTestService();
  manager = await signIn(service, 'gerencia@animo.example');
  branchId = one('SELECT branch_id AS id FROM "USERS" WHERE id = ?', manager.userId).id;
  sessionId = randomUUID();
  // The sales below take cash into this drawer. Its opening balance of 500 is no sale, so
  // `total_sales` begins at 0.
  await send('POST /cash-register-sessions/open', {
    id: sessionId,
    registerId: 'MAIN-REGISTER',
    userId: manager.userId,
    branchId,
    openingBalance: 500,
    openedAt: new Date().toISOString(),
  });
});

/**
 * Also asserts success, 201 for POST and 200 for the rest, so a failed preparation stops the test
 * at its cause. A call that is meant to fail goes through `manager.call` instead.
 */
async function send(route: string, body?: object) {
  const answer = await manager.call(route, route.startsWith('GET') ? undefined : (body ?? {}));
  expect(answer).toMatchObject({ status: route.startsWith('POST') ? 201 : 200 });
  return answer.body;
}

/**
 * Both read `service` at the time of the call, so they follow the one that `beforeEach` has just
 * started.
 */
const one = (sql: string, ...params: string[]) => service.store.get<any>(sql, ...params);
const all = (sql: string, ...params: string[]) => service.store.all<any>(sql, ...params);

async function addMember(): Promise<{ id: string; userId: string }> {
  const [id, userId] = [randomUUID(), randomUUID()];
  await send('POST /members', { id, newUserId: userId, firstName: 'Ximena', lastName: 'Robles', joinDate: today });
  return { id, userId };
}

async function addPlan(durationDays = 30, price = 549): Promise<string> {
  const id = randomUUID();
  await send('POST /memberships', { id, name: 'Mensual', price, durationDays });
  return id;
}

/**
 * Each product gets a category of its own and its id as `sku`, so several can be added in one test
 * without a clash.
 */
async function addProduct(currentStock: number, more: object = {}): Promise<string> {
  const [id, categoryId] = [randomUUID(), randomUUID()];
  await send('POST /product-categories', { id: categoryId, name: 'Bebidas' });
  await send('POST /products', { id, name: 'Agua', sku: id, categoryId, salePrice: 58, currentStock, ...more });
  return id;
}

/**
 * The subtotal is before the discount and the total after it: two units at 549 with 98 off give
 * 1098 and 1000. Fields in `more` are spread last and replace the defaults, such as the tax rate
 * of 16 %.
 */
const line = (
  itemType: string,
  unitPrice: number,
  { quantity = 1, discount = 0, ...more }: { quantity?: number; discount?: number; [column: string]: unknown } = {},
) => ({
  id: randomUUID(),
  itemType,
  description: itemType,
  quantity,
  unitPrice,
  subtotal: unitPrice * quantity,
  discount,
  taxRate: 0.16,
  total: unitPrice * quantity - discount,
  ...more,
});

type Payment = [method: 'CASH' | 'CARD' | 'TRANSFER', amount: number];

/**
 * Adds up the lines so that the head agrees with them, but not the payments: their sum is up to
 * the caller, and a completed sale needs it to cover the total. The subtotal of the head is
 * already net of discounts, unlike that of a line.
 */
function saleOf(items: ReturnType<typeof line>[], payments: Payment[], more: object = {}) {
  const sumOf = (column: 'total' | 'discount') => items.reduce((sum, item) => sum + item[column], 0);
  const total = sumOf('total');
  const paymentDateTime = new Date().toISOString();
  return {
    id: randomUUID(),
    branchId,
    sessionId,
    subtotal: total,
    discount: sumOf('discount'),
    total,
    paymentMethod: payments[0]?.[0] ?? 'CASH',
    status: 'COMPLETED',
    items,
    payments: payments.map(([paymentMethod, amount]) => ({
      id: randomUUID(),
      paymentMethod,
      amount,
      sessionId,
      paymentDateTime,
    })),
    ...more,
  };
}

/**
 * The length of the period travels in `metadata`. A `metadata` given in `more` replaces the whole
 * object, so it must name the plan again.
 */
const membershipLine = (planId: string, more: object = {}) =>
  line('MEMBERSHIP', 549, { itemReferenceId: planId, metadata: { membershipId: planId, durationDays: 30 }, ...more });

/**
 * Gives each period as one text, «start end status», in order of start. Cancelled periods are
 * included, so a test that cancels has to leave them out itself.
 */
const periodsOf = (userId: string) =>
  all(
    `SELECT start_date || ' ' || expiration_date || ' ' || status AS period FROM "MEMBERSHIP_HISTORY"
     WHERE user_id = ? ORDER BY start_date, status`,
    userId,
  ).map(({ period }) => period);

/**
 * `start` is the beginning of the last period and `since` that of the unbroken coverage. With two
 * periods in a row, from today and from day 31, they are day 31 and today.
 */
const standingOf = ({ id }: { id: string }) =>
  one(
    `SELECT membership_status AS status, membership_start_date AS start, membership_coverage_start_date AS since,
       membership_expiration_date AS until, inscription_paid_at IS NOT NULL AS inscribed FROM members WHERE id = ?`,
    id,
  );

test('the VAT is split by rate and factor, the bank keeps its commission, a top-up costs what its provider gets', async () => {
  const exempt = await addProduct(5, { taxable: false, taxRate: 0 });
  const items = [
    line('VISIT', 116),
    line('PRODUCT', 54, { taxRate: 0.08 }),
    line('PRODUCT', 20, { taxRate: 0, itemReferenceId: exempt }),
    line('TOPUP', 100, { taxRate: 0 }),
  ];
  // 116 + 54 + 20 + 100 = 290, paid by card in full.
  const sale = await send('POST /sales', saleOf(items, [['CARD', 290]]));
  // The product and the top-up without tax make 120. The taxed part is net: 54 / 1.08 = 50 and 116
  // / 1.16 = 100.
  expect(sale).toMatchObject({ subtotalExempt: 120, subtotalTaxed: 150 });
  expect(JSON.parse(sale.vatBreakdown)).toEqual({
    exempt: 120,
    border: { base: 50, tax: 4 },
    general: { base: 100, tax: 16 },
  });
  // Ordered by `rowid`, so the rows come in the order of the items and can be compared by
  // position.
  const lines = all('SELECT tax_factor, cost_amount FROM sale_details WHERE sale_id = ? ORDER BY rowid', sale.id);
  expect(lines.map(({ tax_factor }) => tax_factor)).toEqual(['TASA', 'TASA', 'EXENTO', 'EXENTO']);
  // Only the top-up has a cost of its own here: 96 of the 100 go to the provider.
  expect(lines.map(({ cost_amount }) => cost_amount)).toEqual([null, null, null, 96]);
  // 3.2 % and the VAT on it.
  const read = 'SELECT commission_rate, commission_amount, net_amount FROM sale_payments WHERE sale_id = ?';
  // 3.2 × 1.16 = 3.712 %. Of 290 that is 10.7648, rounded to 10.76, and 279.24 remain.
  expect(one(read, sale.id)).toEqual({ commission_rate: 3.712, commission_amount: 10.76, net_amount: 279.24 });
});

test('goods leave the stock once for each product and come back with the cancellation, as does the cash', async () => {
  const product = await addProduct(3);
  // Hides the outer `service` in this test, where it is a product id. The helpers still use the
  // running service. Its stock of 0 must not move, as it is no goods.
  const service = await addProduct(0, { isService: true });
  const goods = { itemReferenceId: product, quantity: 2 };
  const items = [
    line('PRODUCT', 58, goods),
    line('PRODUCT', 58, goods),
    line('PRODUCT', 58, { itemReferenceId: service }),
  ];
  // Five units at 58 make 290. The split shows which part touches the drawer: the 190 in cash and
  // not the 100 by card.
  const sale = saleOf(items, [
    ['CARD', 100],
    ['CASH', 190],
  ]);
  await send('POST /sales', sale);
  const book = () =>
    all(
      `SELECT quantity_before AS was, quantity_adjustment AS moved, quantity_after AS now FROM inventory_adjustments
       WHERE notes = ? ORDER BY rowid`,
      `sale:${sale.id}`,
    );
  // Two lines of two units become a single movement of −4. The stock may fall below zero, 3 − 4 =
  // −1, because the goods have already been handed over.
  expect(book()).toEqual([{ was: 3, moved: -4, now: -1 }]);
  expect(one('SELECT current_stock AS stock FROM products WHERE id = ?', product)).toEqual({ stock: -1 });

  const cancel = { reason: 'Se arrepintió' };
  // The second round stands for a repeated request: it must succeed with the same answer and move
  // nothing more.
  for (let time = 0; time < 2; time++)
    expect(await send(`POST /sales/${sale.id}/cancel`, cancel)).toMatchObject({
      status: 'CANCELLED',
      notes: 'Se arrepintió',
      paidAmount: 0,
      remainingAmount: 0,
    });
  expect(book().at(-1)).toEqual({ was: -1, moved: 4, now: 3 });
  // One movement out and one back. A third row would mean that the repeated cancellation returned
  // the goods again.
  expect(book()).toHaveLength(2);
  expect(
    all('SELECT transaction_type AS type, amount FROM cash_register_transactions WHERE related_sale_id = ?', sale.id),
  ).toEqual([
    { type: 'SALE_PAYMENT', amount: 190 },
    { type: 'RETURN', amount: 190 },
  ]);
  const payments = 'SELECT is_reversal, deleted_at IS NOT NULL AS gone FROM sale_payments WHERE sale_id = ?';
  // Both payments, card and cash, are marked as reversed and deleted, but their rows remain.
  expect(all(payments, sale.id)).toEqual(Array(2).fill({ is_reversal: 1, gone: 1 }));
  const drawer = 'SELECT total_sales, total_returns FROM cash_register_sessions WHERE id = ?';
  // The refund is booked as a return and doesn't lower the sales of the drawer: both stand at 190.
  expect(one(drawer, sessionId)).toEqual({ total_sales: 190, total_returns: 190 });
});

test('cash is given back from an open drawer only, and by whoever may cancel; otherwise nothing changes', async () => {
  const sale = saleOf([line('VISIT', 90)], [['CASH', 90]]);
  await send('POST /sales', sale);
  const caja = await signIn(service, 'caja@animo.example');
  // The cashier may sell but not cancel, and is refused while the drawer is still open, so the
  // reason can't be the drawer.
  expect((await caja.call(`POST /sales/${sale.id}/cancel`, {})).status).toBe(403);
  await send(`POST /cash-register-sessions/${sessionId}/pause`);
  // A paused drawer can't pay out the 90. The check below shows that the refusal leaves both the
  // status and the paid amount as they were.
  expect((await manager.call(`POST /sales/${sale.id}/cancel`, {})).status).toBe(422);
  expect(one('SELECT status, paid_amount FROM sales WHERE id = ?', sale.id)).toEqual({
    status: 'COMPLETED',
    paid_amount: 90,
  });
  expect((await manager.call(`POST /sales/${randomUUID()}/cancel`, {})).status).toBe(404);
});

// The sound sale is a visit of 350, paid in cash with 500 received and 150 of change. Each case
// spoils one thing: 400 received less 100 is 300 and not 350, and 48.28 is the VAT that the 350
// already contain.
test.each([
  ['the payment with the change in it', { payments: [{ paymentMethod: 'CASH', amount: 500 }] }, 'the change'],
  ['a payment that got lost', { payments: [] }, 'cover a completed sale'],
  ['cash that was not handed over', { cashReceived: 400, change: 100 }, 'cashReceived without change'],
  ['a total of its own', { total: 340, subtotal: 340 }, 'that of the items'],
  ['the VAT twice', { vat: 48.28 }, 'subtotal and vat'],
  ['a line of another price', { items: [{ unitPrice: 340 }] }, 'the price of all units'],
  ['a discount that nobody got', { discount: 10 }, 'discount must be'],
  ['details as text', { items: [{ metadata: '{}' }] }, 'metadata must be an object'],
])(
  'a desk that sends a faulty sale is told why, and nothing is stored: %s',
  async (_, { payments, items, ...head }: any, rule) => {
    const sale: any = saleOf([line('VISIT', 350)], [['CASH', 350]], { cashReceived: 500, change: 150, ...head });
    // Each payment of a case is laid over the valid one, so it names just the faulty fields. An
    // empty list removes the payment, and no list leaves it alone.
    sale.payments = payments ? payments.map((payment: object) => ({ ...sale.payments[0], ...payment })) : sale.payments;
    // A case without items passes undefined, which `Object.assign` ignores.
    Object.assign(sale.items[0], items?.[0]);
    const { status, body } = await manager.call('POST /sales', sale);
    expect([status, body.message.join()]).toEqual([400, expect.stringContaining(rule)]);
    // The refusal must come before any effect: not even the cash of the valid 350 has reached the
    // drawer.
    expect(one('SELECT total_sales FROM cash_register_sessions WHERE id = ?', sessionId)).toEqual({ total_sales: 0 });
  },
);

test('a paid membership gives a period for each unit and records the inscription; a cancellation removes both', async () => {
  const member = await addMember();
  const plan = await addPlan();
  // 2 × 549 − 98 = 1000, and the inscription of 400 makes the 1400 of the transfer.
  const items = [membershipLine(plan, { quantity: 2, discount: 98 }), line('INSCRIPTION', 400)];
  const sale = saleOf(items, [['TRANSFER', 1400]], { userId: member.userId });
  await send('POST /sales', sale);
  // Two units are two periods of 30 days and not one of 60. The second begins on the day after the
  // first ends, hence 31 to 61.
  expect(periodsOf(member.userId)).toEqual([`${today} ${day(30)} ACTIVE`, `${day(31)} ${day(61)} ACTIVE`]);
  expect(standingOf(member)).toEqual({ status: 'ACTIVE', start: day(31), since: today, until: day(61), inscribed: 1 });
  // Leaves out deleted rows, so the same query shows the fees vanish after a cancellation.
  const paid = `SELECT fee, amount FROM member_fee_amounts WHERE member_id = ? AND deleted_at IS NULL ORDER BY fee`;
  expect(all(paid, member.id)).toEqual([
    { fee: 'inscription', amount: 400 },
    { fee: 'last_payment', amount: 1000 },
  ]);

  // The plan can't be deleted while a member's periods rest on it.
  expect(await manager.call(`DELETE /memberships/${plan}`)).toMatchObject({
    status: 409,
    body: { code: 'PLAN_EN_USO' },
  });

  // Bought to follow the first: it must start today once that one is cancelled.
  const next = saleOf([membershipLine(plan)], [['TRANSFER', 549]], { userId: member.userId });
  // At this point its period has to wait for the two that run until day 61.
  await send('POST /sales', next);
  await send(`POST /sales/${sale.id}/cancel`, { reason: 'Plan equivocado' });
  // The first row is the living period: of two with the same start, ACTIVE sorts before CANCELLED.
  expect(periodsOf(member.userId)[0]).toBe(`${today} ${day(30)} ACTIVE`);
  expect(standingOf(member)).toEqual({ status: 'ACTIVE', start: today, since: today, until: day(30), inscribed: 0 });
  // The inscription went with its sale, and the last payment is now the 549 of the sale that is
  // left.
  expect(all(paid, member.id)).toEqual([{ fee: 'last_payment', amount: 549 }]);
  await send(`POST /sales/${next.id}/cancel`, {});
  // With no period left the member counts as expired, and the dates are cleared rather than kept
  // from the last one.
  expect(standingOf(member)).toEqual({ status: 'EXPIRED', start: null, since: null, until: null, inscribed: 0 });
  expect(all(paid, member.id)).toEqual([]);
});

/** With a membership of 30 days that begins on the join date. */
async function importMember(joinDate: string): Promise<{ id: string; userId: string }> {
  const email = `${randomUUID()}@correo.example`;
  const row = { rowNumber: 2, firstName: 'Ximena', email, joinDate, paymentMethod: 'CASH', notes: 'x' };
  // The end is worked out from the join date, so the imported period spans the same 30 days as the
  // plan.
  const ends = { membershipId: await addPlan(), membershipExpirationDate: addDaysToDay(joinDate, 30) };
  const { rows } = await send('POST /members/import-batch', {
    branchId,
    cuotasAlCorriente: false,
    rows: [{ ...row, ...ends }],
  });
  // The import answers with the member's id only as used here, while the periods hang on the user,
  // who is looked up.
  return { id: rows[0].memberId, userId: one('SELECT user_id AS id FROM members WHERE id = ?', rows[0].memberId).id };
}

/**
 * One history of purchases for the table below. A case says what was sold, in which order it
 * reached the service and which sale is then cancelled.
 */
interface Purchases {
  /** Only for an imported member: days until the join date. */
  joinsIn?: number;
  /** The days of each sale's plan, in the order in which they were charged. */
  sold: number[];
  /** The order of their uploads, if it was another. */
  uploaded?: number[];
  /**
   * An index into `sold`, so it counts in the order of charging and not in that of `uploaded`.
   */
  cancelled: number;
}

// The cases differ in what the cancelled sale had pushed aside: purchases that follow it, one that
// was charged earlier but arrived later, or an imported period.
test.each<[string, Purchases]>([
  ['one that was charged before it, but offline', { sold: [30, 30], uploaded: [1, 0], cancelled: 1 }],
  ['two that were bought after it', { sold: [7, 30, 90], cancelled: 0 }],
  ['an imported one that begins after its end', { joinsIn: 8, sold: [7], cancelled: 0 }],
  ['an imported one that it had moved', { joinsIn: 3, sold: [7], cancelled: 0 }],
  ['an imported one that it had moved, and one that was bought after it', { joinsIn: 5, sold: [7, 30], cancelled: 0 }],
])(
  'a cancelled membership leaves the others as if it had never been sold: %s',
  async (_, { joinsIn, sold, uploaded, cancelled }) => {
    const plan = await addPlan();
    // Builds a new member with the same history, leaving out the sales that `isSold` rejects. It
    // runs twice, once with all sales and once without the one to be cancelled, so each run needs
    // its own member.
    async function buy(isSold: (at: number) => boolean) {
      // A `joinsIn` of 0 would be taken as none, so an imported case needs at least one day.
      const member = await (joinsIn ? importMember(day(joinsIn)) : addMember());
      const sales = sold.map((durationDays, at) => {
        // Two units for each sale, so that every purchase leaves two periods to be moved. The days
        // come from the metadata and not from the plan, which has 30.
        const item = membershipLine(plan, { quantity: 2, metadata: { membershipId: plan, durationDays } });
        const sale = saleOf([item], [['TRANSFER', 1098]], { userId: member.userId });
        // One millisecond more for each sale fixes the order of charging, whatever the order of
        // the uploads.
        sale.payments[0]!.paymentDateTime = new Date(Date.now() + at).toISOString();
        return sale;
      });
      // With `[1, 0]` the second sale is uploaded first, as when a desk was offline. Without a
      // list they go in the order of charging.
      for (const at of uploaded ?? sales.keys()) if (isSold(at)) await send('POST /sales', sales[at]);
      const standing = () => periodsOf(member.userId).filter((period) => !period.endsWith('CANCELLED'));
      return { cancel: () => send(`POST /sales/${sales[cancelled]!.id}/cancel`, {}), standing };
    }
    const [bought, without] = [await buy(() => true), await buy((at) => at !== cancelled)];
    await bought.cancel();
    // The expected periods are those of the member who never bought the cancelled plan, so no
    // dates have to be written out for each case.
    expect(bought.standing()).toEqual(without.standing());
  },
);

test('the annual fee is due again from the payment before, once its sale is cancelled', async () => {
  const member = await addMember();
  const plan = await addPlan();
  const lastPaid = () => one('SELECT last_maintenance_paid_at AS at FROM members WHERE id = ?', member.id).at;
  // Dates the payment back, as it is the time of the payment, not of the upload, that is recorded
  // for the fee. The sale is 549 + 350 = 899.
  const renew = async (daysAgo: number) => {
    const items = [membershipLine(plan), line('MAINTENANCE', 350)];
    const sale = saleOf(items, [['TRANSFER', 899]], { userId: member.userId });
    sale.payments[0]!.paymentDateTime = new Date(Date.now() - daysAgo * DAY_MS).toISOString();
    await send('POST /sales', sale);
    return { id: sale.id, paidAt: sale.payments[0]!.paymentDateTime };
  };
  const before = await renew(2);
  const latest = await renew(1);
  expect(lastPaid()).toBe(latest.paidAt);
  await send(`POST /sales/${latest.id}/cancel`, {});
  // The date goes back to the earlier payment and isn't just cleared, so the service has to find
  // the sale before.
  expect(lastPaid()).toBe(before.paidAt);
});

test('a membership begins once, when it is fully paid', async () => {
  const member = await addMember();
  const plan = await addPlan();
  // 100 of 549 are paid, so the sale has to be sent as pending: a completed one must be covered by
  // its payments.
  const sale = saleOf([membershipLine(plan)], [['CASH', 100]], { userId: member.userId, status: 'PENDING' });
  await send('POST /sales', sale);
  expect(periodsOf(member.userId)).toEqual([]);
  // The missing 449 arrive as a payment of their own, tied to the sale by its id.
  const rest = { id: randomUUID(), saleId: sale.id, paymentMethod: 'CASH', amount: 449, sessionId };
  await send('POST /sale-payments', rest);
  // No base role may reverse a payment. The refund leaves the drawer of whoever does.
  const support = await signInAs(service, 'support');
  const refunds = drawerBody(support);
  await support.call('POST /cash-register-sessions/open', refunds);
  await support.call(`DELETE /sale-payments/${rest.id}`);
  // A new id makes this another payment and not a repetition of the one that was reversed.
  await send('POST /sale-payments', { ...rest, id: randomUUID() });
  // The sale became fully paid twice, before and after the reversal, but gives a single period.
  expect(periodsOf(member.userId)).toEqual([`${today} ${day(30)} ACTIVE`]);
  const drawer = 'SELECT total_sales, total_returns FROM cash_register_sessions WHERE id = ?';
  // 100 + 449 + 449 = 998. The reversed payment stays in the sales of this drawer, and its 449 are
  // a return in the drawer of support.
  expect(one(drawer, sessionId)).toEqual({ total_sales: 998, total_returns: 0 });
  expect(one(drawer, refunds.id)).toEqual({ total_sales: 0, total_returns: 449 });
});

test('a sale that arrives late counts from the day on which it was charged, and moves what was bought since', async () => {
  const member = await addMember();
  const plan = await addPlan();
  // Both the sale and its payment must take the time of charging as their creation, although they
  // are uploaded now.
  const sellLate = async (daysAgo: number, durationDays: number) => {
    const item = membershipLine(plan, { metadata: { membershipId: plan, durationDays } });
    const sale = saleOf([item], [['TRANSFER', 549]], { userId: member.userId });
    const charged = new Date(Date.now() - daysAgo * DAY_MS).toISOString();
    sale.payments[0]!.paymentDateTime = charged;
    expect(await send('POST /sales', sale)).toMatchObject({ createdAt: charged });
    expect(one('SELECT created_at FROM sale_payments WHERE sale_id = ?', sale.id)).toEqual({ created_at: charged });
  };
  await sellLate(10, 7);
  // Seven days from day −10 end on day −3, so the period is already over when it arrives.
  expect(periodsOf(member.userId)).toEqual([`${day(-10)} ${day(-3)} EXPIRED`]);
  await sellLate(12, 30);
  // The sale of day −12 was charged first and takes its 30 days from there, up to day 18. The
  // seven days of the other now follow it, from 19 to 26, and turn from expired to active.
  expect(periodsOf(member.userId)).toEqual([`${day(-12)} ${day(18)} ACTIVE`, `${day(19)} ${day(26)} ACTIVE`]);
  expect(standingOf(member)).toMatchObject({ status: 'ACTIVE', since: day(-12), until: day(26) });
});

test('a reservation is confirmed by the payment, and owed again or given up with the cancellation', async () => {
  const { store } = service;
  const member = await addMember();
  const common = { gym_id: one('SELECT id FROM "GYMS"').id, branch_id: branchId };
  const tables = await import('@main/powersync/tables/schedule.tables');
  const { lockers } = await import('@main/powersync/tables/reception.tables');
  // The rows are inserted in the order in which they need each other's ids: the template, its
  // session, and then the place in it.
  const ids = store.transaction(() => {
    const place = { ...common, session_id: '', user_id: member.userId, enroll_date: today };
    const template = {
      ...common,
      name: 'Yoga',
      type: 'yoga',
      instructor_id: 'x',
      duration: 50,
      max_capacity: 9,
    } as const;
    const template_id = store.insert(tables.classTemplates, {
      ...template,
      frequency: 'once',
      start_date: today,
      start_time: '10:00',
      end_time: '10:50',
    });
    // The enrolment of 1 stands for the place that is inserted below, so giving that place up must
    // bring it to 0.
    place.session_id = store.insert(tables.classSessions, {
      ...common,
      template_id,
      date: today,
      start_time: '10:00',
      end_time: '10:50',
      max_capacity: 9,
      current_enrollment: 1,
    });
    return {
      locker: store.insert(lockers, { ...common, number: '12', size: 'SMALL', status: 'RESERVED' }),
      place: store.insert(tables.classEnrollments, place),
      appointment: store.insert(tables.appointments, {
        ...common,
        specialist_id: store.insert(tables.specialists, {
          ...common,
          user_id: manager.userId,
          specialty: 'nutriologo',
          specialty_type: 'nutriologo',
          working_hours: '{}',
        }),
        user_id: member.userId,
        date: today,
        start_time: '10:00',
        duration: 30,
        end_time: '10:30',
      }),
    };
  });
  // The order is locker, place and appointment, and the expectations below rely on it.
  const states = () => [
    one('SELECT status FROM "LOCKERS" WHERE id = ?', ids.locker).status,
    one('SELECT status FROM "CLASS_ENROLLMENTS" WHERE id = ?', ids.place).status,
    one('SELECT status FROM "APPOINTMENTS" WHERE id = ?', ids.appointment).status,
  ];
  // Sells all three for 150 + 90 + 350 = 590 and checks that each is taken. It is used twice, so
  // the second sale also shows that what was released can be sold again.
  const sell = async () => {
    const rental = { lockerId: ids.locker, startDate: today, endDate: day(30), period: 'MONTHLY' };
    const items = [
      line('LOCKER_RENTAL', 150, { itemReferenceId: ids.locker, metadata: rental }),
      line('CLASS_ENROLLMENT', 90, { itemReferenceId: ids.place }),
      line('APPOINTMENT', 350, { itemReferenceId: ids.appointment }),
    ];
    const { id } = await send('POST /sales', saleOf(items, [['CARD', 590]], { userId: member.userId }));
    expect(states()).toEqual(['OCCUPIED', 'confirmed', 'confirmed']);
    return id as string;
  };
  const plan = await addPlan();
  await send('POST /membership-class-access', {
    id: randomUUID(),
    membershipId: plan,
    classType: 'yoga',
    monthlyLimit: 8,
  });
  const consultations = { id: randomUUID(), membershipId: plan, specialtyType: 'nutriologo', monthlyLimit: 2 };
  await send('POST /membership-appointment-access', consultations);
  // The plan has a sale of its own, so cancelling the reservations leaves the membership and its
  // allowances in place.
  await send('POST /sales', saleOf([membershipLine(plan)], [['CARD', 549]], { userId: member.userId }));
  const stats = () => send(`GET /members/${member.id}/access-stats`);

  const sale = await sell();
  expect(await stats()).toMatchObject({
    hasActiveMembership: true,
    periodStart: today,
    periodEnd: day(30),
    // What was paid at the counter takes nothing from the plan.
    classAccess: [{ label: 'Yoga', monthlyLimit: 8, usedThisPeriod: 0, remaining: 8 }],
    appointmentAccess: [{ label: 'Nutriólogo', monthlyLimit: 2, usedThisPeriod: 0, remaining: 2 }],
  });
  await send(`POST /sales/${sale}/cancel`, { reason: 'Otro día' });
  // The unpaid appointment now uses one of the two consultations of the plan, while the pending
  // place in the class uses none of the eight.
  expect(await stats()).toMatchObject({
    classAccess: [{ usedThisPeriod: 0 }],
    // It is booked and no longer paid.
    appointmentAccess: [{ usedThisPeriod: 1, remaining: 1 }],
  });
  // The locker is free at once and not reserved again, whereas the place and the appointment are
  // kept and wait for payment.
  expect(states()).toEqual(['AVAILABLE', 'pending', 'pending']);
  await send(`POST /sales/${await sell()}/cancel`, { reason: 'No viene', cancelReservations: true });
  // With `cancelReservations` the place and the appointment are given up too. For the locker it
  // makes no difference.
  expect(states()).toEqual(['AVAILABLE', 'cancelled', 'cancelled']);
  // Cancelling it again frees no second place.
  await send(`POST /class-enrollments/${ids.place}/cancel`, { reason: 'Cart cleared' });
  // The session began with 1 taken. A place that was freed twice would give −1.
  expect(one('SELECT current_enrollment AS taken FROM "CLASS_SESSIONS"')).toEqual({ taken: 0 });
});

test.each([
  ['APPOINTMENT', 'la cita ya estaba cobrada en otra venta'],
  ['CLASS_ENROLLMENT', 'el lugar ya estaba cobrado en otra venta'],
] as const)('what two desks charged stays paid when one of the sales is cancelled: %s', async (itemType, problem) => {
  const { appointments, classEnrollments } = await import('@main/powersync/tables/schedule.tables');
  const { store } = service;
  const common = { gym_id: one('SELECT id FROM "GYMS"').id, branch_id: branchId, user_id: manager.userId };
  const times = { date: today, start_time: '10:00', duration: 30, end_time: '10:30' };
  const table = itemType === 'APPOINTMENT' ? appointments : classEnrollments;
  const id = store.transaction(() =>
    itemType === 'APPOINTMENT'
      ? store.insert(appointments, { ...common, ...times, specialist_id: 'x' })
      : store.insert(classEnrollments, { ...common, session_id: 'x', enroll_date: today }),
  );
  // Each call makes a new sale with its own ids for the same reservation, as two desks would that
  // don't know of each other.
  const sell = () => send('POST /sales', saleOf([line(itemType, 350, { itemReferenceId: id })], [['CARD', 350]]));
  const status = () => store.find(table, id)!.status;
  const [first, second] = [await sell(), await sell()];
  // The second sale is stored like the first, and the double charge is reported exactly once.
  expect(all('SELECT error_message FROM _drops WHERE error_message LIKE ?', `%${problem}`)).toEqual([
    { error_message: `${itemType}: ${problem}` },
  ]);
  await send(`POST /sales/${second.id}/cancel`, { reason: 'Cobrada dos veces' });
  // The first sale still pays for it, so the reservation goes back to pending only when that one
  // is cancelled as well.
  expect(status()).toBe('confirmed');
  await send(`POST /sales/${first.id}/cancel`, { reason: 'Otro día' });
  expect(status()).toBe('pending');
});

test('a sale is stored even when its effect fails, and that is reported', async () => {
  // The sale names no customer and its plan is unknown. The report below gives the missing member
  // as the reason.
  const sale = saleOf([membershipLine(randomUUID())], [['CASH', 549]]);
  expect(await send('POST /sales', sale)).toMatchObject({ paymentStatus: 'paid' });
  // The report is filed under the id of the line and not of the sale, so it tells which of several
  // lines failed.
  const drops = all('SELECT reason, error_message FROM _drops WHERE row_id = ?', sale.items[0]!.id);
  expect(drops).toEqual([{ reason: 'SETTLE_FAILED', error_message: 'MEMBERSHIP: la venta no tiene socio' }]);
});

test('a plan that arrives after its sale, because its upload was refused first, gives the buyer their days from the sale', async () => {
  const { userId } = await addMember();
  const planId = randomUUID();
  // Kept apart from the sale because its id is needed to find the report on this line.
  const sold = membershipLine(planId);
  const items = [sold, line('INSCRIPTION', 400)];
  // A sale of the same plan that is cancelled before the plan arrives. It must give no days later
  // on.
  const cancelled = await send('POST /sales', saleOf([membershipLine(planId)], [['CARD', 549]], { userId }));
  await send(`POST /sales/${cancelled.id}/cancel`, { reason: 'Se arrepintió' });
  await send('POST /sales', saleOf(items, [['CASH', 949]], { userId }));
  const reported = () => all('SELECT error_message FROM _drops WHERE row_id = ?', sold.id);
  // The money of 949 is accepted, but there is no period yet, just the report that the plan
  // doesn't exist.
  expect([periodsOf(userId), reported()]).toEqual([[], [{ error_message: 'MEMBERSHIP: el plan no existe' }]]);

  const plan = { id: planId, name: 'Promoción', price: 549, durationDays: 30 };
  // `send` expects 201 both times, so a repeated upload of the plan is accepted. It must not give
  // the period twice.
  for (let attempt = 0; attempt < 2; attempt++) await send('POST /memberships', plan);
  // One period from two sales: the cancelled one is passed over.
  expect(periodsOf(userId)).toEqual([`${today} ${day(30)} ACTIVE`]);
  // The report is withdrawn once the line has had its effect, so nobody is sent after a problem
  // that is solved.
  expect(reported()).toEqual([]);
  expect(one('SELECT membership_status FROM members WHERE user_id = ?', userId)).toEqual({
    membership_status: 'ACTIVE',
  });
});
