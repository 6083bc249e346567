/** A charge from the cart to the closed summary, with what can go wrong on the way. */
import { useState } from 'react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { MINUTE_MS } from '@/common/days/time-zones';
import type { PreselectedMember } from '@/common/pos-hand-off';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { renderScreen } from '@/common/testing/render-screen';
import type { TestRows } from '@/common/testing/test-rows';
import { toast } from '@/common/ui/feedback/toast';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { addItem, setCartItems } from '@/features/sales/cart/public/change-cart';
import { isChargeInProgress } from '@/features/sales/cart/public/charge-lock';
import { usePosCart } from '@/features/sales/cart/public/use-pos-cart';
import type { CashRegisterSession } from '@/features/sales/drawer/public/cash-sessions';
import { useVisitCredits } from '@/features/sales/records/public/visit-credits';
import { errorResult, okListResult } from '@main/bridge/envelope';
import { CartPanel } from './public/cart-panel';

const { keyboard } = userEvent;

/**
 * A taxed product whose price includes the tax: 301.72 × 1.16 comes to 350 when rounded. Nothing
 * is calculated here, so a test that changes the price must change the total with it, and lines
 * that share a cart need ids of their own.
 */
const line = (fields: Partial<CartItem>): CartItem => ({
  id: '11111111-1111-4111-8111-111111111111',
  name: 'Proteína 2 lb',
  itemType: 'PRODUCT',
  quantity: 1,
  price: 350,
  basePrice: 301.72,
  total: 350,
  taxRate: 0.16,
  taxable: true,
  ...fields,
});

/** Each a millisecond after the one before; lines that were made long ago no longer count. */
const membership = (place = 0) =>
  line({
    id: `membership-m-${Date.now() + place}`,
    name: 'Membresía: Mensual',
    itemType: 'MEMBERSHIP',
    price: 600,
    total: 600,
    membershipData: { membershipId: 'm', membershipName: 'Mensual', durationDays: 30 },
  });

/**
 * The member id and the user id differ on purpose of the rows below: members are found by the
 * first, while sales and enrollments carry the second.
 */
const ana: PreselectedMember = { memberId: 'ana', userId: 'u-ana', memberName: 'Ana Ruiz', needsMembership: false };

/**
 * Only the fields given here exist at run time; the cast hides the rest from the type check.
 */
const open = { id: 's1', status: 'OPEN', isSynced: true } as CashRegisterSession;

/**
 * Ana has no inscription date, so a membership sold to her brings the branch's 300 along. A test
 * that wants the membership alone first syncs a date for her. The 0.16 rate matches the one on the
 * lines.
 */
const ROWS: TestRows = {
  branches: [{ id: 'b1', name: 'Centro', inscription_amount: 300 }],
  taxRates: [
    { branch_id: 'b1', rate: 0.16, factor_type: 'TASA', valid_from: '2025-01-01', confirmed_at: '2025-01-01' },
  ],
  users: [{ id: 'u-ana', name: 'Ana', last_name: 'Ruiz' }],
  members: [{ id: 'ana', user_id: 'u-ana', inscription_paid_at: null }],
};

/**
 * Fills the store before rendering, so the panel starts with the given cart. Leaving the session
 * out means an open one, whereas null stays null, because defaults replace only undefined.
 */
async function openPanel(
  items: CartItem[],
  { session = open, member = null }: { session?: CashRegisterSession | null; member?: PreselectedMember | null } = {},
) {
  usePosCartStore.setState({ items });

  // Plays the page around the panel. The cart comes from the real store, so a setState in a test
  // reaches the panel, and the chosen member lives in state, so that the panel can really clear it
  // after a sale.
  function Page() {
    const { cartItems, setCartItems, removeFromCart } = usePosCart();
    const [preselected, setPreselected] = useState(member);
    return (
      <div className="ml-auto flex h-152 w-90">
        <CartPanel
          cartItems={cartItems}
          setCartItems={setCartItems}
          onRemoveItem={removeFromCart}
          currentSession={session}
          preselectedMember={preselected}
          onClearPreselectedMember={() => setPreselected(null)}
        />
      </div>
    );
  }
  // Wide enough for the toasts to stand beside the panel, as in the window.
  const screen = await renderScreen(<Page />, { rows: ROWS, path: '/sales' });
  return { screen, replica: screen.replica };
}

afterEach(async () => {
  // A storage that a test broke must take this.
  vi.restoreAllMocks();
  // One that still runs would end the next test's charge with its own.
  await vi.waitUntil(() => !isChargeInProgress(), { timeout: 20_000 });
  // The store outlives each test. It is emptied last, when no charge is running that could still
  // work on these lines.
  usePosCartStore.setState({ items: [], client: null });
});

test('Alt+C and Enter right after the first product sell no second one', async () => {
  const { screen } = await openPanel([]);
  // Stands for a product tile outside the panel. It is a real button, because Enter on a focused
  // button clicks it.
  const tile = document.body.appendChild(document.createElement('button'));
  onTestFinished(() => tile.remove());
  const sellAnother = vi.fn();
  tile.addEventListener('click', sellAnother);
  tile.focus();
  // The cart is still empty and loading when the keys are pressed; the product follows only
  // afterwards.
  usePosCartStore.setState({ isLoading: true });
  await keyboard('{Alt>}c{/Alt}{Enter}');
  // Had the tile kept the focus, Enter would have clicked it. No call shows that Alt+C took the
  // focus away even before there was anything to charge.
  expect(sellAnother).not.toHaveBeenCalled();
  usePosCartStore.setState({ isLoading: false });
  // The focus must land on the cash button as soon as the line is there, with no further key.
  usePosCartStore.setState({ items: [line({})] });
  await expect.element(screen.getByRole('button', { name: 'Efectivo' })).toHaveFocus();
});

test('cash is taken with the keys alone; the change is no income', async () => {
  const { screen, replica } = await openPanel([line({})]);
  // From here on the test uses no pointer. Enter chooses cash, and the 500 typed right after must
  // land in the amount without a click on the field: 500 − 350 leaves 150 in change.
  screen.getByRole('button', { name: 'Efectivo' }).element().focus();
  await keyboard('{Enter}500');
  await expect.element(screen.getByText('$150.00')).toBeVisible();
  // A list with another role is none, and a screen reader loses its names and amounts.
  const names = [...screen.container.querySelectorAll('dt')];
  // Collects every term that does not sit in a plain dl and expects none. Comparing the texts
  // instead of a count lets a failure name the terms concerned.
  expect(names.filter((name) => !name.closest('dl:not([role])')).map((name) => name.textContent)).toEqual([]);
  await keyboard('{Enter}{Enter}');

  await expect.element(screen.getByText('Venta completada exitosamente')).toBeVisible();
  expect(usePosCartStore.getState().items).toEqual([]);
  // The sale keeps the note and the change apart from the income: 500 was received and 150
  // returned, but both paid_amount and the payment row say 350.
  expect(await replica.rows('sales')).toMatchObject([
    { total: 350, paid_amount: 350, cash_received: 500, change: 150, session_id: 's1' },
  ]);
  expect(await replica.rows('salePayments')).toMatchObject([{ payment_method: 'CASH', amount: 350 }]);
  await expect.element(screen.getByRole('dialog', { name: 'Venta Completada', exact: true })).toBeVisible();
});

// Each row gives the methods in the order in which they are clicked, the amount typed for each,
// and the methods that the warning must name. An empty amount leaves what the till filled in. In
// the last row the card's 300 leaves 50, so the large note covers only that rest and nothing is
// superfluous.
test.each<[string, Record<string, string>, string[]]>([
  ['a card beside the cash that was filled in', { Efectivo: '', Tarjeta: '' }, ['Efectivo']],
  ['cash beside a card that was not lowered', { Tarjeta: '', Efectivo: '300' }, ['Tarjeta']],
  ['a transfer beside a card that was not lowered', { Tarjeta: '', Transferencia: '200' }, ['Tarjeta']],
  ['an unused card beside a large note', { Efectivo: '500', Tarjeta: '' }, ['Efectivo']],
  ['a large note for what the card leaves', { Tarjeta: '300', Efectivo: '500' }, []],
])('350 pesos are paid with %s: the till names the method that already covers them', async (_, amounts, named) => {
  const { screen } = await openPanel([line({})]);
  // All methods are chosen before any amount is typed, so the first still holds the full total
  // when the second joins it.
  for (const method of Object.keys(amounts)) await screen.getByRole('button', { name: method, exact: true }).click();
  const warning = screen.getByText('ya cubre el total: baja su importe o quita el método que sobra.');
  // The warning has to appear before the amounts are changed. Otherwise the last row, which
  // expects none, would also pass if it never showed at all.
  await expect.element(warning).toBeVisible();
  for (const [method, amount] of Object.entries(amounts))
    if (amount) await screen.getByLabelText(`Importe en ${method.toLowerCase()}`).fill(amount);
  // Reads the elements afresh on each poll and takes the method's name from between the quotation
  // marks. No warning gives an empty list, which is what the last row waits for.
  const covering = () => warning.elements().map(({ textContent }) => /«(.+)»/.exec(textContent)?.[1]);
  await expect.poll(covering).toEqual(named);
});

test('a sale that was not written leaves everything for another attempt', async () => {
  const { screen, replica } = await openPanel([line({})]);
  // Writes fail from here until the repair, so the first attempt gets as far as the disk.
  replica.failWrites();
  await screen.getByRole('button', { name: 'Tarjeta' }).click();
  const charge = screen.getByRole('button', { name: 'Completar Venta' });
  await charge.click();
  // An error is also announced, in a second element.
  await expect.element(screen.getByText(/^El disco de este equipo está lleno/).first()).toBeVisible();
  expect(usePosCartStore.getState().items).toHaveLength(1);

  // The second attempt presses the same button without choosing the card again, which shows that
  // the payment survived too. The single sale at the end shows that the failed attempt left no row
  // behind.
  replica.repair();
  await charge.click();
  await expect.element(screen.getByText('Venta completada exitosamente')).toBeVisible();
  expect(await replica.rows('sales')).toHaveLength(1);
});

test('nobody pays for a class place that was taken back meanwhile', async () => {
  // The enrollment id is all that this test supplies; it ties the line to the row synced below.
  const classEnrollmentData = { enrollmentId: 'e1' } as NonNullable<CartItem['classEnrollmentData']>;
  const place = line({ id: `class-enrollment-e1-${Date.now()}`, itemType: 'CLASS_ENROLLMENT', classEnrollmentData });
  const { screen, replica } = await openPanel([{ ...place, name: 'Clase: Yoga' }]);
  const enrollment = { id: 'e1', session_id: 's', user_id: 'u-ana', enroll_date: '2026-03-08' };
  // Arrives only after the panel is open, so the cart holds a place that the database now calls
  // cancelled. The refusal must come from a look at the rows, not from the line itself.
  await replica.sync({ classEnrollments: [{ ...enrollment, status: 'cancelled' }] });
  await screen.getByRole('button', { name: 'Tarjeta' }).click();
  await screen.getByRole('button', { name: 'Completar Venta' }).click();
  await expect.element(screen.getByText(/^«Clase: Yoga» ya no se puede cobrar/).first()).toBeVisible();
  // Checks for writes of any kind, not just sales: the refusal has to come before anything is
  // stored.
  expect(await replica.writes()).toEqual([]);
});

// Both states must block the sale: a locker sold on credit is merely RESERVED, yet it is as
// unavailable as an OCCUPIED one.
test.each([
  ['rented', 'OCCUPIED'],
  ['sold on credit', 'RESERVED'],
] as const)('nobody pays for a locker that another desk has %s meanwhile', async (_, status) => {
  const lockerData = { lockerId: 'l', lockerNumber: '7', period: 'WEEKLY', clientId: 'u-ana' } as const;
  const { screen, replica } = await openPanel([line({ itemType: 'LOCKER_RENTAL', lockerData })]);
  await replica.sync({ lockers: [{ id: 'l', branch_id: 'b1', number: '7', size: 'SMALL', status }] });
  await screen.getByRole('button', { name: 'Tarjeta' }).click();
  await screen.getByRole('button', { name: 'Completar Venta' }).click();
  await expect.element(screen.getByText('El casillero 7 ya no está disponible').first()).toBeVisible();
  expect(await replica.rows('sales')).toEqual([]);
});

/** The user's own sales come whole, and everybody's to whoever may see the gym's money; a cashier gets the others' without amounts. */
const soldElsewhere = (
  kind: 'to the owner' | 'to a cashier',
  sale: { id: string; user_id?: string; created_at: string },
  line: { item_type: 'APPOINTMENT' | 'MEMBERSHIP'; item_reference_id?: string },
): TestRows => {
  // The detail points to its sale by id. Both readers get the same two rows, and only the tables
  // differ, so one test body can expect the same outcome from either.
  const [sales, details] = [[{ status: 'COMPLETED' as const, ...sale }], [{ sale_id: sale.id, ...line }]];
  return kind === 'to the owner' ? { sales, saleDetails: details } : { salesPublic: sales, saleDetailsPublic: details };
};
const READERS = ['to the owner', 'to a cashier'] as const;

/**
 * Built anew for each use, because the id carries the current time. The line costs 350, from the
 * defaults above.
 */
const appointment = () =>
  line({
    id: `appointment-a1-${Date.now()}`,
    name: 'Cita: Masaje',
    itemType: 'APPOINTMENT',
    appointmentData: { appointmentId: 'a1' } as NonNullable<CartItem['appointmentData']>,
  });

/**
 * Has no status, which each test adds for itself. The 400 differs from the line's 350, so a charge
 * that looks up the appointment finds another price.
 */
const BOOKED = { id: 'a1', specialist_id: 's', user_id: 'u-ana', date: '2026-03-08', duration: 30, service_price: 400 };

test.each(READERS)('nobody pays for an appointment whose sale at another desk was sent %s', async (reader) => {
  const { screen, replica } = await openPanel([appointment()]);
  const sale = { id: 'v', created_at: new Date().toISOString() };
  // The appointment itself is still confirmed, so only the sale from the other desk can be the
  // reason for the refusal.
  await replica.sync({
    appointments: [{ ...BOOKED, status: 'confirmed' }],
    ...soldElsewhere(reader, sale, { item_type: 'APPOINTMENT', item_reference_id: 'a1' }),
  });
  await screen.getByRole('button', { name: 'Tarjeta' }).click();
  await screen.getByRole('button', { name: 'Completar Venta' }).click();
  await expect.element(screen.getByText(/^«Cita: Masaje» ya está en otra venta/).first()).toBeVisible();
  expect(await replica.writes()).toEqual([]);
});

test('an appointment in the sale of somebody else names whose it is', async () => {
  const booked = appointment();
  const ofBeto = { ...booked, appointmentData: { ...booked.appointmentData!, clientName: 'Beto Lara' } };
  // The chosen member and the appointment's client are two different people, and the panel must
  // show both.
  const { screen } = await openPanel([ofBeto], { member: ana });
  await expect.element(screen.getByText('Ana Ruiz', { exact: true })).toBeVisible();
  // Searches inside the product list, so that the name counts only if it stands at the line.
  await expect.element(screen.getByRole('list', { name: 'Productos' }).getByText('Beto Lara')).toBeVisible();
});

test('an appointment takes the price that it has by now, and is not charged once it is cancelled', async () => {
  const { screen, replica } = await openPanel([appointment()]);
  await replica.sync({ appointments: [{ ...BOOKED, status: 'pending' }] });
  await screen.getByRole('button', { name: 'Tarjeta' }).click();
  const charge = screen.getByRole('button', { name: 'Completar Venta' });
  // The second click comes at once, while the new total has not been accepted yet. It must not
  // push the charge through, which the empty list of writes confirms.
  await charge.dblClick();
  await expect
    .element(screen.getByRole('alertdialog', { name: 'El total ahora es $400.00' }))
    .toHaveTextContent('«Cita: Masaje» cambió de precio: ahora cuesta $400.00.');
  expect(await replica.writes()).toEqual([]);
  await screen.getByRole('button', { name: 'Entendido' }).click();
  // Price and total move together from 350 to 400, and the line stays in the cart for the next
  // attempt.
  expect(usePosCartStore.getState().items).toMatchObject([{ price: 400, total: 400 }]);

  await replica.sync({ appointments: [{ ...BOOKED, status: 'cancelled' }] });
  await charge.click();
  await expect
    .element(screen.getByText(/^«Cita: Masaje» ya no se puede cobrar: la cita se canceló/).first())
    .toBeVisible();
  expect(await replica.writes()).toEqual([]);

  // Confirmed again, the same line can be charged. The card was chosen when the total was 350, and
  // the payment of 400 shows that its amount followed the new price.
  await replica.sync({ appointments: [{ ...BOOKED, status: 'confirmed' }] });
  await charge.click();
  await expect.element(screen.getByRole('dialog', { name: 'Venta Completada', exact: true })).toBeVisible();
  expect(await replica.rows('salePayments')).toMatchObject([{ payment_method: 'CARD', amount: 400 }]);
});

test.each(READERS)(
  'a member whose renewal at another desk was sent %s pays again only when the membership is added again, whatever the clocks say',
  async (reader) => {
    const { screen, replica } = await openPanel([], { member: ana });
    // Makes a renewal for Ana whose timestamp lies the given minutes ahead of this computer's
    // clock, or behind it when negative.
    const renewal = (id: string, minutesAhead: number) =>
      soldElsewhere(
        reader,
        { id, user_id: 'u-ana', created_at: new Date(Date.now() + minutesAhead * MINUTE_MS).toISOString() },
        { item_type: 'MEMBERSHIP' },
      );
    // Keeps only the newest line, so a second call replaces the earlier membership. The line gets
    // its knownSales some time after it is added, and the test waits for that before it syncs or
    // charges anything more.
    const addMembership = async () => {
      addItem(membership());
      setCartItems((lines) => lines.slice(-1));
      await expect.poll(() => usePosCartStore.getState().items[0]?.knownSales).toBeDefined();
    };
    const charge = screen.getByRole('button', { name: 'Completar Venta' });
    // This renewal is there before the membership is added, although its time lies ten minutes in
    // the future. Ana's inscription counts as paid, so no fee joins the cart.
    await replica.sync({
      members: [{ id: 'ana', user_id: 'u-ana', inscription_paid_at: '2025-01-01' }],
      ...renewal('known', 10),
    });
    await addMembership();
    await screen.getByRole('button', { name: 'Tarjeta' }).click();
    // Arrives after the line was added but is dated ten minutes back. Comparing times would get
    // both wrong: it would refuse for the known one and let this one pass. What counts is which
    // sales the line already knew.
    await replica.sync(renewal('late', -10));
    await charge.click();
    await expect.element(screen.getByText('A este socio le acaban de cobrar').first()).toBeVisible();
    expect(await replica.writes()).toEqual([]);

    // The new line knows the late renewal as well, so the same charge now goes through.
    await addMembership();
    await charge.click();
    await expect.element(screen.getByText('Venta Completada').first()).toBeVisible();
    // One that another desk made before, and sends later, will be told.
    await expect.poll(() => localStorage.getItem('sales:watched-money')).toContain('"knownRenewals":["late"]');
  },
);

test('nobody pays for the membership of a member who was deleted meanwhile', async () => {
  const { screen, replica } = await openPanel([membership()], { member: ana });
  // Ana is still a member when the panel opens; her deletion arrives while the membership waits in
  // the cart.
  await replica.sync({ members: [{ id: 'ana', deleted_at: '2026-03-08T12:00:00Z' }] });
  await screen.getByRole('button', { name: 'Tarjeta' }).click();
  await screen.getByRole('button', { name: 'Completar Venta' }).click();
  await expect.element(screen.getByText('Ana Ruiz ya no es socio.').first()).toBeVisible();
  expect(await replica.rows('sales')).toEqual([]);
});

test('once the sale is written the cart is empty, also with a full storage, and a notice names what failed', async () => {
  const visit = line({ id: `visit-${Date.now()}`, itemType: 'VISIT' });
  const { screen, replica } = await openPanel([visit]);
  // Taken before the spy replaces it, so that the mock can still carry out the real write.
  const { executeBatch } = replica.adapter;
  // Storage and entries break only once the sale is being written. Everything before that runs
  // normally, and the failures hit just the steps that follow.
  vi.spyOn(replica.adapter, 'executeBatch').mockImplementationOnce((statements) => {
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    vi.spyOn(useVisitCredits.getState(), 'addCredits').mockImplementation(() => {
      throw new Error('broken');
    });
    // The sale itself is really stored. That is why the notice must warn against charging again,
    // and why the cart must be empty although the storage refuses the change.
    return executeBatch(statements);
  });
  await screen.getByRole('button', { name: 'Tarjeta' }).click();
  await screen.getByRole('button', { name: 'Completar Venta' }).click();
  await expect
    .element(screen.getByText(/^La venta se registró/))
    .toHaveTextContent(
      'La venta se registró, pero no se pudo dar las entradas de la visita. No la cobres otra vez: ya está en Ventas del Corte.',
    );
  expect(usePosCartStore.getState().items).toEqual([]);
  await expect.element(screen.getByText('Carrito vacío')).toBeInTheDocument();
});

test('a member who never paid the inscription pays it once, whatever the order of member and membership, and the payment follows', async () => {
  const { screen, replica } = await openPanel([line({})], { member: ana });
  await screen.getByRole('button', { name: 'Tarjeta' }).click();
  // Here the member comes first and the memberships later. The second is made with a place of 1,
  // which gives it an id of its own. Two memberships must still bring a single inscription.
  usePosCartStore.setState({ items: [membership(), membership(1)] });
  await expect.element(screen.getByText('Inscripción agregada automáticamente al carrito')).toBeVisible();
  await screen.getByRole('button', { name: 'Completar Venta' }).click();

  await expect.element(screen.getByText('Membresía activada exitosamente')).toBeVisible();
  const details = await replica.rows('saleDetails');
  expect(details.map((row) => [row.item_type, row.total])).toEqual([
    ['MEMBERSHIP', 600],
    ['MEMBERSHIP', 600],
    ['INSCRIPTION', 300],
  ]);
  // The card was chosen for a product of 350. Its payment must have followed the cart to 600 + 600
  // + 300 = 1500.
  expect(await replica.rows('salePayments')).toMatchObject([{ payment_method: 'CARD', amount: 1500 }]);
});

test('whoever buys anything is said to have a suspended account, also when that happens at another desk meanwhile', async () => {
  const { screen, replica } = await openPanel([line({ itemType: 'VISIT' })], { member: ana });
  // Changes only the account's status; the membership stays frozen throughout, so the two warnings
  // can be told apart.
  const account = (status: 'ACTIVE' | 'SUSPENDED') =>
    replica.sync({ members: [{ id: 'ana', user_id: 'u-ana', membership_status: 'FROZEN', status }] });
  const suspended = screen.getByText(/^La cuenta de este socio está suspendida/);
  await account('SUSPENDED');
  await expect.element(suspended).toBeVisible();
  await account('ACTIVE');
  await expect.element(suspended).not.toBeInTheDocument();
  // A frozen membership concerns only whoever buys another one.
  expect(screen.getByText(/congelada/).query()).toBeNull();
  // Only now is a membership in the cart, and the warning about the frozen one appears without any
  // new sync.
  addItem(membership());
  await expect.element(screen.getByText(/^Su membresía está congelada/)).toBeVisible();
});

test('a membership that waits for its upload is told to whoever sells another one, but not the one being charged', async () => {
  const { screen, replica } = await openPanel([line({})], { member: ana });
  const paid = screen.getByText(/^Ya pagó «Anual»/);
  // The sale has no folio yet, which is how the panel tells that it still waits for its upload.
  // The inscription is paid, so it adds nothing to the cart.
  await replica.sync({
    members: [{ id: 'ana', user_id: 'u-ana', inscription_paid_at: '2025-01-01', membership_status: 'FROZEN' }],
    sales: [{ id: 'early', user_id: 'u-ana', status: 'COMPLETED', folio: null }],
    saleDetails: [{ sale_id: 'early', item_type: 'MEMBERSHIP', description: 'Anual' }],
  });
  // With only a product in the cart there is nothing to warn about; the message needs another
  // membership.
  expect(paid.query()).toBeNull();
  addItem(membership());
  await expect.element(paid).toBeVisible();
  // The folio marks the sale as uploaded, and the warning goes.
  await replica.sync({ sales: [{ id: 'early', folio: 'QRO-1' }] });
  await expect.element(paid).not.toBeInTheDocument();

  const told = vi.fn();
  // Looks at every change of the panel during the charge. A message that flashed up and vanished
  // would escape a single check at the end.
  const observer = new MutationObserver(() => screen.getByText(/^Ya pagó/).query() && told());
  observer.observe(screen.container, { childList: true, subtree: true });
  onTestFinished(() => observer.disconnect());
  await screen.getByRole('button', { name: 'Tarjeta' }).click();
  await screen.getByRole('button', { name: 'Completar Venta' }).click();
  await expect.element(screen.getByRole('dialog', { name: 'Venta Completada', exact: true })).toBeVisible();
  expect(told).not.toHaveBeenCalled();
});

// Each row gives the terminals that the computer lists, with null for a failed reading, and the
// entries expected from a visit for two. Entries are withheld when the list is empty or names only
// another branch's terminal. One that is off, belongs to no branch or cannot be read still gives
// them.
test.each<[string, { branchId: string | null; isActive: boolean }[] | null, number]>([
  ['no terminal', [], 0],
  ["another branch's terminal", [{ branchId: 'b2', isActive: true }], 0],
  ["the branch's terminal, which is off", [{ branchId: 'b1', isActive: false }], 2],
  ['a terminal of no branch', [{ branchId: null, isActive: true }], 2],
  ['a list of terminals that cannot be read', null, 2],
])('at a computer with %s, a visit gives entries only where they open a door', async (_, terminals, entries) => {
  // The credits live in a store that outlasts the test. Registered first, this resets them even if
  // a later step fails.
  onTestFinished(() => useVisitCredits.setState({ credits: 0, paidBy: [] }));
  const listDevices = async () =>
    terminals ? okListResult(terminals, terminals.length) : errorResult('DB_ERROR', 'EACCES');
  installFakeBridge({ accessControl: { listDevices } });
  const { screen, replica } = await openPanel([line({ id: `visit-${Date.now()}`, itemType: 'VISIT', quantity: 2 })]);
  // A member of this branch with a number on the device shows that the branch does use a terminal.
  // Without one, the visit would bring no word about a turnstile, as the next test checks.
  await replica.sync({ members: [{ id: 'ana', device_employee_no: '7', preferred_branch_id: 'b1' }] });
  await screen.getByRole('button', { name: 'Tarjeta' }).click();
  await screen.getByRole('button', { name: 'Completar Venta' }).click();
  const notice = entries
    ? '2 entradas disponibles para acceso'
    : 'Desde este equipo no se abre el torniquete de la sucursal';
  await expect.element(screen.getByText(notice)).toBeVisible();
  expect(useVisitCredits.getState().credits).toBe(entries);
});

test('where no terminal knows the members of the branch, a visit says nothing of a turnstile', async () => {
  // Set before the sale, so that it catches any such notice from the start.
  const told = vi.spyOn(toast, 'info');
  installFakeBridge({ accessControl: { listDevices: async () => okListResult([], 0) } });
  const { screen, replica } = await openPanel([line({ id: `visit-${Date.now()}`, itemType: 'VISIT' })]);
  // The only member known to a device belongs to another branch, so nothing suggests a turnstile
  // at b1.
  await replica.sync({ members: [{ id: 'ana', device_employee_no: '7', preferred_branch_id: 'b2' }] });
  await screen.getByRole('button', { name: 'Tarjeta' }).click();
  await screen.getByRole('button', { name: 'Completar Venta' }).click();
  // Exactly: the notice of the finished sale is a dialog too.
  await expect.element(screen.getByRole('dialog', { name: 'Venta Completada', exact: true })).toBeVisible();
  expect(told).not.toHaveBeenCalled();
});

// No member is passed, so the dialog opens without a client. The hint must be visible, yet must
// not carry the alert role that would announce it as an error.
test('a sale can be left unpaid only by a client, which is help and no error before one is chosen', async () => {
  const { screen } = await openPanel([line({})]);
  await screen.getByRole('button', { name: 'Guardar Pendiente' }).click();
  const dialog = screen.getByRole('dialog', { name: 'Guardar Venta' });
  await expect.element(dialog.getByText('Debe seleccionar un cliente para guardar la venta')).toBeVisible();
  // By its element, because the open list of clients hides the rest of the dialog from roles.
  expect(dialog.element().querySelector('[role=alert]')).toBeNull();
});

test('a sale left unpaid needs an open session only for the money taken', async () => {
  // A paused session takes no money. The same session serves both halves, so only the advance can
  // make the difference.
  const paused = { ...open, status: 'PAUSED' as const };
  const { screen, replica } = await openPanel([line({})], { member: ana, session: paused });
  await screen.getByRole('button', { name: 'Efectivo' }).click();
  await keyboard('100');
  await screen.getByRole('button', { name: 'Guardar Pendiente' }).click();
  const save = screen.getByRole('button', { name: 'Guardar venta' });
  await expect.element(screen.getByText('El anticipo de $100.00 entra en este corte de caja')).toBeVisible();
  await save.click();
  await expect.element(screen.getByText('La sesión de caja está pausada.').first()).toBeVisible();
  // The advance of 100 would enter the drawer, so the whole save is refused and not even the
  // unpaid part is stored.
  expect(await replica.writes()).toEqual([]);

  await screen.getByRole('button', { name: 'Cancelar' }).click();
  // Without the cash there is no money for the session to take, and the same button now saves the
  // sale.
  await screen.getByRole('button', { name: 'Quitar efectivo' }).click();
  await screen.getByRole('button', { name: 'Guardar Pendiente' }).click();
  await expect.element(screen.getByText('no será incluida en el corte de caja')).toBeVisible();
  await save.click();
  await expect.element(screen.getByText('Venta guardada como pendiente')).toBeVisible();
  expect(await replica.rows('sales')).toMatchObject([
    { status: 'PENDING', payment_status: 'pending', user_id: 'u-ana', cash_received: null },
  ]);
  // A payment row is written even though nothing was paid, as CASH with an amount of 0.
  expect(await replica.rows('salePayments')).toMatchObject([{ payment_method: 'CASH', amount: 0 }]);
  // The next sale is somebody else's.
  usePosCartStore.setState({ items: [line({})] });
  // The search box is back, so Ana was cleared together with the saved sale.
  await expect.element(screen.getByPlaceholder('Buscar cliente...')).toBeVisible();
});

test('what was handed over or noted for a cart that was given up is not the next customer’s', async () => {
  const { screen } = await openPanel([line({})]);
  const notes = screen.getByLabelText('Notas adicionales');
  await screen.getByRole('button', { name: 'Guardar Pendiente' }).click();
  // The note is typed and its dialog cancelled, so it belongs to a sale that was never saved.
  await notes.fill('Paga el viernes');
  await screen.getByRole('button', { name: 'Cancelar' }).click();
  await screen.getByRole('button', { name: 'Efectivo' }).click();
  await keyboard('500');
  await expect.element(screen.getByText('$150.00')).toBeVisible();
  // Emptying the cart is what gives it up; the cash and the note must go with it.
  usePosCartStore.setState({ items: [] });
  await expect.element(screen.getByText('Carrito vacío')).toBeVisible();
  // At 480 the new cart costs less than the 500 handed over before. Had that amount survived, it
  // would cover the total and the button checked below would be enabled.
  usePosCartStore.setState({ items: [line({ price: 480, total: 480 })] });
  await expect.element(screen.getByText('Requerido')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Pagar' })).toBeDisabled();
  await screen.getByRole('button', { name: 'Guardar Pendiente' }).click();
  await expect.element(notes).toHaveValue('');
});
