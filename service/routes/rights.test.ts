/*
 * Checks who may call which route, and what a refused or repeated call may change or reveal. The
 * first tests sweep the whole route table as a caller without a session, without rights or with
 * only the member role, and compare what was reached with the two lists below. The later ones send
 * specific requests as different roles to records that the top-level calls create first. Tests
 * share one gym and store, so those records must be in place before the tests that aim at them.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { accessIndex } from '@/common/access/access-tree';
import { classEnrollments, classSessions } from '@main/powersync/tables/schedule.tables';
import { users } from '@main/powersync/tables/users.tables';
import { accessOf, hasRight } from '../core/rights';
import { matchRoute } from '../core/routes';
import { cashPayment, drawerBody, memberBody, movementBody, now, saleBody } from '../testing/request-bodies';
import { callOpen, type Answer, type SignedIn } from '../testing/rest-client';
import { startTestGym } from '../testing/test-gym';
import { routes } from './all-routes';

const { service, store, as, withGrants, dropsOf } = await startTestGym();
/**
 * The owner prepares the records that the other roles then try to reach.
 */
const owner = as('owner');

/** Add a route here only if someone without any right should be able to call it. */
const OPEN_TO_ALL_STAFF = [
  // What has already happened, and may be uploaded under the next user.
  'POST /sales',
  'POST /sale-payments',
  'POST /cash-register-sessions/open',
  'POST /cash-register-sessions/:id/pause',
  'POST /cash-register-sessions/:id/resume',
  'POST /cash-register-sessions/:id/close',
  'POST /cash-register-transactions',
  'POST /cash-register/payroll-payouts',
  'POST /members',
  'POST /users',
  'POST /corporate-agreement-members',
  'PATCH /members/:id/control-de-acceso',
  'POST /gym-access-logs',
  'POST /employee-attendance/clock-in',
  'POST /employee-attendance/:id/clock-out',
  'POST /inventory-counts',
  'POST /gym-challenges/winners/:id/redeem',
  'POST /task-instances',
  'PATCH /task-instances/:id',
  'POST /sync-telemetry/drops',
  // Their handlers decide: a price change is saved without the price, and a batch may only be closed.
  'PATCH /product-batches/:id',
  'PATCH /products/:id',
  'PATCH /lockers/:id',
  // The user's own password, and reads of what every replica has.
  'POST /auth/change-password',
  'GET /users/check-email/:email',
  'GET /users/check-phone/:phone',
  'GET /members/:id/access-stats',
  'POST /storage/presigned-download-url',
  // Reception's screen says whether the member app takes the automatic notices.
  'GET /gym-announcements/automatic-notices',
];

/**
 * The sweeps send these without a body and count an answer of 401 or 403 as a refusal, so each of
 * them must answer with something else even then.
 */
const PUBLIC = [
  'GET /health',
  'GET /health/ping',
  // The signing page, whose link is its permission.
  'POST /member-documents/signing/open',
  'POST /member-documents/signing/sign',
  ...['login', 'refresh', 'validate', 'logout'].map((step) => `POST /auth/${step}`),
];

/** Calls every route, and returns those that answer with another status than `refusal`. */
async function routesNotRefused(refusal: number, call: (route: string) => Promise<Answer>) {
  const reached: string[] = [];
  // Each parameter becomes a random id, so "/sales/:id/cancel" is called for a sale that doesn't
  // exist. A 400 or 404 therefore counts as reached: the caller got past the check of rights.
  for (const { name } of routes)
    if ((await call(name.replaceAll(/:\w+/g, randomUUID()))).status !== refusal) reached.push(name);
  // Sorted, as the expected lists are, so the order in which routes are registered doesn't matter.
  return reached.toSorted();
}

test('without a session only the public routes answer', async () => {
  expect(await routesNotRefused(401, (route) => callOpen(service, route))).toEqual(PUBLIC.toSorted());
});

test('a staff member without rights is refused on every route but those that are open to all staff', async () => {
  // Equality works in both directions: a new route without a right fails here, and so does an
  // entry whose route has since been given one.
  expect(await routesNotRefused(403, withGrants().call)).toEqual([...PUBLIC, ...OPEN_TO_ALL_STAFF].toSorted());
});

test('an account that is left with only the member role is signed out on all of them, so that uploads wait', async () => {
  // The session starts while the account is still staff. The role is then replaced directly in the
  // store, so the same tokens are used afterwards.
  const former = withGrants('sales.pos', 'sales.pos.checkout');
  store.run(
    `UPDATE user_roles SET role_id = (SELECT id FROM "ROLES" WHERE key = 'member') WHERE user_id = ?`,
    former.userId,
  );
  // The answer must be 401 and not 403, also on the routes that are open to all staff.
  expect(await routesNotRefused(401, former.call)).toEqual(PUBLIC.toSorted());
  // The refresh token must fail too, or the account could get itself a new session.
  expect((await callOpen(service, 'POST /auth/refresh', { refreshToken: former.refreshToken })).status).toBe(401);
});

test('a role with a single action may call the routes that the help of that action names', () => {
  const [checked, refused]: [string[], string[]] = [[], []];
  // Help texts name routes as a method and a path, such as "POST /sales/:id/cancel"; each match is
  // one route that the action promises.
  for (const { key, parent, def } of accessIndex.nodes.values())
    for (const [, method, path] of def.help?.matchAll(/(GET|POST|PUT|PATCH|DELETE) (\/[\w/:-]+)/g) ?? []) {
      const route = matchRoute(routes, method!, path!)?.route;
      // "/lockers/bulk" also matches "/lockers/:id", while the backend doesn't have it.
      if (route?.name !== `${method} ${path}` || route.right === 'public') continue;
      // A fresh user gets just the action and the screen it belongs to, so a right borrowed from
      // some other action would show up as refused.
      const access = accessOf(store, withGrants(parent!, key).userId);
      (hasRight(access, route.right) ? checked : refused).push(`${key}: ${route.name}`);
    }
  // Comparing the list and not a flag makes a failure name every action and route at fault.
  expect(refused).toEqual([]);
  // Without this the test would also pass if the pattern matched nothing, since no route would
  // then be refused.
  expect(checked).toContain('sales.day_sales.cancel_sale: POST /sales/:id/cancel');
});

test('a right that is taken away or given holds from the next request on', async () => {
  const user = withGrants('resources.inventory', 'resources.inventory.suppliers.create');
  const addSupplier = () => user.call('POST /suppliers', { id: randomUUID(), name: 'Hielo' });
  // Switches every permission of this user's role directly in the store; the user keeps the same
  // session throughout.
  const setActive = (active: number) =>
    store.run('UPDATE role_permissions SET is_active = ? WHERE role_id = ?', active, user.roleId);
  // The right is taken away before the first request, and the 403 must name the permission that is
  // missing.
  setActive(0);
  expect(await addSupplier()).toEqual({
    status: 403,
    body: { message: 'Se requiere el permiso de Inventario (creación).', code: 'FORBIDDEN' },
  });
  setActive(1);
  expect((await addSupplier()).status).toBe(201);
});

test('an upload whose answer was lost is answered again under the next user, who has no right to it', async () => {
  const supplier = { id: randomUUID(), name: 'Aguas' };
  // Both calls carry the same third argument and the same body. The trainer must get the owner's
  // answer, status included, and not a refusal.
  const first = await owner.call('POST /suppliers', supplier, 'lost');
  expect(await as('trainer').call('POST /suppliers', supplier, 'lost')).toEqual(first);
});

/**
 * The drawer comes first because the sale, its payment and the movement refer to its id, and it is
 * closed last. The count agrees with the books: 500 at opening, plus 90 from the sale, minus 40
 * taken out, is 550.
 */
const drawer = drawerBody(owner);
const payment = cashPayment(90, drawer.id);
const sale = saleBody(90, [payment], { sessionId: drawer.id });
const movement = movementBody(drawer.id, 'CASH_OUT', 40);
await owner.call('POST /cash-register-sessions/open', drawer);
await owner.call('POST /sales', sale);
await owner.call('POST /cash-register-transactions', movement);
await owner.call(`POST /cash-register-sessions/${drawer.id}/close`, { actualClosingBalance: 550 });

const category = { id: randomUUID(), name: 'Bebidas' };
/**
 * The category is created before the product that names it. The price of 18 is sent again later as
 * an unchanged value.
 */
const product = { id: randomUUID(), categoryId: category.id, name: 'Agua', sku: 'A-1', salePrice: 18 };
const locker = { id: randomUUID(), branchId: owner.branchId, number: '1', size: 'SMALL' };
await owner.call('POST /product-categories', category);
await owner.call('POST /products', product);
await owner.call('POST /lockers', locker);
await owner.call('POST /attendance-config', { autoClockOutAfterHours: 12 });

const password = 'la-de-otro-1';
/**
 * Lacks a userId on purpose: each use adds the person who is to become a member.
 */
const ownerAsMember = { id: randomUUID(), joinDate: '2026-01-02' };

/**
 * The targets exist, so a refusal is about the change itself. Several attempts send a known id to
 * a creating route, which must not overwrite the stored record.
 */
const ATTEMPTS: [what: string, route: string, body?: object][] = [
  ['delete the owner', `DELETE /users/${owner.userId}`],
  ['deactivate the owner', `PATCH /users/${owner.userId}`, { isActive: false }],
  ["change the owner's e-mail", `PATCH /users/${owner.userId}`, { email: 'otro@animo.example' }],
  [
    'change it by making the owner a member',
    'POST /members',
    { ...ownerAsMember, userId: owner.userId, email: 'tercero@animo.example' },
  ],
  [
    "set the owner's password by creating the same user",
    'POST /users',
    { id: owner.userId, name: 'A', lastName: 'B', password },
  ],
  ['create a user with a role', 'POST /users', { name: 'A', lastName: 'B', password, roleIds: ['gym_admin'] }],
  ["change a sale's total", `PATCH /sales/${sale.id}`, { total: 1, subtotal: 1 }],
  ['change it by sending the sale again', 'POST /sales', saleBody(1, [cashPayment(1)], { id: sale.id })],
  ['cancel a sale by its status', `PATCH /sales/${sale.id}`, { status: 'CANCELLED' }],
  ['change a payment', `PATCH /sale-payments/${payment.id}`, { amount: 1 }],
  ['delete a payment', `DELETE /sale-payments/${payment.id}`],
  ['add a negative payment', 'POST /sale-payments', { ...cashPayment(-90, drawer.id), saleId: sale.id }],
  ['delete a cut', `DELETE /cash-register-sessions/${drawer.id}`],
  ["change a cut's opening balance", `PATCH /cash-register-sessions/${drawer.id}`, { openingBalance: 1 }],
  [
    'close a cut again with another count',
    `POST /cash-register-sessions/${drawer.id}/close`,
    { actualClosingBalance: 1 },
  ],
  ['reopen a cut', `POST /cash-register-sessions/${drawer.id}/resume`, {}],
  ['change a movement', `PATCH /cash-register-transactions/${movement.id}`, { amount: 1 }],
  ['delete a movement', `DELETE /cash-register-transactions/${movement.id}`],
];

/**
 * Whole rows are read anew on each call, so a change in any column of these tables shows, also one
 * beside the record that was aimed at.
 */
const records = () =>
  [
    'USERS',
    'USER_CREDENTIALS',
    'user_roles',
    'sales',
    'sale_payments',
    'cash_register_sessions',
    'cash_register_transactions',
  ].map((table) => store.all(`SELECT * FROM "${table}"`));

test.for(ATTEMPTS)('neither the trainer nor a cashier can %s', async ([, route, body]) => {
  // Read once before the loop, so each role is compared with the state before the first attempt.
  const before = records();
  // A 201 is accepted because a repeated upload may be answered with the stored record; the
  // comparison of rows then proves that nothing changed. A 200 is not accepted, so a change that
  // went through fails at the status already.
  for (const role of ['trainer', 'cashier', 'receptionist'] as const) {
    // A 404 would mean that the attempt misses its target.
    expect([201, 400, 403, 409]).toContain((await as(role).call(route, body)).status);
    expect(records()).toEqual(before);
  }
});

/**
 * A second branch of the test gym, needed for moving a user.
 */
const otherBranchId = store.get('SELECT id FROM "BRANCHES" WHERE id <> ?', owner.branchId)!.id;
const statusOf = async (user: SignedIn, route: string, body: object = {}) => (await user.call(route, body)).status;

test.for([
  ['deactivate a product', `PATCH /products/${product.id}`, { isActive: false }],
  ['rename a product, sending its price unchanged', `PATCH /products/${product.id}`, { name: 'X', salePrice: 18 }],
  ['renumber a locker', `PATCH /lockers/${locker.id}`, { number: '2' }],
  ["change the time clock's settings", 'POST /attendance-config', { autoClockOutAfterHours: 23 }],
] as const)('the manager may %s, and the trainer may not', async ([, route, body]) => {
  // The trainer goes first, while the record still has its old values. The product and locker
  // routes are open to all staff, so there the 403 comes from the handler.
  expect(await statusOf(as('trainer'), route, body)).toBe(403);
  expect(await statusOf(as('manager'), route, body)).toBeLessThan(300);
});

test.for([
  ['deletes', (id: string) => [`DELETE /users/${id}`]],
  ['deactivates', (id: string) => [`PATCH /users/${id}`, { isActive: false }]],
  ['moves to another branch', (id: string) => [`PATCH /users/${id}`, { branchId: otherBranchId }]],
  ['changes the e-mail of', (id: string) => [`PATCH /users/${id}`, { email: `${id}@animo.example` }]],
] as [string, (id: string) => [string, object?]][])(
  'nobody %s a user who holds more rights than they do',
  async ([, request]) => {
    // The request is built from an id, so the same change is aimed at three people. The manager
    // fails on the owner and the owner fails on support. The last call succeeds on a new user with
    // few rights, which shows that the refusals depend on the target and not on the request.
    const manager = as('manager');
    expect(await statusOf(manager, ...request(owner.userId))).toBe(403);
    expect(await statusOf(owner, ...request(as('support').userId))).toBe(403);
    expect(await statusOf(manager, ...request(withGrants('members').userId))).toBe(200);
  },
);

test("the manager corrects the owner's phone, but can't change their e-mail by making them a member", async () => {
  const manager = as('manager');
  const { email } = store.find(users, owner.userId)!;
  // The e-mail is sent along unchanged, which must not count as changing it.
  expect(await statusOf(manager, `PATCH /users/${owner.userId}`, { email, phone: '4421112233' })).toBe(200);
  const member = { ...ownerAsMember, userId: owner.userId, email: 'otro@animo.example' };
  // Creating a member for an existing user could write the e-mail by another way, so it has to
  // meet the same limit.
  expect(await statusOf(manager, 'POST /members', member)).toBe(403);
});

test.for([
  ['POST /sales', saleBody(1, [cashPayment(1)], { id: sale.id })],
  ['POST /sale-payments', { ...cashPayment(1), id: payment.id, saleId: sale.id }],
  ['POST /cash-register-transactions', { ...movement, amount: 1 }],
  ['POST /cash-register-sessions/open', { ...drawer, openingBalance: 1 }],
] as const)('%s with a known id shows the amounts only to those who may read them', async ([route, body]) => {
  // The comparison is exact: the trainer gets the id and no other field, so sending a known id
  // can't be used to read a sale or a drawer.
  expect((await as('trainer').call(route, body)).body).toEqual({ id: body.id });
  // The same request by the manager returns the stored record, with its creation time.
  expect((await as('manager').call(route, body)).body).toMatchObject({ id: body.id, createdAt: expect.any(String) });
});

test("resuming a colleague's open drawer doesn't show what it holds", async () => {
  const cashier = as('cashier');
  // A new drawer that stays open, since the shared one was closed above.
  const open = drawerBody(cashier);
  expect((await cashier.call('POST /cash-register-sessions/open', open)).body).toMatchObject({ openingBalance: 500 });
  // The cashier saw the opening balance of 500; the trainer's answer has only the id.
  expect((await as('trainer').call(`POST /cash-register-sessions/${open.id}/resume`, {})).body).toEqual({
    id: open.id,
  });
});

test('a known person who becomes a member gets the new photo from any staff member', async () => {
  // The person already exists as a user but isn't a member yet, so this fills in a known account
  // and doesn't create one.
  const member = { ...ownerAsMember, userId: withGrants().userId, profilePictureUrl: 'members/photos/a.jpg' };
  expect(await statusOf(as('trainer'), 'POST /members', member)).toBe(201);
  // Read from the user's row, because the status alone wouldn't show that the photo was saved
  // there.
  expect(store.get('SELECT profile_picture_url AS photo FROM "USERS" WHERE id = ?', member.userId)).toEqual({
    photo: member.profilePictureUrl,
  });
});

test('whoever sells gives back what is only reserved, but not what is paid', async () => {
  const seller = withGrants('sales.pos', 'sales.pos.checkout');
  // The new user's id is kept apart because the enrolments below need it as their user_id.
  const { newUserId, ...member } = memberBody();
  await owner.call('POST /members', { newUserId, ...member });
  const release = async (status: string) => {
    const id = randomUUID();
    // The status doubles as the number, which keeps the two lockers from sharing one.
    await owner.call('POST /lockers', { ...locker, id, number: status, status });
    return statusOf(seller, `POST /lockers/${id}/release`);
  };
  // The session and the enrolment go straight into the store, so each place starts with exactly
  // the status under test.
  const cancel = (status: 'pending' | 'confirmed') => {
    const common = { gym_id: store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id, branch_id: owner.branchId };
    const times = { date: '2026-01-02', start_time: '10:00', end_time: '10:50' };
    const session_id = store.insert(classSessions, { ...common, ...times, template_id: status, max_capacity: 9 });
    const place = store.insert(classEnrollments, {
      ...common,
      session_id,
      user_id: newUserId,
      enroll_date: times.date,
      status,
    });
    return statusOf(seller, `POST /class-enrollments/${place}/cancel`);
  };
  // The same seller and route get two answers, so the status of the locker or place decides: what
  // is reserved or pending can be released, what is occupied or confirmed can't.
  expect([await release('RESERVED'), await release('OCCUPIED')]).toEqual([201, 403]);
  expect([await cancel('pending'), await cancel('confirmed')]).toEqual([201, 403]);
});

test('the receptionist requests maintenance and notes that the technician was told, but closes no order', async () => {
  const receptionist = as('receptionist');
  const treadmill = { id: randomUUID(), branchId: owner.branchId, name: 'Caminadora', category: 'CARDIO' };
  await owner.call('POST /equipment', treadmill);
  const order = { id: randomUUID(), equipmentId: treadmill.id, type: 'CORRECTIVE', requestedAt: now() };
  // Every change goes to the same order, so the refusals below concern an order that the
  // receptionist requested and could just update.
  const change = (body: object) => statusOf(receptionist, `PATCH /maintenance-orders/${order.id}`, body);
  expect(await statusOf(receptionist, 'POST /maintenance-orders', order)).toBe(201);
  expect(await change({ notifiedAt: now() })).toBe(200);
  // An allowed field doesn't carry a forbidden one along: notifiedAt passes alone, but together
  // with a status the whole request is refused.
  expect([await change({ notifiedAt: now(), status: 'COMPLETED' }), await change({ cost: 1 })]).toEqual([403, 403]);
});

test('the manager saves the expense policy, but only the owner changes its threshold', async () => {
  const manager = as('manager');
  const policy = { id: randomUUID(), receptionLookbackDays: 3 };
  const threshold = { purchaseApprovalThreshold: 5000 };
  const change = `PATCH /expense-policies/${policy.id}`;
  // The threshold is guarded on creation too; without it the same policy is accepted in the next
  // call.
  expect(await statusOf(manager, 'POST /expense-policies', { ...policy, ...threshold })).toBe(403);
  expect(await statusOf(manager, 'POST /expense-policies', policy)).toBe(201);
  expect(await statusOf(owner, change, threshold)).toBe(200);
  // A threshold set by the owner doesn't lock the rest of the policy for the manager.
  expect(await statusOf(manager, change, { receptionLookbackDays: 5 })).toBe(200);
  // Clearing the value is a change like any other, so null needs the owner's right as well.
  expect(await manager.call(change, { purchaseApprovalThreshold: null })).toMatchObject({
    status: 403,
    body: { message: 'Se requiere el permiso «Cambiar el umbral de aprobación de compras».' },
  });
});

test.for([
  ['cashier', ['ACCESS_ACTION_UNAUTHORIZED']],
  ['manager', []],
] as const)('a manual discount uploaded by the %s is stored once and reported as %j', async ([role, reports]) => {
  // The id is fixed here, so both rounds of the loop upload the same sale.
  const discounted = saleBody(80, [cashPayment(80)], { discountSourceType: 'MANUAL' });
  for (let attempt = 0; attempt < 2; attempt++) expect(await statusOf(as(role), 'POST /sales', discounted)).toBe(201);
  // The cashier's sale is accepted although the discount wasn't theirs to give, and leaves a
  // report instead. One entry after two uploads shows that the repetition isn't reported again.
  expect(dropsOf(discounted.id)).toEqual(reports);
});
