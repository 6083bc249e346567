/** The discount of a sale while its cart, its client and the connection change. */
import { useState } from 'react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { AccessGrants } from '@/common/access/effective-access';
import type { PreselectedMember } from '@/common/pos-hand-off';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { authTokenService } from '@/common/session/session';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { installFakeServer, lostAnswer, refusal } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { retryRead } from '@/common/testing/screen-actions';
import type { TestRow, TestRows, TestTable } from '@/common/testing/test-rows';
import { type CartItem, topupCartItem } from '@/features/sales/cart/public/cart-item';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { usePosCart } from '@/features/sales/cart/public/use-pos-cart';
import type { CashRegisterSession } from '@/features/sales/drawer/public/cash-sessions';
import { okResult } from '@main/bridge/envelope';
import { CartPanel } from './public/cart-panel';

const { keyboard } = userEvent;

const VALIDATE = 'POST /discounts/validate-coupon';
const LOYALTY = 'GET /loyalty-discount-config/member/ana';
/** Only the server's tokens name an audience. */
const OFFLINE_TOKEN = `x.${btoa('{"sub":"u1"}')}.x`;
const PROTEIN = '11111111-1111-4111-8111-111111111111';

/**
 * Built on a top-up line, so that the required fields are filled, and then turned into a
 * discountable product. `changes` is spread last and wins, also over the id.
 */
const product = (price: number, changes: Partial<CartItem> = {}): CartItem => ({
  ...topupCartItem(price),
  id: PROTEIN,
  name: 'Proteína',
  itemType: 'PRODUCT',
  isDiscountable: true,
  ...changes,
});

/**
 * The plan is told by `membershipData.membershipId`, while the line's own id carries the clock.
 * Putting the same plan back into the cart later thus gives a new line for the same plan.
 */
const membership = (membershipId: string, price: number) =>
  product(price, {
    id: `membership-${membershipId}-${Date.now()}`,
    name: `Membresía: ${membershipId}`,
    itemType: 'MEMBERSHIP',
    membershipData: { membershipId, membershipName: membershipId, durationDays: 30 },
  });

/**
 * Valid from 2020 until 2099, so the tests don't depend on the day they run. Its 10% makes 35.00
 * on the product of 350 that many tests sell.
 */
const promotion = (changes: TestRow<'discounts'> = {}): TestRow<'discounts'> => ({
  id: 'promo',
  code: 'PROMO',
  name: 'Promo',
  percentage_value: 10,
  valid_from: '2020-01-01',
  valid_until: '2099-01-01',
  ...changes,
});

const COUPON = { id: 'c1', code: 'VERANO', name: 'Verano', discountType: 'PERCENTAGE', percentageValue: 10 };
/**
 * The server's `discountAmount` is 1, far from the 35.00 that the tests expect: the panel has to
 * price the coupon itself.
 */
const validCoupon = () => ({ valid: true, discount: COUPON, discountAmount: 1 });

const ana: PreselectedMember = { memberId: 'ana', userId: 'u-ana', memberName: 'Ana Ruiz', needsMembership: false };
const ANA_ROW = {
  id: 'ana',
  user_id: 'u-ana',
  membership_status: 'ACTIVE',
  inscription_paid_at: '2020-01-01T12:00:00Z',
} as const;

/**
 * Eight months pass the threshold of six, so the replica alone grants Ana the level of 10%. Tests
 * that give the server no answer for `LOYALTY` rely on it.
 */
const LOYAL: TestRows = {
  members: [
    { ...ANA_ROW, loyalty_months: 8, loyalty_renew_by: '2099-01-01', loyalty_computed_at: '2026-01-01T12:00:00Z' },
  ],
  gymConfigurations: [{ loyalty_program_enabled: true }],
  loyaltyDiscountConfig: [{ name: 'Plata', min_consecutive_months: 6, discount_percentage: 10 }],
};

const reaching = (percentage: number) => () => ({
  consecutiveMonths: 6,
  niveles: [
    {
      configId: 'level',
      name: 'Plata',
      discountType: 'PERCENTAGE',
      percentage,
      appliesToMemberships: true,
      appliesToProducts: true,
    },
  ],
});

/**
 * With Ana as the one accredited member the agreement stands at the tier `Base`, 20%. A second
 * active member reaches the threshold of `Oro`, 50%, which is what makes a pinned tier visible.
 */
const AGREEMENT: TestRows = {
  corporateAgreements: [{ id: 'aero', name: 'Aero' }],
  corporateAgreementTiers: [
    { id: 'base', agreement_id: 'aero', min_members: 1, label: 'Base', percentage: 20 },
    { id: 'oro', agreement_id: 'aero', min_members: 2, label: 'Oro', percentage: 50 },
  ],
  corporateAgreementMembers: [{ id: 'link', agreement_id: 'aero', member_id: 'ana', status: 'ACTIVE' }],
};

interface Till {
  rows?: TestRows;
  member?: PreselectedMember;
  answers?: Parameters<typeof installFakeServer>[0];
  grants?: AccessGrants;
  unreadable?: TestTable[];
}

/**
 * Writes the lines straight into the store, past the operations of the page; without arguments it
 * empties the cart.
 */
const setCart = (...items: CartItem[]) => usePosCartStore.setState({ items });
const cart = page.getByLabelText('Carrito', { exact: true });
const button = (name: string | RegExp) => cart.getByRole('button', { name });
const header = button(/^Descuentos/);
/**
 * The panel has a button with the same name, hence the search inside the dialog.
 */
const toastButton = page.getByRole('dialog').getByRole('button', { name: 'Aplicar' });
/**
 * Takes the first match, since a text may stand both in a notice and in the panel, and asks that
 * it exists, not that it is visible.
 */
const see = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeInTheDocument();
const expectApplied = (amount: string) => expect.element(header).toHaveTextContent(`Descuentos-$${amount}`);
const expectNoneApplied = () => expect.element(header).toHaveTextContent('Cupón, convenio o manual');

/** Without `answers` the server is away. */
async function openTill(items: CartItem[], { rows, member, answers = {}, ...options }: Till = {}) {
  setCart(...items);
  // The object itself goes to the fake server, so a test can change an answer between two
  // requests.
  const requests = installFakeServer(answers);
  function Page() {
    const { cartItems, setCartItems, removeFromCart } = usePosCart();
    const [preselected, setPreselected] = useState(member ?? null);
    return (
      <div className="ml-auto flex h-200 w-90">
        <CartPanel
          cartItems={cartItems}
          setCartItems={setCartItems}
          onRemoveItem={removeFromCart}
          currentSession={{ id: 's1', status: 'OPEN', isSynced: true } as CashRegisterSession}
          preselectedMember={preselected}
          onClearPreselectedMember={() => setPreselected(null)}
        />
      </div>
    );
  }
  // Tables given by a test replace these whole: `members: []` leaves Ana a user who is no member,
  // and rows for `members` have to repeat `ANA_ROW` if they need it.
  const people = { users: [{ id: 'u-ana', name: 'Ana', last_name: 'Ruiz' }], members: [ANA_ROW] };
  const { replica } = await renderScreen(<Page />, { ...options, rows: { ...people, ...rows } });
  // The discounts are unfolded by this click. With a member handed over it is left out, and the
  // tests whose client has a null `memberId` click the header themselves.
  if (!member) await header.click();
  return { replica, requests };
}

async function enterCoupon(code: string) {
  const box = cart.getByLabelText('Código de cupón');
  // A click waits until the panel has unfolded. Text inserted sooner leaves the caret at its start.
  await box.click();
  await box.fill(code);
  await keyboard('{Enter}');
}

/**
 * Types into whatever holds the focus, so the search for a client must be open by then.
 */
async function pickAna() {
  await keyboard('ana');
  await page.getByRole('option', { name: /Ana Ruiz/ }).click();
}

/**
 * Waits until the empty cart is on screen; filled again sooner, it might not be rendered empty at
 * all, and the end of the sale would go unnoticed.
 */
async function emptyCart() {
  setCart();
  await see('Carrito vacío');
}

async function removeClient() {
  await button('Quitar cliente').click();
  // The search opens in the client's place, and hides the rest of the cart from screen readers.
  await see('Escribe nombre, teléfono o correo');
  await keyboard('{Escape}');
}

// The store lives outside the page and outlasts it, so a cart or a client would pass on to the
// next test.
afterEach(() => usePosCartStore.setState({ items: [], client: null }));

test('a coupon needs the server; once applied it is priced here, and follows the cart', async () => {
  const answers: Till['answers'] = { [VALIDATE]: lostAnswer };
  const bar = product(40, { id: 'bar', name: 'Barra', isDiscountable: false });
  const { requests } = await openTill([product(350), bar], { answers });
  // The code is typed in two parts, with spaces around it: ` ver` now and `ano ` after the first
  // error. The server is expected to get `VERANO`.
  await enterCoupon(' ver');
  await see('No se pudo validar el cupón con el servidor. Revisa la conexión.');
  // The field keeps the focus when its error comes and when it goes.
  await keyboard('ano ');
  // Three answers that give no discount and then a valid one, for the same text in the field. The
  // pattern is anchored so that a longer message holding the text doesn't pass.
  for (const [answer, text] of [
    [() => refusal(404, 'Not Found'), 'El servidor no pudo validar el cupón. Avisa a soporte.'],
    [() => ({ valid: false, reason: 'Ya se agotó' }), 'Ya se agotó'],
    [() => ({ valid: true, discount: { ...COUPON, discountType: 'BULK' } }), 'Cupón inválido'],
    [validCoupon, 'Verano'],
  ] as const) {
    answers[VALIDATE] = answer;
    await keyboard('{Enter}');
    await see(new RegExp(`^${text}$`));
  }
  expect(requests[1]!.key).toBeNull();
  // The second request is the first with the whole code. The line `bar` goes without an
  // `itemReferenceId`, unlike the product whose id is a UUID.
  expect(requests[1]!.body).toEqual({
    code: 'VERANO',
    branchId: 'b1',
    cart: [
      { itemType: 'PRODUCT', itemReferenceId: PROTEIN, quantity: 1, unitPrice: 350 },
      { itemType: 'PRODUCT', quantity: 1, unitPrice: 40 },
    ],
  });
  // 10% of 350; the bar of 40 can't be discounted and adds nothing. Three pieces make 1050 and so
  // 105.00.
  await expectApplied('35.00');
  await expect.element(header).toHaveFocus();
  await cart.getByLabelText('Cantidad de Proteína').fill('3');
  await expectApplied('105.00');
  await button('Qué productos reciben el descuento').click();
  await see('Producto excluido');
});

// Both clients get the same valid answer from the server. With a minimum age of 60 the birth dates
// alone separate them.
test.each([
  ['1950-05-05', 'Verano'],
  ['2010-05-05', 'El cliente no tiene la edad que pide este descuento'],
])('the age for a typed promotion is judged here: born in %s, the client reads "%s"', async (birth_date, text) => {
  const discount = { ...COUPON, requiresCode: false, minimumAge: 60, maximumAge: null };
  const answers = { [VALIDATE]: () => ({ valid: true, discount, discountAmount: 1 }) };
  const rows = { users: [{ id: 'u-ana', name: 'Ana', birth_date }], members: [] };
  await openTill([product(350)], { answers, rows, member: { ...ana, memberId: null } });
  await header.click();
  await enterCoupon('verano');
  await expect.element(cart.getByText(text, { exact: true })).toBeVisible();
});

test('a coupon that is confirmed after its client has left is not applied to the next one', async () => {
  let confirm = () => {};
  // The executor runs at once and replaces `confirm`; calling that later lets the server's answer
  // arrive at the moment the test chooses.
  const late = new Promise((resolve) => (confirm = () => resolve(validCoupon())));
  const answers: Till['answers'] = { [VALIDATE]: () => late };
  await openTill([product(350)], { member: ana, answers, rows: { discounts: [promotion({ percentage_value: 20 })] } });
  await enterCoupon('verano');
  await removeClient();
  confirm();
  // A coupon applied meanwhile would have taken the offers away.
  await button('Aplicar').click();
  // 20% of 350, which is the promotion; the coupon's 10% would have shown 35.00.
  await expectApplied('70.00');
});

// The columns are the changes to the promotion, the client, the server's answer and the text
// expected. Without an answer the connection counts as lost: the plain promotion holds all the
// same, the one limited per customer doesn't. That one also needs a client, whatever the server
// says.
test.each<[TestRow<'discounts'>, PreselectedMember | undefined, object | undefined, string]>([
  [{}, undefined, undefined, 'Promoción · 10%'],
  [{}, undefined, { valid: false }, 'No puedes usar este descuento'],
  [{ max_usage_per_customer: 1 }, undefined, { valid: true }, 'Este descuento requiere seleccionar un cliente primero'],
  [
    { max_usage_per_customer: 1 },
    ana,
    undefined,
    'No se pudo validar el descuento con el servidor. Revisa la conexión.',
  ],
  [{ max_usage_per_customer: 1 }, ana, { valid: true, discountAmount: 1 }, 'Promoción · 10%'],
])('the promotion %j for %j, answered with %j, shows "%s"', async (changes, member, answer, text) => {
  const answers = { [VALIDATE]: () => answer ?? lostAnswer() };
  await openTill([product(350)], { rows: { discounts: [promotion(changes)] }, answers, ...(member && { member }) });
  await button('Aplicar').click();
  await expect.element(cart.getByText(text)).toBeVisible();
});

test('a promotion that was given for who the client is leaves with them; one for everybody stays', async () => {
  const discounts = [
    promotion({ max_usage_per_customer: 1 }),
    promotion({ id: 'all', code: 'ALL', percentage_value: 5 }),
  ];
  await openTill([product(350)], {
    member: ana,
    rows: { discounts },
    answers: { [VALIDATE]: () => ({ valid: true }) },
  });
  await see('2 opciones');
  await button('Aplicar').first().click();
  await expectApplied('35.00');
  await removeClient();
  await expectNoneApplied();
  // The promotion for everybody is the last one and gives 5% of 350, hence 17.50; the limited one
  // would give 35.00. Choosing Ana again afterwards must not remove it.
  await button('Aplicar').last().click();
  await expectApplied('17.50');
  await cart.getByRole('combobox').click();
  await pickAna();
  await expect.element(button('Quitar cliente')).toBeVisible();
  await expectApplied('17.50');
});

test('in a role preview no coupon is taken and a promotion is, as without a connection', async () => {
  const { requests } = await openTill([product(350)], {
    rows: { discounts: [promotion()] },
    answers: { [VALIDATE]: validCoupon },
  });
  // Set after the till is open and cleared when the test ends, because the label is kept outside
  // the page. The server would accept the coupon, so the empty list of requests shows that it
  // wasn't asked.
  setPreviewLabel('Caja');
  onTestFinished(() => setPreviewLabel(null));
  await enterCoupon('verano');
  await see('No se pudo validar el cupón con el servidor. Revisa la conexión.');
  await button('Aplicar').click();
  await expectApplied('35.00');
  expect(requests).toEqual([]);
});

test('a member who was handed over is offered what their own record qualifies them for', async () => {
  // Gender and birth date stand in the user's row alone; what the other screen hands over has
  // neither.
  const users = [{ id: 'u-ana', name: 'Ana', gender: 'FEMALE' as const, birth_date: '1950-05-05' }];
  await openTill([product(350)], {
    member: ana,
    rows: { users, discounts: [promotion({ allowed_gender: 'FEMALE', minimum_age: 60 })] },
  });
  await expect.element(cart.getByText('1 opción')).toBeVisible();
});

test('offline, loyalty is applied by itself once for each set of plans, and leaves with the member', async () => {
  const monthly = membership('mensual', 455);
  await openTill([monthly], { member: ana, rows: LOYAL });
  // Loyalty is expected in whole pesos, rounded down: 10% of 455 is 45.5 and gives 45, 10% of 675
  // is 67.5 and gives 67.
  await see('Se aplicó el descuento de lealtad: −$45');
  await button('Quitar descuento').click();
  await see('Mejor opción');
  // A product leaves the set of plans as it was, so the discount removed by hand stays away.
  // Waiting for the product's name makes sure that the new cart is on screen before this is
  // checked.
  setCart(monthly, product(100));
  await see('Proteína');
  await expectNoneApplied();

  // A second plan makes a new set, and loyalty comes back by itself; taking the plan out changes
  // the set once more, and the amount is computed again with a notice.
  setCart(monthly, membership('semana', 220));
  await expectApplied('67.00');
  setCart(monthly);
  await see('Cambiaron las membresías del carrito: se volvió a calcular el descuento de lealtad.');
  await expectApplied('45.00');
  await removeClient();
  await expectNoneApplied();
});

test('a cart that is emptied and filled again is a new sale: it gets the level that the member has by then', async () => {
  const answers = { [LOYALTY]: reaching(10) };
  await openTill([membership('mensual', 500)], { member: ana, answers });
  await expectApplied('50.00');
  await button(/^Quitar Membresía/).click();
  await see('Carrito vacío');
  // The level rises while the cart is empty. The same plan comes back, so the set of plans doesn't
  // differ; the emptied cart is what calls for a new lookup.
  answers[LOYALTY] = reaching(20);
  setCart(membership('mensual', 500));
  await expectApplied('100.00');
});

test('the ticket tells the months with which the purchase was made, however soon the server counts the new one', async () => {
  const { replica } = await openTill([membership('mensual', 500)], { member: ana, rows: LOYAL });
  const printSaleTicket = vi.fn(async () => okResult({}));
  const getConfig = async () => okResult({ printerName: 'Caja', autoPrintTicket: true });
  installFakeBridge({
    printer: { printSaleTicket },
    workstation: { getConfig },
    accessControl: { memberTerminals: async () => okResult(0) },
  });
  const { executeBatch } = replica.adapter;
  vi.spyOn(replica.adapter, 'executeBatch').mockImplementation(async (statements) => {
    const written = await executeBatch(statements);
    const [sale] = await replica.rows('sales');
    // Plays a server that is as fast as can be: before the write even returns, the member has 9
    // months and the sale its folio. The ticket must still say 8, which is why the line is asked
    // for before the sale is written.
    await replica.sync({
      members: [{ id: 'ana', loyalty_months: 9 }],
      sales: [{ id: String(sale!.id), folio: 'V-1' }],
    });
    return written;
  });
  await expectApplied('50.00');
  await button('Tarjeta').click();
  await button('Completar Venta').click();
  await expect
    .poll(() => printSaleTicket.mock.calls)
    .toMatchObject([[{ saleData: { folio: 'V-1', loyaltyLine: expect.stringContaining('8 meses en esta compra') } }]]);
});

test('no member is charged before their level is known, which the replica tells when the server takes too long', async () => {
  const { replica } = await openTill([membership('mensual', 500)], {
    member: ana,
    rows: LOYAL,
    answers: { [LOYALTY]: () => new Promise(() => {}) },
  });
  await button('Tarjeta').click();
  // The press waits until the button is enabled.
  await button('Completar Venta').click();
  // The lookup stays unanswered, so the 10% comes from the replica's row: 500 less 50 is 450. The
  // sale is expected to wait for that, not to go through at 500.
  await expect.poll(() => replica.rows('sales')).toMatchObject([{ total: 450, discount: 50 }]);
});

test('no member is charged before all offers are read, however soon the server tells their level', async () => {
  const { replica } = await openTill([product(500)], {
    answers: { [LOYALTY]: reaching(10), [VALIDATE]: () => ({ valid: false, reason: 'No existe' }) },
  });
  await cart.getByRole('combobox').click();
  await keyboard('ana');
  await expect.element(page.getByRole('option', { name: /Ana Ruiz/ })).toBeVisible();
  // From here on reads of the replica hang while the server still answers, so the button has to
  // stay blocked by the offers alone.
  const resume = replica.holdReads();
  await keyboard('{Enter}');
  // Its answer comes after the one about the level.
  await enterCoupon('otro');
  await see('No existe');
  await expect.element(button('Pagar')).toHaveAccessibleDescription('Verificando...');
  resume();
  await expectApplied('50.00');
});

test('after an offline sign-in the server refuses the session, and loyalty is applied all the same', async () => {
  // A 401 to a token without an audience is treated like no connection, so the 8 months in the
  // replica give 10% of 500.
  vi.spyOn(authTokenService, 'getToken').mockReturnValue(OFFLINE_TOKEN);
  await openTill([membership('mensual', 500)], {
    member: ana,
    rows: LOYAL,
    answers: { [LOYALTY]: () => refusal(401, 'Unauthorized') },
  });
  await expectApplied('50.00');
});

test('the replica does not overrule a server that refuses the loyalty lookup', async () => {
  const answers = { [LOYALTY]: () => refusal(403, 'Forbidden') };
  // A promotion of 1% gives the panel something to count. If the replica's level were used after
  // the 403, there would be two options.
  const rows = { ...LOYAL, discounts: [promotion({ applies_to_memberships: true, percentage_value: 1 })] };
  const { requests } = await openTill([membership('mensual', 455)], { member: ana, rows, answers });
  await see('1 opción');
  await expect.element(cart.getByText('Cargando…')).not.toBeInTheDocument();
  await see('1 opción');
  expect(requests.map(({ query }) => String(query))).toEqual(['membershipIds=mensual&branchId=b1']);
});

test('an agreement that gives more than loyalty waits for the cashier, keeps its tier, and is recorded as charged', async () => {
  const { replica } = await openTill([membership('mensual', 500)], { member: ana, rows: { ...LOYAL, ...AGREEMENT } });
  // The agreement takes 20% of 500, loyalty 10%. Both are offered and neither is applied until the
  // cashier chooses.
  await see('Convenio Aero disponible (−$100.00).');
  await see('2 opciones');
  await expectNoneApplied();
  await toastButton.click();
  await see('Convenio · Base (1 acreditados) · 20%');

  // Beto makes two accredited members, enough for `Oro` at 50%. The tier chosen at the start
  // stays, so 4000 gives 800.00 and not 2000.00.
  await replica.sync({
    members: [{ id: 'beto', membership_status: 'ACTIVE' }],
    corporateAgreementMembers: [{ agreement_id: 'aero', member_id: 'beto', status: 'ACTIVE' }],
  });
  setCart(membership('anual', 4000));
  await see('Convenio · Base (2 acreditados) · 20%');
  await expectApplied('800.00');
  await button('Tarjeta').click();
  await button('Completar Venta').click();
  await see('Membresía activada exitosamente');
  const [sale] = await replica.rows('sales');
  expect(sale).toMatchObject({
    discount: 800,
    total: 3200,
    discount_source_type: 'CORPORATE',
    corporate_tier_id: 'base',
  });
  // The snapshot is stored as JSON text. It holds the count at the time of the charge, 2, though
  // the tier was reached with 1.
  expect(JSON.parse(String(sale!.corporate_snapshot))).toMatchObject({ activeMemberCount: 2, tierSource: 'pinned' });
});

test('an agreement that stops holding takes nothing off; the panel says why, or offers to accredit', async () => {
  const { replica } = await openTill([membership('mensual', 500)], { member: ana, rows: AGREEMENT });
  await button('Aplicar').click();
  await expectApplied('100.00');
  // The discount stays in place but gives 0.00 once the accreditation is suspended. It is taken
  // off before the panel is expected to tell the reason; with the link deleted, the panel offers
  // to accredit instead.
  await replica.sync({ corporateAgreementMembers: [{ id: 'link', status: 'SUSPENDED' }] });
  await expectApplied('0.00');
  await button('Quitar descuento').click();
  await see('La acreditación de este socio en «Aero» está suspendida.');
  await replica.remove('corporateAgreementMembers', 'link');
  await button(/Acreditar ahora/).click();
  await expect.element(page.getByRole('dialog', { name: /Acreditar/ })).toHaveTextContent('Ana Ruiz');
});

test('offers that could not be read are not passed off as none', async () => {
  const { replica } = await openTill([membership('mensual', 500)], {
    member: ana,
    rows: AGREEMENT,
    unreadable: ['corporateAgreementTiers'],
  });
  await see('No se pudieron leer todos los descuentos.');
  await expect.element(button(/Acreditar ahora/)).not.toBeInTheDocument();
  // The replica has to be readable before the retry, or the second read would fail like the first.
  replica.repair();
  retryRead();
  await see('1 opción');
});

test('an employee is offered the staff discount for the cart as it is by then; it leaves with them', async () => {
  // The minimum of 400 is above the 350 in the cart, so the offer is announced but can't be
  // applied. With two pieces the cart holds 700, and 15% of it is 105.00.
  const rows = {
    employees: [{ user_id: 'u-ana', is_active: true }],
    employeeDiscountConfig: [{ min_purchase_amount: 400 }],
  };
  await openTill([product(350)], { rows });
  await cart.getByRole('combobox').click();
  await pickAna();
  await see('Ana Ruiz es empleado. Descuento del 15% disponible.');
  await button('Aplicar').click();
  await see('El descuento de empleado no aplica a lo que hay en el carrito.');
  await see('15% disponible, pero no para lo que hay en el carrito');
  await cart.getByLabelText('Cantidad de Proteína').fill('2');
  await button('Aplicar').click();
  await expectApplied('105.00');
  await removeClient();
  await expectNoneApplied();
  await expect.element(cart.getByText('15% disponible')).not.toBeInTheDocument();
});

test('an employee whom another screen sent here is offered the staff discount too', async () => {
  await openTill([product(350)], {
    member: ana,
    rows: { employees: [{ user_id: 'u-ana', is_active: true }], employeeDiscountConfig: [{}] },
  });
  await see('Ana Ruiz es empleado. Descuento del 15% disponible.');
  await expect.element(cart.getByText('Empleado', { exact: true }).first()).toBeVisible();
  await button('Aplicar').click();
  await expectApplied('52.50');
});

test('a manual discount is capped by what may be discounted, stays when the client changes, and ends with its cart', async () => {
  // Of the 400 in the cart just the product's 300 can be discounted, so the 500 typed below
  // shrinks to 300.00.
  await openTill([product(300), topupCartItem(100)]);
  await button('Descuento manual').click();
  // A name typed and then abandoned with Escape must not come back when the form opens again: the
  // discount is later read as exactly `Amiga`.
  await keyboard('Olvidado{Escape}');
  await expect.element(button('Descuento manual')).toHaveFocus();
  await keyboard('{Enter}Amiga{Enter}500{Enter}');
  await expectApplied('300.00');
  await see(/^Amiga$/);
  await cart.getByRole('combobox').click();
  await pickAna();
  await expect.element(button('Quitar cliente')).toBeVisible();
  await expectApplied('300.00');
  await emptyCart();
  await button('Quitar cliente').click();
  await see('Se quitó el descuento «Amiga»: cambió el cliente.');
  setCart(product(200));
  await expectNoneApplied();
});

test.each<[string, Till, () => Promise<unknown>]>([
  ['coupon', { answers: { [VALIDATE]: validCoupon } }, () => enterCoupon('verano')],
  [
    'promotion',
    { rows: { discounts: [promotion({ max_usage_per_customer: 2 })] }, answers: { [VALIDATE]: validCoupon } },
    () => button('Aplicar').click(),
  ],
  [
    'agreement',
    { rows: { ...AGREEMENT, corporateAgreementTiers: [{ agreement_id: 'aero', min_members: 1, percentage: 10 }] } },
    () => toastButton.click(),
  ],
  [
    'manual discount',
    {},
    async () => {
      await button('Descuento manual').click();
      await keyboard('Amiga{Enter}35{Enter}');
    },
  ],
])('the %s stays when the only line makes way for another, and goes with its client', async (_, till, apply) => {
  // A factory rather than a line, because the test fills the cart three times. The agreement is
  // tried on a membership, the others on a product, both at 350 so that every way of applying
  // comes to 35.00.
  const plan = () => membership('mensual', 350);
  const line = till.rows?.corporateAgreements ? plan : () => product(350);
  await openTill([line()], { ...till, member: ana });
  await apply();
  await expectApplied('35.00');
  await button(/^Quitar (Membresía|Proteína)/).click();
  await see('Carrito vacío');
  setCart(line());
  await expectApplied('35.00');
  await button(/^Quitar (Membresía|Proteína)/).click();
  await see('Carrito vacío');
  await button('Quitar cliente').click();
  await see(/^Se quitó el descuento «.*»: cambió el cliente\.$/);
  setCart(line());
  await expectNoneApplied();
});

test("a promotion on nobody's cart ends with it, and the cashier is told", async () => {
  // Unlike the sales with a client, here nobody holds the discount once the lines are gone, so
  // emptying the cart is enough to end it.
  await openTill([product(350)], { rows: { discounts: [promotion()] } });
  await button('Aplicar').click();
  await expectApplied('35.00');
  await emptyCart();
  await see('Se quitó el descuento «Promo»: el carrito quedó vacío.');
  setCart(product(350));
  await expectNoneApplied();
});

// The amount is the total after the change: 350.00 when the promotion is lost, 343.00 when its 10%
// becomes 2% and takes off 7.00.
test.each<[TestTable, TestRow<'discounts'>, string, string]>([
  ['discounts', { id: 'promo', max_usage_count: 1, current_usage_count: 1 }, '350.00', 'ya alcanzó su límite de usos'],
  ['discounts', { id: 'promo', is_active: false }, '350.00', 'está desactivado'],
  ['discounts', { id: 'promo', deleted_at: '2026-01-01T12:00:00Z' }, '350.00', 'está desactivado'],
  ['discounts', { id: 'promo', valid_until: '2020-03-09' }, '350.00', 'venció el 9 mar 2020'],
  ['discounts', { id: 'promo', percentage_value: 2 }, '343.00', '«Promo» ahora descuenta $7.00'],
])(
  'the charge stops when another desk changed %s to %j meanwhile, at a total of %s',
  async (table, row, total, text) => {
    const { replica } = await openTill([product(350)], { rows: { discounts: [promotion()] } });
    await button('Aplicar').click();
    await expectApplied('35.00');
    await button('Tarjeta').click();
    await replica.sync({ [table]: [row] });
    // The second press of the double click must not charge the new total before the notice is
    // read, so no sale may exist until `Entendido` is pressed.
    await button('Completar Venta').dblClick();
    await see(`El total ahora es $${total}`);
    await see(new RegExp(text.replaceAll('$', '\\$')));
    expect(await replica.rows('sales')).toEqual([]);
    await page.getByRole('button', { name: 'Entendido' }).click();
    await button('Completar Venta').click();
    await expect.poll(() => replica.rows('sales')).toMatchObject([{ total: Number(total) }]);
  },
);

// Each case gives 20% of 500 and so 100.00, then loses it. The functions differ because loyalty
// applies itself, while agreement and staff discount take a click.
test.each<[string, TestRows, () => Promise<unknown>, TestRows, string]>([
  [
    'level',
    {
      ...LOYAL,
      loyaltyDiscountConfig: [{ id: 'plata', name: 'Plata', min_consecutive_months: 6, discount_percentage: 20 }],
    },
    () => see('Se aplicó el descuento de lealtad: −$100'),
    { loyaltyDiscountConfig: [{ id: 'plata', is_active: false }] },
    'Se quitó «Plata». Este descuento está desactivado.',
  ],
  [
    'agreement',
    AGREEMENT,
    () => button('Aplicar').click(),
    { corporateAgreementMembers: [{ id: 'link', status: 'SUSPENDED' }] },
    '«Convenio Aero» ya no descuenta nada.',
  ],
  [
    'staff discount',
    {
      employees: [{ user_id: 'u-ana', is_active: true }],
      employeeDiscountConfig: [
        { id: 'staff', discount_percentage: 20, applies_to_memberships: true, allowed_membership_ids: '["mensual"]' },
      ],
    },
    async () => {
      await removeClient();
      await cart.getByRole('combobox').click();
      await pickAna();
      await button('Aplicar').click();
    },
    { employeeDiscountConfig: [{ id: 'staff', is_active: false }] },
    'Se quitó «Descuento Empleado». Este descuento está desactivado.',
  ],
])("the charge also stops when the member's %s no longer gives what it did", async (_, rows, apply, changes, text) => {
  const { replica } = await openTill([membership('mensual', 500)], { rows, member: ana });
  await apply();
  await expectApplied('100.00');
  await button('Tarjeta').click();
  await replica.sync(changes);
  await button('Completar Venta').click();
  await see(text);
  await see('El total ahora es $500.00');
  expect(await replica.rows('sales')).toEqual([]);
  await page.getByRole('button', { name: 'Entendido' }).click();
  await expect.element(button('Completar Venta')).toBeVisible();
  await expect.element(cart.getByText('20% disponible')).not.toBeInTheDocument();
});

test('the charge also stops when the client used up the promotion at another desk meanwhile', async () => {
  const { replica } = await openTill([product(350)], {
    rows: { discounts: [promotion({ max_usage_per_customer: 2 })] },
    answers: { [VALIDATE]: validCoupon },
    member: ana,
  });
  await button('Aplicar').click();
  await expectApplied('35.00');
  await button('Tarjeta').click();
  const use = { user_id: 'u-ana', discount_id: 'promo', status: 'COMPLETED' } as const;
  // The sale `first` stands in both tables under one id, and the cancelled one isn't completed.
  // With `second` the client has two completed uses, the limit of the promotion.
  await replica.sync({
    sales: [{ ...use, id: 'first' }],
    salesPublic: [
      { ...use, id: 'first' },
      { ...use, id: 'cancelled', status: 'CANCELLED' },
    ],
  });
  await replica.sync({ salesPublic: [{ ...use, id: 'second' }] });
  await button('Completar Venta').click();
  await see('Se quitó «Promo». Este cliente ya usó este descuento todas las veces permitidas.');
  await see('El total ahora es $350.00');
});

test('a sale is not left pending either at a total that the cashier has not seen', async () => {
  const { replica } = await openTill([product(350)], { rows: { discounts: [promotion()] }, member: ana });
  await button('Aplicar').click();
  await expectApplied('35.00');
  await button('Guardar Pendiente').click();
  await replica.sync({ discounts: [{ id: 'promo', is_active: false }] });
  // Two presses again, and still nothing may be written at the new total. After `Entendido` the
  // same steps save the sale at 350, without the promotion.
  await page.getByRole('button', { name: 'Guardar venta' }).dblClick();
  await see('El total ahora es $350.00');
  expect(await replica.rows('sales')).toEqual([]);
  await page.getByRole('button', { name: 'Entendido' }).click();
  await button('Guardar Pendiente').click();
  await page.getByRole('button', { name: 'Guardar venta' }).click();
  await expect.poll(() => replica.rows('sales')).toMatchObject([{ total: 350, status: 'PENDING' }]);
});

test('a promotion whose uses are counted for each member is not offered to a client who is none', async () => {
  const discounts = [promotion({ max_usage_per_customer: 1 }), promotion({ id: 'all', code: 'ALL', name: 'Todos' })];
  await openTill([product(350)], { rows: { discounts, members: [] }, member: { ...ana, memberId: null } });
  await header.click();
  await expect.element(cart.getByText('1 opción')).toBeVisible();
  await expect.element(cart.getByText('Todos')).toBeVisible();
});

test('without the right there is no manual discount', async () => {
  // The grants name the till and the checkout and nothing for manual discounts, so the header's
  // text leaves them out too.
  await openTill([product(300)], { grants: { 'sales.pos': 'on', 'sales.pos.checkout': 'on' } });
  await expect.element(header).toHaveTextContent('Cupón o convenio');
  await expect.element(cart.getByLabelText('Código de cupón')).toBeVisible();
  await expect.element(button('Descuento manual')).not.toBeInTheDocument();
});

test('naming who will pay later keeps the coupon, and the next sale starts without it', async () => {
  const { replica } = await openTill([product(350)], { answers: { [VALIDATE]: validCoupon } });
  await enterCoupon('verano');
  await expectApplied('35.00');
  await button('Guardar Pendiente').click();
  await expect.element(page.getByPlaceholder(/^Buscar usuario/)).toHaveFocus();
  // The focus is already in the dialog's search, so nothing has to be clicked first. Naming a
  // client where there was none keeps the coupon: 350 less 35 is 315.
  await pickAna();
  await page.getByRole('button', { name: 'Guardar venta' }).click();
  await see('Venta guardada como pendiente');
  expect(await replica.rows('sales')).toMatchObject([{ total: 315, discount_id: 'c1', coupon_code: 'VERANO' }]);
  await expect.element(page.getByText('Notas adicionales')).not.toBeInTheDocument();
  setCart(product(350));
  await expectNoneApplied();
});
