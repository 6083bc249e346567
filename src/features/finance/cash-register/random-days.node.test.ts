/**
 * Days that nobody thought of: three people at two computers sell, owe, pay, cancel and cut at random, while the service
 * goes away, is slow, refuses tokens and loses its answers. In the end what really lay in each drawer, the gym's books
 * and the desks' figures must be the same, to the cent.
 */
import { randomUUID } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import { PowerSyncDatabase } from '@powersync/node';
import { expect, onTestFinished, test, vi } from 'vitest';
import { addDaysToDay, type DayString, todayInZone } from '@/common/days/calendar-days';
import { type Cents, fromCents, sumCents, toCents } from '@/common/money/cents';
import { createUploadPass } from '@/common/powersync/connector';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { computeCartTotals } from '@/common/rules/sales/cart-totals';
import { type CartItem, topupCartItem, withQuantity } from '@/features/sales/cart/public/cart-item';
import { SALE_GONE, salePaymentsLocalRecorder } from '@/features/sales/records/public/sale-payments-recorder';
import { salesLocalWriter } from '@/features/sales/records/public/sales-local-writer';
import { salesRemoteService } from '@/features/sales/records/public/sales-remote-service';
import { cancelSale } from '@/features/sales/records/public/use-cancel-sale';
import { errorMessageOr, errorResult, okResult, unwrapApiResponse } from '@main/bridge/envelope';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import { Replica } from '@main/powersync/replica';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { Random } from '../../../../service/demo/random';
import type { RunningService } from '../../../../service/start';
import { asSynced } from '../../../../service/testing/as-synced';
import { signIn } from '../../../../service/testing/rest-client';
import { soon, startTestService } from '../../../../service/testing/test-desk';
import { loadCashSessionDaySummary } from './public/cash-day-summary';
import { loadCashSessionsRangeSummary } from './public/cash-range-summary';
import { cashRegisterSessionsLocalService as sessions } from './session-writer';

/**
 * Purchase days and report periods are counted in this zone, whatever zone the machine is set to.
 */
const ZONE = 'America/Mexico_City';
const HOUR_MS = 3_600_000;
const METHODS = ['CASH', 'CARD', 'TRANSFER'] as const;

/**
 * One payment as the test itself remembers it. `cents` is what was kept, not what was handed over,
 * and `session` names the drawer that it went into.
 */
interface Payment {
  /** Of a later one. */
  id?: string;
  method: PaymentMethod;
  cents: Cents;
  session: string;
  isReversed?: boolean;
}

/**
 * What the test expects of a sale, written down as it happens and held against the service's
 * database at the end.
 */
interface Sale {
  seller: string;
  total: Cents;
  buyer: string | null;
  payments: Payment[];
  /** One for each membership sold. */
  periods: { days: number; boughtOn: DayString }[];
  /**
   * Kept so that a cancellation can put the same quantities back on the shelf.
   */
  goods: readonly CartItem[];
  isCancelled: boolean;
}

/**
 * `cash` is the opening balance plus the cash payments booked here, less the cash given back from
 * here. `returned` adds up the latter, also for sales that were paid into another drawer.
 */
interface Drawer {
  owner: string;
  /** What really lies in it. */
  cash: Cents;
  returned: Cents;
  status: 'OPEN' | 'PAUSED' | 'CLOSED';
}

/**
 * A pause leaves `session` in place, so the same one is resumed later; only closing sets it to
 * null.
 */
interface Person {
  userId: string;
  /** Of the cash session that isn't closed yet. */
  session: string | null;
}

/** Everybody's clock; the answer moves it on. */
function takeOverClock(): (milliseconds: number) => void {
  // Kept before the global is replaced, since `now` would otherwise end up calling itself. Only
  // `Date` is moved: timers go on in real time, so a jump of hours costs no waiting.
  const RealDate = Date;
  let ahead = 0;
  const now = () => RealDate.now() + ahead;
  vi.stubGlobal(
    'Date',
    class extends RealDate {
      /**
       * A given moment keeps its meaning; only `new Date()` without an argument gets the moved
       * time.
       */
      constructor(...given: [number?]) {
        super(given.length > 0 ? given[0]! : now());
      }
      static override now = now;
    },
  );
  onTestFinished(() => void vi.unstubAllGlobals());
  return (milliseconds) => void (ahead += milliseconds);
}

/** The sync client pauses for five seconds after a failure: days of them would take as long. */
function retryAtOnce(): void {
  // Taken before the spy is set, as the replacement has to call the real method.
  const { connect } = PowerSyncDatabase.prototype;
  vi.spyOn(PowerSyncDatabase.prototype, 'connect').mockImplementation(function (this: PowerSyncDatabase, ...given) {
    return connect.call(this, given[0], { ...(given[1] as object), retryDelayMs: 50 });
  });
}

/** Opens its replica; whoever works there is `person`. */
class Computer {
  /**
   * Made once for each computer and used again by `restart`, so a reopened replica finds the files
   * that the one before it left, uploads still waiting included.
   */
  readonly #folder = temporaryFolder();
  readonly #service: RunningService;
  /**
   * The first in the list is the one at the desk; `changePerson` moves them round.
   */
  readonly #people: Person[];
  #replica!: Replica;
  /**
   * Issued at 0, so the first use of `token` fetches a real one.
   */
  #token = { text: '', issued: 0 };

  constructor(service: RunningService, userIds: readonly string[]) {
    this.#service = service;
    this.#people = userIds.map((userId) => ({ userId, session: null }));
    this.#open();
    // Looks the replica up when the test ends, so it closes the one that is open then and not the
    // first.
    onTestFinished(() => this.#replica.close());
  }

  get person(): Person {
    return this.#people[0]!;
  }

  get token(): string {
    // Age is measured on the moved clock: a night of 8 to 20 hours in `liveThrough` is enough to
    // make the desk fetch a new token.
    if (Date.now() - this.#token.issued > 8 * HOUR_MS)
      this.#token = { text: this.#service.identity.open(this.person.userId).accessToken, issued: Date.now() };
    return this.#token.text;
  }

  #open(): void {
    this.#replica = new Replica({
      powerSyncUrl: this.#service.address,
      apiUrl: this.#service.apiAddress,
      folder: this.#folder,
      version: '1.0.0-rc.20',
      upload: createUploadPass({ newUserPasswordPrefix: 'x' }),
      // `this.#replica` is read when the replica asks, not while it is being made, when the field
      // doesn't hold it yet.
      requestToken: () => void this.#replica.updateToken(this.token),
    });
    // Not awaited, and a failure is swallowed: the service may be down just now, and an unhandled
    // rejection would fail the whole run.
    this.#replica.connect(this.token).catch(() => {});
  }

  async restart(): Promise<void> {
    // Closed first, because the new replica works in the same folder.
    await this.#replica.close();
    this.#open();
  }

  /**
   * The order matters: the old connection ends, the next person moves to the front, and the token
   * is marked as expired, so that the one read for `connect` belongs to the new person.
   */
  async changePerson(): Promise<void> {
    await this.#replica.disconnect();
    this.#people.push(this.#people.shift()!);
    this.#token.issued = 0;
    this.#replica.connect(this.token).catch(() => {});
  }

  /**
   * Reads the computer's own copy, which may lag behind the service.
   */
  rows = (sql: string, ...params: SqlValue[]): Promise<SqlRow[]> => this.#replica.getAll(sql, params);

  /** What the window does from now on happens here. */
  async sitDown(): Promise<void> {
    // The app's services work through whichever adapter was registered last. So a desk has to sit
    // down before it acts, and again after a restart, because the adapter holds on to the replica
    // of this moment.
    await this.#replica.updateToken(this.token);
    const replica = this.#replica;
    // A failed query becomes an envelope with DB_ERROR instead of a rejection, which is the form
    // that callers of the adapter unwrap.
    const answer = <T>(work: Promise<T>) =>
      work.then(okResult, (error: unknown) => errorResult('DB_ERROR', errorMessageOr(error, '')));
    registerReplicaAdapter({
      query: (sql, params) => answer(replica.getAll(sql, params)),
      execute: (sql, params) => answer(replica.write([{ sql, params }])),
      executeBatch: (statements) => answer(replica.write(statements)),
    } as PowerSyncAdapter);
  }
}

async function openGym() {
  // Comes before the service starts, so that desks and service share one clock from the beginning.
  const passTime = takeOverClock();
  retryAtOnce();
  for (const method of ['log', 'info', 'warn', 'error'] as const)
    vi.spyOn(console, method).mockImplementation(() => {});
  const service = await startTestService();
  const { store } = service;
  const branchId = String(store.get('SELECT id FROM "BRANCHES" ORDER BY name')!.id);
  const manager = await signIn(service, 'gerencia@animo.example');
  const [cashier, owner] = ['caja@animo.example', 'direccion@animo.example'].map((email) =>
    String(store.get('SELECT id FROM "USERS" WHERE email = ?', email)!.id),
  );
  // The record goes in through the service's own interface. Anything but a 201 stops the test
  // here, before a missing product could look like a wrong sum later.
  const add = async (route: string, record: object) => {
    const id = randomUUID();
    expect((await manager.call(`POST ${route}`, { id, ...record })).status).toBe(201);
    return id;
  };
  const categoryId = await add('/product-categories', { name: 'Barra' });
  const shelf: { id: string; price: number; left: number }[] = [];
  // Prices that are awkward to add up: a single cent, and one with half a cent (1234.565), so that
  // rounding has to agree everywhere.
  for (const price of [0.01, 33.33, 1234.565, 50.1, 148.7]) {
    const product = { categoryId, name: `De ${price}`, sku: String(price), salePrice: price, currentStock: 1000 };
    shelf.push({ id: await add('/products', product), price, left: 1000 });
  }
  const plans: { id: string; price: number; days: number }[] = [];
  for (const [price, days] of [
    [549.9, 30],
    [199.99, 7],
    [90.5, 1],
  ] as const)
    plans.push({ id: await add('/memberships', { name: `${days} días`, price, durationDays: days }), price, days });
  const buyers = Array.from({ length: 3 }, () => randomUUID());
  for (const newUserId of buyers)
    await add('/members', { newUserId, firstName: 'Ximena', lastName: 'Robles', joinDate: todayInZone(ZONE) });

  // Two people take turns at the first computer, beginning with the owner; the manager has the
  // second alone.
  const shared = new Computer(service, [owner!, cashier!]);
  const back = new Computer(service, [manager.userId]);
  const sales = new Map<string, Sale>();
  const drawers = new Map<string, Drawer>();
  return { passTime, service, store, branchId, cashier, shelf, plans, buyers, shared, back, sales, drawers };
}

type Gym = Awaited<ReturnType<typeof openGym>>;

/** What a person at a desk can do next. */
function actionsOf({ service, store, branchId, cashier, shelf, plans, buyers, sales, drawers }: Gym, random: Random) {
  // Gives the session in which the person at the desk works: opens one if there is none and
  // resumes a paused one. Each action that moves money goes through here first.
  async function openDrawer({ person }: Computer): Promise<string> {
    if (!person.session) {
      // In cents: 50_010 is an opening balance of 500.10.
      const cash = random.pick([0, 50_010, 33_333]);
      const input = { registerId: 'MAIN-REGISTER', userId: person.userId, branchId, openingBalance: fromCents(cash) };
      person.session = unwrapApiResponse(await sessions.open(input), '').data!.id;
      drawers.set(person.session, { owner: person.userId, cash, returned: 0, status: 'OPEN' });
    }
    const drawer = drawers.get(person.session)!;
    if (drawer.status === 'PAUSED') unwrapApiResponse(await sessions.resume(person.session), '');
    drawer.status = 'OPEN';
    return person.session;
  }

  // Card and transfer payments are remembered with the sale but leave the drawer's cash alone.
  function book(sale: Sale, payment: Payment): void {
    sale.payments.push(payment);
    if (payment.method === 'CASH') drawers.get(payment.session)!.cash += payment.cents;
  }

  const taxed = (item: CartItem): CartItem => {
    const taxRate = random.pick([0, 0.08, 0.16]);
    return { ...item, taxRate, taxable: taxRate > 0 };
  };

  function fillCart(buyer: string | null): CartItem[] {
    // Shuffled and then cut, so no product stands in the cart twice; more than one of it comes
    // from the quantity.
    const goods = random.shuffled(shelf).slice(0, random.int(1, 4));
    const items = goods.map(({ id, price }) =>
      withQuantity(taxed({ ...topupCartItem(price), id, itemType: 'PRODUCT' }), random.int(1, 3)),
    );
    // Without a buyer there is nobody to give a membership to, so at most a top-up joins the
    // goods.
    if (!buyer) return random.chance(0.2) ? [...items, topupCartItem(33.33)] : items;
    const { id: membershipId, price, days: durationDays } = random.pick(plans);
    const membershipData = { membershipId, membershipName: 'Plan', durationDays };
    const membership = taxed({ ...topupCartItem(price), itemType: 'MEMBERSHIP', membershipData });
    const inscription = taxed({ ...topupCartItem(400), itemType: 'INSCRIPTION' });
    return [...items, withQuantity(membership, random.int(1, 3)), ...(random.chance(0.3) ? [inscription] : [])];
  }

  async function sell(desk: Computer, isPending: boolean): Promise<void> {
    const session = await openDrawer(desk);
    // A pending sale needs somebody who owes it, so it gets a buyer in any case. Its cart is still
    // filled as if there were none, which keeps memberships out, and the filter below drops
    // top-ups.
    const buyer = isPending || random.chance(0.5) ? random.pick(buyers) : null;
    const items = fillCart(isPending ? null : buyer).filter(({ itemType }) => !isPending || itemType !== 'TOPUP');
    const totals = computeCartTotals(items, random.chance(0.2) ? 5.55 : 0);
    const total = toCents(totals.total);
    // A pending sale is paid at most up to one cent below its total, so that something stays owed;
    // `Math.max` covers a total of zero.
    const byCard = random.chance(0.4) ? random.int(0, isPending ? Math.max(0, total - 1) : total) : 0;
    const inCash = isPending ? 0 : total - byCard;
    // What stays with the gym. A pending sale without card money still carries a cash payment of
    // 0. Cash handed over is rounded up to steps of 5,000 cents: for 12,345 kept the customer
    // gives 15,000, and the 2,655 of change must not show up in the drawer.
    const kept = [
      ...(byCard > 0 ? [{ method: random.pick(['CARD', 'TRANSFER'] as const), cents: byCard }] : []),
      ...(inCash > 0 || (isPending && byCard === 0) ? [{ method: 'CASH' as const, cents: inCash }] : []),
    ];
    // Cash is handed over in whole notes.
    const payments = kept.map(({ method, cents }) => ({
      method,
      amount: fromCents(method === 'CASH' ? Math.ceil(cents / 5000) * 5000 : cents),
    }));
    const { userId: cashierUserId } = desk.person;
    const request = { branchId, sessionId: session, cashierUserId, userId: buyer, items, totals, payments };
    const status = isPending ? 'PENDING' : 'COMPLETED';
    // A refused sale throws here, before anything is written down, so the expectations hold only
    // sales that were really made.
    const { id } = unwrapApiResponse(await salesLocalWriter.create({ ...request, status }), '').data;

    // One entry for each unit: two units of a plan of 7 days give two periods of 7 days, to be
    // used one after the other.
    const periods = items.flatMap(({ membershipData, quantity }) =>
      membershipData
        ? Array.from({ length: quantity }, () => ({
            days: membershipData.durationDays,
            boughtOn: todayInZone(ZONE),
          }))
        : [],
    );
    // Payments start empty because `book` adds them one by one and moves the drawer's cash with
    // each.
    const sale: Sale = { seller: cashierUserId, total, buyer, payments: [], periods, goods: items, isCancelled: false };
    sales.set(id, sale);
    for (const payment of kept) book(sale, { ...payment, session });
    // Only items whose id is that of a product on the shelf take stock.
    for (const product of shelf) for (const item of items) if (item.id === product.id) product.left -= item.quantity;
  }

  async function payOnAccount(desk: Computer): Promise<void> {
    // Asks the desk's own copy, so a debt that another computer has just settled may still be
    // offered here.
    const owed = await desk.rows(
      `SELECT id, remaining_amount FROM sales WHERE status <> 'CANCELLED' AND remaining_amount > 0 ORDER BY created_at`,
    );
    if (owed.length === 0) return;
    const session = await openDrawer(desk);
    const { id: saleId, remaining_amount } = random.pick(owed) as { id: string; remaining_amount: number };
    const cents = random.chance(0.5) ? toCents(remaining_amount) : random.int(1, toCents(remaining_amount));
    const method = random.pick(METHODS);
    const { userId: receivedById } = desk.person;
    const input = { saleId, amount: fromCents(cents), paymentMethod: method, sessionId: session, receivedById };
    const answer = await salePaymentsLocalRecorder.create(input);
    if (!answer.success && answer.error.message === SALE_GONE) {
      // After a change of shift the sync takes a colleague's sales away from the cashier, at any moment.
      expect(receivedById).toBe(cashier);
      expect(sales.get(saleId)!.seller).not.toBe(cashier);
      return;
    }
    const { id } = unwrapApiResponse(answer, '').data;
    // Remembered with its id, by which `cancel` finds out whether the service reversed it.
    book(sales.get(saleId)!, { id, method, cents, session });
  }

  async function cancel(desk: Computer): Promise<void> {
    const known = await desk.rows(
      `SELECT id FROM sales WHERE status <> 'CANCELLED' AND folio IS NOT NULL ORDER BY created_at`,
    );
    // Cash goes back from the drawer of whoever cancels, which need not be the one that took it
    // in.
    const drawer = drawers.get(await openDrawer(desk))!;
    // A drawer can't return more cash than it holds.
    const returnable = known.filter(({ id }) =>
      sales.get(String(id))!.payments.every(({ method, cents }) => method !== 'CASH' || cents <= drawer.cash),
    );
    if (returnable.length === 0) return;
    const id = String(random.pick(returnable).id);
    const sale = sales.get(id)!;
    const headers = { Authorization: `Bearer ${desk.token}`, 'X-Client-Version': '1', 'Idempotency-Key': randomUUID() };
    // Sends the request with this desk's token. The idempotency key is made once for each
    // cancellation, outside this function, so a second try repeats the same key. A broken
    // connection counts as a failure like a refused answer.
    vi.spyOn(salesRemoteService, 'cancel').mockImplementation(async () => {
      const request = { method: 'POST', headers, body: '{}' };
      const answer = await fetch(`${service.apiAddress}/sales/${id}/cancel`, request).catch(() => null);
      if (answer?.ok) return okResult(null);
      return { success: false, data: null, error: { code: String(answer?.status), message: '' } };
    });
    // Without a response the user tries again.
    if (!(await cancelSale({ id })).success) await cancelSale({ id });
    // The service's database decides, not the answer, which may have been lost after the work was
    // done. A sale already marked as cancelled ends here too, as a copy that lags behind can offer
    // it again and its cash would be returned twice.
    if (sale.isCancelled || store.get('SELECT status FROM sales WHERE id = ?', id)!.status !== 'CANCELLED') return;
    sale.isCancelled = true;
    const reversed = store.all('SELECT id FROM sale_payments WHERE sale_id = ? AND is_reversal = 1', id);
    // Payments made with the sale have no id and count as reversed; later ones only if the service
    // marked them so.
    for (const payment of sale.payments)
      payment.isReversed = !payment.id || reversed.some((row) => row.id === payment.id);
    const returned = sale.payments.find(
      ({ method, cents, isReversed }) => isReversed && method === 'CASH' && cents > 0,
    );
    // With 50,010 in the drawer and 6,000 to give back, `cash` falls to 44,010 and `returned`
    // grows by 6,000.
    drawer.cash -= returned?.cents ?? 0;
    drawer.returned += returned?.cents ?? 0;
    for (const product of shelf)
      for (const item of sale.goods) if (item.id === product.id) product.left += item.quantity;
  }

  // Does nothing unless the person's drawer is open, so a paused one isn't closed from here before
  // it has been resumed.
  async function leaveDrawer({ person }: Computer, isForGood: boolean): Promise<void> {
    const drawer = drawers.get(person.session ?? '');
    if (drawer?.status !== 'OPEN') return;
    // The count is exactly what lies in the drawer, which is why `compareDrawers` expects a
    // difference of 0 for closed sessions.
    const count = { actualClosingBalance: fromCents(drawer.cash) };
    unwrapApiResponse(await (isForGood ? sessions.close(person.session!, count) : sessions.pause(person.session!)), '');
    drawer.status = isForGood ? 'CLOSED' : 'PAUSED';
    if (isForGood) person.session = null;
  }

  return { sell, payOnAccount, cancel, leaveDrawer };
}

/**
 * A fault and a route are drawn separately, so each fault can meet each of the routes below.
 */
const FAULTS = [{ dropAnswer: true }, { refuse: 503 }, { refuse: 401 }, { refuse: 500 }, { delayMs: 300 }];
const FAULTY_ROUTES = [
  'POST /sales',
  'POST /sales/:id/cancel',
  'POST /sale-payments',
  'POST /cash-register-sessions/open',
  'POST /cash-register-sessions/:id/close',
  'POST /cash-register-sessions/:id/pause',
];

async function liveThrough(gym: Gym, seed: number, steps: number): Promise<void> {
  const { passTime, service, shared, back } = gym;
  // A cancellation goes straight to the service, so it is left out while either part of it is
  // down. Sales and payments go on, as they are written to the desk's copy first.
  let isUp = true;
  // Seed 7 draws from 7000 to 7079 in 80 steps. Seeds share no numbers as long as the steps stay
  // below 1000.
  for (let step = 0; step < steps; step++) {
    // Chance of its own, so that a step falls the same way however fast the ones before it were.
    const random = new Random(seed * 1000 + step);
    const { sell, payOnAccount, cancel, leaveDrawer } = actionsOf(gym, random);
    const desk = random.pick([shared, back]);
    // The weights are relative and add up to 42.5, so a paid sale falls on 10 of 42.5 draws. A
    // choice only describes the act; it runs further down, once the desk is ready.
    const act = random.weighted<() => unknown>([
      [() => sell(desk, false), 10],
      [() => sell(desk, true), 4],
      [() => payOnAccount(desk), 5],
      [() => isUp && cancel(desk), 6],
      [() => leaveDrawer(desk, true), 4],
      [() => leaveDrawer(desk, false), 1],
      [() => desk.restart(), 1],
      [() => shared.changePerson(), 1],
      [() => passTime(random.int(8, 20) * HOUR_MS), 0.5],
      [() => pause(random.int(10, 100)), 2],
      [() => service.next({ route: random.pick(FAULTY_ROUTES), ...random.pick(FAULTS) }), 4],
      [
        () => {
          // Each half fails by itself: both are up in about 0.7 × 0.7 = 49 of 100 draws.
          const [restUp, syncUp] = [random.chance(0.7), random.chance(0.7)];
          isUp = restUp && syncUp;
          service.set({ restUp, syncUp });
        },
        4,
      ],
    ]);
    passTime(random.int(1, 1200) * 1000);
    // After the clock has moved, so that a token that has just become too old is replaced before
    // the act.
    await desk.sitDown();
    // Whoever comes back to a computer that a colleague used waits for their own rows.
    const { session } = desk.person;
    const own = session ? await desk.rows('SELECT 1 FROM cash_register_sessions WHERE id = ?', session) : [];
    if (!session || own.length > 0) await act();
    else await pause(20);
  }
  // Whatever the last draw left switched off comes back, or the uploads that the test waits for
  // could not finish.
  service.set({ restUp: true, syncUp: true });
}

/**
 * Sorts a copy by id as text; both sides of a comparison pass through it, so the order of rows
 * plays no part.
 */
const byId = <T extends { id: unknown }>(rows: readonly T[]) =>
  rows.toSorted((a, b) => (String(a.id) < String(b.id) ? -1 : 1));

/** What the books say of each sale, and what they should. */
function compareSales({ store, sales, shelf }: Gym): void {
  const booked = store.all<
    Record<'id' | 'status', string> & Record<'total' | 'paid_amount' | 'remaining_amount', number>
  >('SELECT id, status, total, paid_amount, remaining_amount FROM sales');
  const lines = `SELECT sale_id AS id, ROUND(SUM(d.total) * 100) AS total, ROUND(SUM(d.tax_amount) * 100) AS tax,
    ROUND(s.vat * 100) AS vat, ROUND((s.subtotal_taxed + s.subtotal_exempt + s.vat) * 100) AS parts
    FROM sale_details d JOIN sales s ON s.id = d.sale_id GROUP BY sale_id`;
  // The tax of a sale's lines must add up to its VAT, and taxed, exempt and VAT together to the
  // sum of the lines.
  for (const { total, tax, vat, parts } of store.all(lines)) expect([tax, parts]).toEqual([vat, total]);
  const totals = new Map(store.all(lines).map(({ id, total }) => [id, total]));
  expect(
    byId(booked).map(({ id, status, ...sale }) => ({
      id,
      isCancelled: status === 'CANCELLED',
      total: toCents(sale.total),
      lines: totals.get(id),
      paid: toCents(sale.paid_amount),
      owed: toCents(sale.remaining_amount),
    })),
  ).toEqual(
    byId([...sales].map(([id, sale]) => ({ id, ...sale }))).map(({ id, total, payments, isCancelled }) => {
      const paid = sumCents(payments.map(({ cents, isReversed }) => (isReversed ? 0 : cents)));
      // With a total of 10,000 and 4,000 paid, 6,000 are owed. Reversed payments count as nothing,
      // and a cancelled sale owes nothing.
      return { id, isCancelled, total, lines: total, paid, owed: isCancelled ? 0 : Math.max(0, total - paid) };
    }),
  );
  // COUNT(DISTINCT) skips nulls, so a sale without a folio fails here just as two with the same
  // one do.
  expect(store.get('SELECT COUNT(DISTINCT folio) AS folios FROM sales')).toEqual({ folios: sales.size });
  expect(byId(store.all<{ id: string }>('SELECT id, current_stock AS "left" FROM products'))).toEqual(
    byId(shelf.map(({ id, left }) => ({ id, left }))),
  );
}

/** The server's cut, the cashier's figures and the report of the period, against what lies in the drawers. */
async function compareDrawers({ store, branchId, sales, drawers, back }: Gym): Promise<void> {
  // The reports below read through the registered adapter, so the manager's desk has to be the
  // current one.
  await back.sitDown();
  const today = todayInZone(ZONE);
  const span = { dateFrom: addDaysToDay(today, -60), dateTo: addDaysToDay(today, 1), branchId, timeZone: ZONE };
  const report = await loadCashSessionsRangeSummary(span);
  const taken = (method: PaymentMethod) =>
    sumCents(
      [...sales.values()].flatMap(({ payments }) =>
        // Reversed cash came in all the same, and left as a return.
        payments.map((one) => (one.method === method && (method === 'CASH' || !one.isReversed) ? one.cents : 0)),
      ),
    );
  for (const method of METHODS) expect(toCents(report.financials.byPaymentMethod[method].income)).toBe(taken(method));
  expect(toCents(report.cashDrawer.totalReturns)).toBe(sumCents([...drawers.values()].map(({ returned }) => returned)));
  expect(report.sessionsList).toHaveLength(drawers.size);

  for (const [id, { status, cash }] of drawers) {
    const { cashDrawer } = await loadCashSessionDaySummary(id, ZONE);
    // The report keeps apart the money that moved after the signature; only together with it does
    // the expected cash match what lies in the drawer.
    const { expectedCash, inflowsAfterSignature, outflowsAfterSignature, discrepancy } = report.sessionsList.find(
      (session) => session.id === id,
    )!.cashDrawer;
    expect({
      ...store.get(
        'SELECT status, COALESCE(adjusted_discrepancy, discrepancy) AS difference FROM cash_register_sessions WHERE id = ?',
        id,
      ),
      summary: toCents(cashDrawer.expectedCash),
      report: toCents(expectedCash) + toCents(inflowsAfterSignature) - toCents(outflowsAfterSignature),
      discrepancy,
    }).toEqual({
      status,
      difference: status === 'CLOSED' ? 0 : null,
      summary: cash,
      report: cash,
      discrepancy: status === 'CLOSED' ? 0 : null,
    });
  }
}

/** Each membership sold counts once, after the one before it. */
function compareMemberships({ store, sales, buyers }: Gym): void {
  for (const buyer of buyers) {
    // The map keeps the order of sale, on which the chain of periods below relies.
    const bought = [...sales.values()].filter((sale) => sale.buyer === buyer && sale.periods.length > 0);
    const periods = store.all<Record<'start_date' | 'expiration_date', string>>(
      `SELECT start_date, expiration_date FROM "MEMBERSHIP_HISTORY" WHERE user_id = ? AND status <> 'CANCELLED'
       ORDER BY start_date`,
      buyer,
    );
    const standing = bought.filter(({ isCancelled }) => !isCancelled).flatMap((sale) => sale.periods);
    expect(periods).toHaveLength(standing.length);
    for (const [at, { start_date }] of periods.entries())
      expect(start_date > (periods[at - 1]?.expiration_date ?? '')).toBe(true);
    // What a cancellation in between moves is told elsewhere.
    if (standing.length === 0 || bought.some(({ isCancelled }) => isCancelled)) continue;
    // Works the last day out anew: 7 days bought on day 1 end on day 8; a second such period
    // starts on day 9 and ends on day 16. If the earlier one has already run out, the next starts
    // on the day of purchase.
    let end = '';
    for (const { days, boughtOn } of standing)
      end = addDaysToDay(end >= boughtOn ? addDaysToDay(end, 1) : boughtOn, days);
    expect(periods.at(-1)!.expiration_date).toBe(end);
  }
}

/**
 * Of these tables the manager's copy must hold the same rows as the service, column by column.
 */
const MONEY_TABLES = [
  'sales',
  'sale_details',
  'sale_payments',
  'cash_register_sessions',
  'cash_register_transactions',
  'members',
  'MEMBERSHIP_HISTORY',
  'products',
];
/** The desk's own notes on its uploads. */
const OWN_COLUMNS = { is_synced: 0, pending_workflow_action: 0, pending_workflow_payload: 0 };

test.each([7, 10, 12])('whatever happens, no peso is lost or there twice: seed %i', async (seed) => {
  const gym = await openGym();
  const { store, shared, back } = gym;
  await liveThrough(gym, seed, 80);
  for (const desk of [shared, back]) {
    await desk.sitDown();
    // Comparing makes sense only once no upload is waiting. The table of dead letters must be
    // empty as well, since an upload that was given up would also leave the queue.
    await soon(
      async () => expect(await desk.rows('SELECT COUNT(*) AS waiting FROM ps_crud')).toEqual([{ waiting: 0 }]),
      30_000,
    );
    expect(await desk.rows('SELECT error_message, ops_json FROM upload_dead_letters')).toEqual([]);
  }
  for (const table of MONEY_TABLES)
    await soon(async () => {
      const here = (await back.rows(`SELECT * FROM ${table}`)) as (SqlRow & { id: string })[];
      const there = new Map(store.all(`SELECT * FROM ${table}`).map((row) => [row.id, asSynced(table, row)]));
      // Checks the number of rows first, since the loop below looks only at rows that the desk has
      // and would not notice one that never arrived.
      expect(here).toHaveLength(there.size);
      for (const row of here)
        expect({ ...there.get(row.id), ...OWN_COLUMNS }).toMatchObject({ ...row, ...OWN_COLUMNS });
    });
  compareSales(gym);
  compareMemberships(gym);
  await compareDrawers(gym);
});
