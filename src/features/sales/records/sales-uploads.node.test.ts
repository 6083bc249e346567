/** Sales written as the window writes them, uploaded by the real sync client to the service, which refuses what isn't right. */
import { randomUUID } from 'node:crypto';
import { beforeEach, expect, test, vi } from 'vitest';
import type { RunningService } from '../../../../service/start';
import { openTestDesk, signInAs, soon, startTestService, type TestDesk } from '../../../../service/testing/test-desk';

// Their types need a window, which these tests have not.
const { salesLocalWriter } = await vi.importActual<any>('./public/sales-local-writer');
const { salePaymentsLocalRecorder } = await vi.importActual<any>('./public/sale-payments-recorder');
const { registerReplicaAdapter } = await vi.importActual<any>('@/common/replica/adapter');
const { computeCartTotals } = await vi.importActual<any>('@/common/rules/sales/cart-totals');
const { topupCartItem } = await vi.importActual<any>('@/features/sales/cart/public/cart-item');

let service: RunningService;
let desk: TestDesk;
let cashier: { token: string; userId: string };
let branchId: string;
let sessionId: string;

// The order matters: the desk needs the running service's address, and the cash session must be
// open on the server before sales that name it arrive. The desk is not connected here, so each
// test decides when uploading starts; until then its sales stay in the local replica.
beforeEach(async () => {
  service = await startTestService();
  desk = openTestDesk(service);
  // The writer and the recorder reach the database through this adapter, which hands their SQL to
  // the test desk.
  registerReplicaAdapter({
    query: (sql: string, params: []) => desk.ask('db:powersync:query', sql, params),
    executeBatch: (statements: []) => desk.ask('db:powersync:execute-batch', statements),
  });
  const signedIn = await signInAs(service, 'cashier');
  cashier = signedIn;
  branchId = String(service.store.get('SELECT id FROM "BRANCHES" ORDER BY name')!.id);
  sessionId = randomUUID();
  // The session's id is chosen here and sent to the server, so that sales written locally can
  // carry it before anything is uploaded.
  const drawer = { id: sessionId, registerId: 'MAIN-REGISTER', userId: cashier.userId, branchId, openingBalance: 500 };
  await signedIn.call('POST /cash-register-sessions/open', { ...drawer, openedAt: new Date().toISOString() });
});

/**
 * Borrows the remaining fields of a cart item from a top-up and makes a taxable product of it. The
 * changes come last and may replace even the type.
 */
const product = (price: number, changes: object = {}) => ({
  ...topupCartItem(price),
  id: randomUUID(),
  name: 'Agua 1 L',
  itemType: 'PRODUCT',
  taxRate: 0.16,
  taxable: true,
  ...changes,
});

/**
 * Charges a cart without discount through the local writer. The folio must still be null in the
 * answer, also while connected, because it only comes back after the upload.
 */
async function sell(items: object[], payments: [method: string, amount: number][], changes: object = {}) {
  const answer = await salesLocalWriter.create({
    branchId,
    sessionId,
    cashierUserId: cashier.userId,
    items,
    totals: computeCartTotals(items, 0),
    payments: payments.map(([method, amount]) => ({ method, amount })),
    ...changes,
  });
  expect(answer).toMatchObject({ success: true, data: { folio: null } });
  return answer.data as { id: string; createdAt: string; saleDetails: { id: string }[] };
}

const saleOnServer = (id: string) =>
  service.store.get(
    `SELECT total, vat, payment_method, cash_received, change, status, payment_status, paid_amount, remaining_amount,
       created_at FROM sales WHERE id = ?`,
    id,
  );
const saleHere = async (id: string) =>
  (await desk.rows('SELECT folio, payment_status, paid_amount, remaining_amount FROM sales WHERE id = ?', id))[0];
/**
 * By rowid, so the payments are compared in the order in which the server stored them.
 */
const paymentsOnServer = (id: string) =>
  service.store.all<{ method: string; amount: number }>(
    'SELECT payment_method AS method, amount FROM sale_payments WHERE sale_id = ? ORDER BY rowid',
    id,
  );
/**
 * Only movements from sale payments are added up; the opening balance of 500 is not part of the
 * result.
 */
const cashInDrawer = () =>
  service.store.get(
    `SELECT ROUND(SUM(amount), 2) AS cash FROM cash_register_transactions
     WHERE session_id = ? AND transaction_type = 'SALE_PAYMENT'`,
    sessionId,
  )!.cash;
/**
 * An empty upload queue alone does not show that everything went well, so the table of dead
 * letters is checked as well.
 */
const nothingWaits = async () => {
  expect(await desk.rows('SELECT count(*) AS waiting FROM ps_crud')).toEqual([{ waiting: 0 }]);
  expect(await desk.rows('SELECT * FROM upload_dead_letters')).toEqual([]);
};

test('cash and card with change: the server books what stayed, and the folio comes back', async () => {
  await desk.connect(cashier.token);
  // Twice 58 plus 4 makes 120. With 150 handed over, 30 go back as change, and they come out of
  // the cash.
  const sale = await sell(
    [product(58, { quantity: 2 }), product(4)],
    [
      ['CASH', 100],
      ['CARD', 50],
    ],
  );
  // The upload runs in the background, so the check is repeated until the folio has arrived in the
  // replica.
  await soon(async () => expect(await saleHere(sale.id)).toMatchObject({ folio: expect.any(String) }));
  await nothingWaits();
  // The tax is contained in the total: 120 less 120 / 1.16 is 16.55. cash_received keeps the 100
  // handed over, paid_amount the 120 that were due.
  expect(saleOnServer(sale.id)).toMatchObject({
    total: 120,
    vat: 16.55,
    payment_method: 'MIXED',
    cash_received: 100,
    change: 30,
    paid_amount: 120,
    payment_status: 'paid',
    created_at: sale.createdAt,
  });
  expect(paymentsOnServer(sale.id)).toEqual([
    { method: 'CASH', amount: 70 },
    { method: 'CARD', amount: 50 },
  ]);
  // The 100 received less 30 of change; the card payment does not enter the drawer.
  expect(cashInDrawer()).toBe(70);
});

test('a pending sale, a payment on account and cents that floating point spoils, all offline', async () => {
  // 198.8 less 50.1 leaves 148.7, exactly what is paid later.
  const pending = await sell([product(198.8)], [['CASH', 50.1]], { status: 'PENDING' });
  // Sold on credit with nothing paid: the payment of 0 is still stored as a row.
  const unpaid = await sell([product(30)], [['CASH', 0]], { status: 'PENDING' });
  // Nothing is due, so the sale counts as paid without any payment.
  const free = await sell([product(0)], []);
  const later = { saleId: pending.id, sessionId, receivedById: cashier.userId, paymentMethod: 'CASH', amount: 148.7 };
  expect(await saleHere(pending.id)).toMatchObject({ payment_status: 'partial', remaining_amount: 148.7 });
  expect(await salePaymentsLocalRecorder.create(later)).toMatchObject({ success: true });
  // The recorder updates the sale in the replica as well, without a connection. The folio is still
  // missing for the same reason.
  expect(await saleHere(pending.id)).toEqual({
    folio: null,
    payment_status: 'paid',
    paid_amount: 198.8,
    remaining_amount: 0,
  });

  // Connected only now, so the sales and the later payment go up together from the queue.
  await desk.connect(cashier.token);
  await soon(nothingWaits);
  // The payment on account also completed the sale. cash_received stays null because a sale that
  // starts as pending never records it.
  expect(saleOnServer(pending.id)).toMatchObject({
    status: 'COMPLETED',
    payment_status: 'paid',
    paid_amount: 198.8,
    remaining_amount: 0,
    cash_received: null,
  });
  expect(paymentsOnServer(pending.id).map(({ amount }) => amount)).toEqual([50.1, 148.7]);
  expect(saleOnServer(unpaid.id)).toMatchObject({ status: 'PENDING', payment_status: 'pending', remaining_amount: 30 });
  expect(paymentsOnServer(unpaid.id)).toEqual([{ method: 'CASH', amount: 0 }]);
  expect(saleOnServer(free.id)).toMatchObject({ payment_status: 'paid', created_at: free.createdAt });
  // 50.1 and 148.7 from the first sale; the other two add nothing.
  expect(cashInDrawer()).toBe(198.8);
});

test('a sale of 140 products arrives; one that the server would find too large is not charged', async () => {
  const products = (count: number) => Array.from({ length: count }, () => product(10));
  const { id } = await sell(products(140), [['CARD', 1400]]);
  await desk.connect(cashier.token);
  await soon(() => expect(saleOnServer(id)).toMatchObject({ total: 1400, paid_amount: 1400 }));
  // This request must fail in the writer itself, with a message for the user, before anything is
  // stored for upload.
  const items = products(300);
  const request = {
    branchId,
    items,
    totals: computeCartTotals(items, 0),
    payments: [{ method: 'CARD', amount: 3000 }],
  };
  expect(await salesLocalWriter.create(request)).toMatchObject({
    success: false,
    error: { message: expect.stringContaining('demasiados renglones') },
  });
});

test('every kind of line is taken, with what the server needs to carry it out', async () => {
  const [membershipId, lockerId, enrollmentId, appointmentId] = Array.from({ length: 4 }, () => randomUUID());
  // The item's own id is no UUID on purpose: a reference that reaches the server can only come
  // from the data of the line.
  const line = (itemType: string, data: object = {}) => product(10.15, { id: `x-${Date.now()}`, itemType, ...data });
  // Nine lines at 10.15 make the 91.35 paid below. The last four have no data, so they must arrive
  // without reference or metadata.
  const items = [
    product(10.15, { id: 'no uuid' }),
    line('MEMBERSHIP', { membershipData: { membershipId, membershipName: 'Mensual', durationDays: 30 } }),
    line('LOCKER_RENTAL', { lockerData: { lockerId, lockerNumber: '12' } }),
    line('CLASS_ENROLLMENT', { classEnrollmentData: { enrollmentId, templateName: 'Yoga' } }),
    line('APPOINTMENT', { appointmentData: { appointmentId, serviceName: 'Nutrición' } }),
    ...['INSCRIPTION', 'MAINTENANCE', 'VISIT', 'TOPUP'].map((type) => line(type)),
  ];
  await desk.connect(cashier.token);
  // Paid in full, which is the condition for the access day to reach the membership's metadata.
  // The buyer given here turns up as the locker's clientId.
  const sale = await sell(items, [['TRANSFER', 91.35]], { abreLaPuertaEl: '2026-01-02', userId: cashier.userId });
  await soon(nothingWaits);
  const lines = service.store.all<{ description: string; item_reference_id: string | null; metadata: string | null }>(
    'SELECT description, item_reference_id, metadata FROM sale_details WHERE sale_id = ? ORDER BY rowid',
    sale.id,
  );
  // The first line loses its unusable id but keeps its name. The last four show their kind
  // although the item is called "Agua 1 L", because those kinds take no name from the item. The
  // membership is the second line, hence position 1.
  expect(lines.map((row) => [row.description, row.item_reference_id, JSON.parse(row.metadata ?? 'null')])).toEqual([
    ['Agua 1 L', null, null],
    [
      'Mensual',
      membershipId,
      {
        membershipId,
        membershipName: 'Mensual',
        durationDays: 30,
        accesoProvisional: '2026-01-02',
        posicionEnTicket: 1,
      },
    ],
    ['Casillero 12', lockerId, { lockerId, lockerNumber: '12', clientId: cashier.userId }],
    ['Yoga', enrollmentId, { enrollmentId, templateName: 'Yoga' }],
    ['Nutrición', appointmentId, { appointmentId, serviceName: 'Nutrición' }],
    ['Inscripción', null, null],
    ['Mantenimiento', null, null],
    ['Visita', null, null],
    ['Recarga celular', null, null],
  ]);
});
