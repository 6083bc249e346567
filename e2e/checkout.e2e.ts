/** Charging sales by keyboard in the real window: screen, ticket, replica and backend agree. */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { signIn } from '../service/testing/rest-client';
import { readSummary } from './desk';
import { openGym } from './gym';

/**
 * The same query runs on the desk and on the server, so the results can be compared row by row.
 * Order of creation lets the test name the three sales by position.
 */
const SALES = `SELECT id, folio, status, payment_status, total, vat, payment_method, cash_received, change, paid_amount,
  remaining_amount FROM sales ORDER BY created_at`;
/**
 * The payments of one mixed sale can share a time, so the method decides between them: CARD comes
 * before CASH.
 */
const PAYMENTS = 'SELECT payment_method AS method, amount FROM sale_payments ORDER BY created_at, payment_method';

test('a first membership in cash and by card, a visit and a pending sale while offline are each recorded once', async () => {
  const {
    service,
    page,
    press,
    type,
    see,
    focused,
    rows: rowsHere,
    printed,
  } = await openGym({ as: 'caja', prints: true });
  const manager = await signIn(service, 'gerencia@animo.example');
  const [planId, memberId, userId, categoryId] = [randomUUID(), randomUUID(), randomUUID(), randomUUID()];
  await manager.call('POST /memberships', { id: planId, name: 'Mensual', price: 549, durationDays: 30 });
  await manager.call('POST /members', {
    id: memberId,
    newUserId: userId,
    firstName: 'Ximena',
    lastName: 'Robles',
    joinDate: new Date().toISOString().slice(0, 10),
  });
  await manager.call('POST /product-categories', { id: categoryId, name: 'Barra' });
  const bar = { id: randomUUID(), categoryId, name: 'Barra de avena', sku: 'BAR-1', salePrice: 33.35, currentStock: 9 };
  expect((await manager.call('POST /products', bar)).status).toBe(201);

  // The desk will sell this product while the server is down, so it must have arrived before that.
  await expect.poll(() => rowsHere('SELECT id FROM products')).toEqual([{ id: bar.id }]);

  const isFocused = (role: 'button' | 'textbox', name: string) =>
    expect
      .poll(() => page.getByRole(role, { name }).evaluate((element) => element === document.activeElement))
      .toBe(true);
  /** The lines of the latest ticket that hold an amount. */
  const amountsPrinted = (count: number) => {
    // The exact number of tickets also shows that the second Enter of a charge did not print
    // another one.
    expect(printed()).toHaveLength(count);
    return printed()
      .at(-1)!
      .filter((line) => /\d\.\d\d/.test(line));
  };
  /** Presses the main button twice, as a hurried cashier does. */
  const charge = async () => {
    // The button must hold the focus first, or the two quick presses would go to another control.
    await isFocused('button', 'Completar Venta');
    await press('Enter', 'Enter');
    await see('Ticket impreso automáticamente');
    await readSummary(page).waitFor();
  };

  await page.evaluate("location.hash = '#/day-sales'");
  await page.getByRole('button', { name: 'Abrir Corte de Caja' }).press('Enter');
  await see('Balance Inicial');
  await type('500');
  await press('Enter');
  await page.waitForURL(/#\/sales$/);
  await see('Corte Activo');

  // As the renewal page sends them.
  await page.evaluate("location.hash = '#/members'");
  await page.evaluate(
    ([member, plan]) => {
      // Both entries must be stored before the address changes, because the till picks them up
      // when it opens. Opening the drawer had already led to the till, so the step to the members
      // page makes this a real change of page.
      sessionStorage.setItem('pos_preselected_member', member!);
      sessionStorage.setItem('pos_preselected_membership', plan!);
      location.hash = '#/sales';
    },
    [
      JSON.stringify({ memberId, userId, memberName: 'Ximena Robles', needsMembership: false }),
      JSON.stringify({
        membershipId: planId,
        membershipName: 'Mensual',
        price: 549,
        durationDays: 30,
        description: '',
      }),
    ],
  );
  await see('Inscripción agregada automáticamente al carrito');
  // Cash of 500 is entered first and a card payment of 500 after it. The total is 549 + 400 = 949,
  // so the card leaves 449 to cash, and 500 - 449 = 51 goes back.
  await press('Alt+c');
  await isFocused('button', 'Efectivo');
  await press('Enter');
  await type('500');
  await press('Alt+c');
  await isFocused('button', 'Tarjeta');
  await press('Enter');
  await isFocused('textbox', 'Importe en tarjeta');
  await type('500');
  await press('Enter');
  await charge();
  await see('Cambio $51.00');
  // Tax is split off line by line: 549 / 1.16 = 473.28 and 400 / 1.16 = 344.83, together 818.11.
  // Dividing the total of 949 at once would give 818.10, so the ticket shows that rounding happens
  // for each line.
  expect(amountsPrinted(1)).toEqual([
    '1 x $549.00 $549.00',
    '1 x $400.00 $400.00',
    'Subtotal $818.11',
    'IVA $130.89',
    'TOTAL $949.00',
    'Efectivo $449.00',
    'Recibido $500.00',
    'Cambio -$51.00',
    'Tarjeta $500.00',
  ]);
  await press('Enter');

  service.set({ restUp: false, syncUp: false });
  await press('Alt+v');
  await see('$90.00');
  // Keeps the cart as it is with the visit in it and not yet paid. The end of the test puts this
  // state back.
  const cartBeforeCharge = await page.evaluate<string>("localStorage.getItem('pos-cart-storage')");
  await press('Alt+c', 'Enter');
  await page.locator('input:focus').waitFor();
  await type('200');
  await press('Enter');
  await charge();
  // Without the server the sale has no folio yet, but the ticket must still be printed.
  await see('Folio pendiente de sincronizar');
  expect(amountsPrinted(2).slice(-4)).toEqual([
    'TOTAL $90.00',
    'Efectivo $90.00',
    'Recibido $200.00',
    'Cambio -$110.00',
  ]);
  await press('Enter');

  await press('/');
  await type('avena');
  await press('Enter');
  await see('Barra de avena agregado al carrito');
  await press('Alt+c', 'Enter');
  await page.locator('input:focus').waitFor();
  // Only 10.10 of 33.35 is paid, so 23.25 stays owed. A debt needs a debtor, which is why the
  // focus moves to the client field next.
  await type('10.10');
  await page.getByRole('button', { name: 'Guardar Pendiente' }).press('Enter');
  await focused('Cliente');
  await type('ximena');
  // Enter picks the option, so the search must have found the member first.
  await page.getByRole('option', { name: /Ximena Robles/ }).waitFor();
  await press('Enter');
  // It waits until the debtor's loyalty is known.
  await page.getByRole('button', { name: 'Guardar venta', disabled: false }).press('Enter');
  await see('Venta guardada como pendiente');

  service.set({ restUp: true, syncUp: true });
  // A folio on each sale is the sign that the server has taken in those made offline. Only then
  // can both sides be compared.
  await expect
    .poll(async () => (await rowsHere('SELECT 1 FROM sales WHERE folio IS NULL')).length, { timeout: 30_000 })
    .toBe(0);
  const [first, visit, pending] = await rowsHere(SALES);
  expect(await rowsHere(SALES)).toEqual(service.store.all(SALES));
  expect(first).toMatchObject({
    total: 949,
    cash_received: 500,
    change: 51,
    paid_amount: 949,
    payment_method: 'MIXED',
  });
  expect(visit).toMatchObject({ total: 90, cash_received: 200, change: 110, paid_amount: 90, payment_status: 'paid' });
  expect(pending).toMatchObject({ total: 33.35, paid_amount: 10.1, remaining_amount: 23.25, status: 'PENDING' });
  // Cash is recorded without the change: 449 and not the 500 handed over, 90 and not 200. Four
  // rows in all also mean that no sale was sent twice.
  const payments = [
    { method: 'CARD', amount: 500 },
    { method: 'CASH', amount: 449 },
    { method: 'CASH', amount: 90 },
    { method: 'CASH', amount: 10.1 },
  ];
  expect(await rowsHere(PAYMENTS)).toEqual(payments);
  expect(service.store.all(PAYMENTS)).toEqual(payments);
  expect(
    service.store.get('SELECT membership_status, inscription_paid_at IS NOT NULL AS has_joined FROM members'),
  ).toEqual({ membership_status: 'ACTIVE', has_joined: 1 });

  const cashier = await signIn(service, 'caja@animo.example');
  const { id } = service.store.get<{ id: string }>('SELECT id FROM cash_register_sessions')!;
  // The drawer must hold 500 + 449 + 90 + 10.10 = 1049.10. The 500 paid by card is not part of it.
  const count = { actualClosingBalance: 1049.1, closingNotes: null };
  expect((await cashier.call(`POST /cash-register-sessions/${id}/close`, count)).body).toMatchObject({
    expectedClosingBalance: 1049.1,
    discrepancy: 0,
  });

  // After a power cut the browser knows an earlier state of the cart.
  await page.evaluate((stored) => {
    // The old cart holds the visit that has been sold since. Reloading makes the till start from
    // the stored state, and it must recognise the sale and empty the cart instead of offering to
    // charge it again.
    localStorage.setItem('pos-cart-storage', stored);
    location.reload();
  }, cartBeforeCharge);
  await see('La venta del carrito ya estaba registrada');
  await see('Carrito vacío');
});
