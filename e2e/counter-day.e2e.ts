/** A whole day at the counter in the real window, while the network comes and goes: no peso is lost or doubled. */
import { expect, test } from 'vitest';
import { products } from '../main/powersync/tables/products.tables';
import type { RunningService } from '../service/start';
import { readSummary } from './desk';
import { openGym } from './gym';

/**
 * Plays one day of a cashier through the window, then compares the tickets, the backend's tables
 * and the replica with fixed figures. stockShelf sets the prices while the gym is prepared,
 * openCounter adds selling verbs to the gym, and the test calls them in an order where later steps
 * need what earlier ones left: the drawer opened offline takes the sales, which are then
 * cancelled, settled and counted. Answers are dropped at chosen requests, so a repeat that was
 * booked twice would show as an extra row or a wrong sum. The amounts build on each other, so
 * changing one price or payment moves later figures too.
 */
type Product = Record<'id' | 'name' | 'barcode', string> & { current_stock: number };

/** Two products with known prices, and no open drawer. */
function stockShelf({ store }: RunningService): Product[] {
  // Read before the prices change, so current_stock is the opening stock that the last check
  // starts from. More than five pieces are enough for the two waters and two juices sold.
  const shelf = store.all<Product>(
    `SELECT id, name, barcode, current_stock FROM products
     WHERE barcode IS NOT NULL AND variant_group_id IS NULL AND current_stock > 5 ORDER BY name LIMIT 2`,
  );
  store.transaction(() => {
    // Amounts that binary fractions can't hold.
    store.update(products, shelf[0]!.id, { sale_price: 50.1 });
    store.update(products, shelf[1]!.id, { sale_price: 148.7 });
    // One price for all plans, so the test can pick the first in the list without knowing which it
    // is.
    store.sql.exec('UPDATE memberships SET price = 549.9');
    store.sql.exec(`UPDATE cash_register_sessions SET status = 'CLOSED' WHERE status <> 'CLOSED'`);
  });
  return shelf;
}

async function openCounter() {
  // Filled by prepare while openGym runs, so it may be read only after that await; the returned
  // object takes its value then.
  let shelf: Product[] = [];
  const gym = await openGym({
    members: 60,
    as: 'gerencia',
    prints: true,
    prepare: (service) => (shelf = stockShelf(service)),
  });
  const { store, page, press, type, see } = gym;
  /** With cash first, then by card. */
  const pay = async (amount: string) => {
    await press('Alt+c', 'Enter');
    await page.locator('input:focus').waitFor();
    await type(amount);
  };

  return {
    ...gym,
    shelf,
    // Replaces the gym's own scan, which takes a bare code, and returns once the cart names the
    // product.
    async scan({ barcode, name }: Product) {
      await gym.scan(barcode);
      await page.getByLabel('Carrito').getByText(name).waitFor();
    },
    pay,
    async charge(done: string, cash: string, card?: string) {
      await pay(cash);
      if (card) await pay(card);
      // Both payments must be in before this, since these keys finish the sale.
      await press('Enter', 'Enter');
      await see(done);
      // The summary ignores keys until it counts as read, so the Enter that closes it has to wait
      // for this.
      await readSummary(page).waitFor();
      await see('Ticket impreso automáticamente');
      await press('Enter');
      // Otherwise the next scan or key could still land on the closing summary.
      await page.getByText('Venta Completada', { exact: true }).waitFor({ state: 'hidden' });
    },
    /** The server assigns it, so this waits until the sale with that total has been uploaded. */
    async folioOf(total: number) {
      // The total is compared exactly, so a sum stored with a binary remainder would not be found
      // and the poll would time out. The test's totals differ from each other, so each one picks
      // out a single sale of the day.
      const find = () => store.get<{ folio: string }>('SELECT folio FROM sales WHERE total = ?', total)?.folio;
      await expect.poll(find, { timeout: 30_000 }).toBeTruthy();
      return find()!;
    },
  };
}

test('open, sell, register, owe, cancel, count and close: drawer, backend and tickets agree to the cent', async () => {
  const counter = await openCounter();
  const { service, store, page, press, type, see, focused, pressButton, scan, pay, charge } = counter;
  /** Its entries take keys once one of them has the focus. */
  const openMenuOf = async (folio: string) => {
    await pressButton(`Acciones de la venta ${folio}`);
    await page.locator('[role=menuitem]:focus').waitFor();
  };
  const { goTo, goOffline, goOnline } = counter;
  const [water, juice] = counter.shelf as [Product, Product];
  // Taken before the first action: the closing queries use it to leave out the records that the
  // gym was filled with.
  const began = new Date().toISOString();

  // The day begins without internet.
  goOffline();
  await goTo('#/day-sales');
  await pressButton('Abrir Corte de Caja');
  await see('Balance Inicial');
  await type('500.10');
  await press('Enter');
  await page.waitForURL(/#\/sales$/);
  await see('Corte Activo');
  await scan(water);
  await scan(water);
  await scan(juice);
  // 2 x 50.10 + 148.70 = 248.90. The card covers 100.00, so of the 200.00 in cash 148.90 stays in
  // the drawer and 51.10 is change.
  await charge('Venta completada exitosamente', '200', '100');

  // The network returns, but fails again before the desk receives the server's response.
  for (const route of ['POST /cash-register-sessions/open', 'POST /sales', 'POST /members'])
    service.next({ route, dropAnswer: true });
  // The lost answers are arranged first, because the drawer and the sale made offline may be sent
  // as soon as the network is back.
  goOnline();
  await goTo('#/members/new');
  await focused('Correo Electrónico');
  for (const text of ['zoraida@correo.mx', '4429990011', 'Zoraida', 'Núñez Peña', '05061990']) {
    await type(text);
    await press('Tab');
  }
  await press('Tab', 'Enter');
  // Letters typed before an option has the focus would not choose from the list.
  await page.locator('[role=option]:focus').waitFor();
  await type('Fem');
  await press('Enter');
  // Until this list is gone, its options could be taken for those of the next search.
  await page.getByRole('listbox').waitFor({ state: 'detached' });
  await press('Tab');
  await type('cent');
  await page.getByRole('option').first().waitFor();
  await press('Enter', 'Tab', 'Tab', 'Tab', 'Enter');
  await focused('Nombre completo');
  await page.getByRole('button', { name: 'Siguiente' }).click();
  await page.getByRole('checkbox', { name: /^Declaro/ }).press('Space');
  await page.getByRole('button', { name: 'Siguiente' }).click();
  await page.getByRole('button', { name: 'Registrar Socio' }).click();
  await focused('Ir al Punto de Venta');
  await press('Enter');

  await page.getByRole('button', { name: 'Agregar Membresía' }).first().click();
  const plans = page.getByRole('list', { name: 'Planes' });
  await plans.getByRole('button').first().click();
  await press('Enter');
  await plans.waitFor({ state: 'hidden' });
  await see('Inscripción agregada automáticamente al carrito');
  // The plan at 549.90 and the enrolment at 400.00 make 949.90, so the change is 50.10.
  await charge('Membresía activada exitosamente', '1000');

  // Offline again, the member pays part of a juice and owes the rest.
  goOffline();
  await scan(juice);
  await page.getByPlaceholder('Buscar cliente...').fill('zoraida');
  await page.getByRole('option').first().click();
  // Only pay, not charge: the sale stays open with 148.70 - 50.10 = 98.60 owing.
  await pay('50.10');
  await pressButton('Guardar Pendiente');
  await pressButton('Guardar venta');
  await see('Venta guardada como pendiente');

  goOnline();
  await goTo('#/day-sales');
  const regretted = await counter.folioOf(248.9);
  const owed = await counter.folioOf(148.7);
  await openMenuOf(regretted);
  await page.getByRole('menuitem', { name: 'Anular' }).press('Enter');
  await focused('Motivo de la anulación');
  await type('Se arrepintió');
  // Arranged just before the button, so that it is this cancellation whose answer gets lost.
  service.next({ route: 'POST /sales/:id/cancel', dropAnswer: true });
  await pressButton('Anular venta');
  await see('Venta anulada');
  await page.getByRole('row', { name: regretted }).waitFor({ state: 'hidden' });

  await page.getByRole('tab', { name: 'Pendientes' }).press('Enter');
  await openMenuOf(owed);
  await page.getByRole('menuitem', { name: 'Registrar Pago' }).press('Enter');
  await see('Monto a Pagar');
  // The payment form has only just come up, and an Enter sent too early would be ignored.
  await counter.read();
  service.next({ route: 'POST /sale-payments', dropAnswer: true });
  // No amount is typed, so this accepts the one the form proposes, which must be the 98.60 still
  // owed.
  await press('Enter');
  await see('Pago de $98.60 registrado exitosamente');
  await page.getByRole('tab', { name: 'Completadas' }).press('Enter');
  await openMenuOf(owed);
  await press('Enter');
  await pressButton('Reimprimir Ticket');
  await see('Ticket reimpreso correctamente');
  await press('Escape');

  // Offline: the drawer is miscounted, the count is lost with the window, then it is counted again and signed.
  goOffline();
  // A locator is looked up anew at each use, so this one still works after the reload.
  const count = page.getByLabel('¿Cuánto efectivo hay en el cajón?');
  await pressButton('Cerrar Corte');
  await count.and(page.locator(':focus')).waitFor();
  await type('1500');
  // The draft must be stored before the reload, or there would be no count to resume.
  await expect.poll(() => page.evaluate("localStorage['cash-cut:count-drafts']")).toContain('1500');
  await page.reload();
  await pressButton('Cerrar Corte');
  await see('Retomamos tu conteo');
  await counter.read();
  await count.press('Enter');
  // The resumed count of 1500.00 against the expected 1598.70.
  await see('Faltan $98.70 en el cajón');
  await pressButton('Volver a contar');
  await count.focus();
  // Opening 500.10 plus cash of 148.90, 949.90, 50.10 and 98.60, less the 148.90 handed back for
  // the cancelled sale, gives 1598.70. The card payment never enters this sum.
  await type('1598.70');
  await press('Enter');
  await see('La caja cuadra');
  await pressButton('Cerrar corte');
  await see('Corte cerrado');
  await pressButton('Imprimir ticket');
  await see('Corte de caja impreso correctamente');
  await pressButton('Listo');
  await see('Sin Corte Activo');

  goOnline();
  // The backend is read once below, so everything must have arrived by now, and nothing may have
  // been refused.
  await expect.poll(counter.unsent, { timeout: 30_000 }).toEqual({ waiting: 0, refused: 0 });

  // Every amount on every ticket.
  expect(counter.printed().map((lines) => lines.filter((line) => line.includes('$')))).toEqual([
    [
      '2 x $50.10 $100.20',
      '1 x $148.70 $148.70',
      'Subtotal $214.57',
      'IVA $34.33',
      'TOTAL $248.90',
      'Efectivo $148.90',
      'Recibido $200.00',
      'Cambio -$51.10',
      'Tarjeta $100.00',
    ],
    [
      '1 x $549.90 $549.90',
      '1 x $400.00 $400.00',
      'Subtotal $818.88',
      'IVA $131.02',
      'TOTAL $949.90',
      'Efectivo $949.90',
      'Recibido $1000.00',
      'Cambio -$50.10',
    ],
    ['1 x $148.70 $148.70', 'Subtotal $128.19', 'IVA $20.51', 'TOTAL $148.70', 'Efectivo $50.10', 'Efectivo $98.60'],
    [
      'Ingresos: $1247.50',
      'Egresos: -$148.90',
      'Balance: $1098.60',
      'Efectivo Ing: $1247.50',
      'Efectivo Egr: -$148.90',
      'Tarjeta Ing: $0.00',
      'Tarjeta Egr: $0.00',
      'Transfer Ing: $0.00',
      'Transfer Egr: $0.00',
      'Completadas (2) $1098.60',
      'Devoluciones -$148.90',
      'Total: -$148.90',
      'Fondo Inicial: $500.10',
      'Esperado: $1598.70',
      'Contado: $1598.70',
      'Contado: $1,598.70 / Esperado:',
      '$1,598.70 1er conteo: $1,500.00',
    ],
  ]);

  // The backend's records, and the replica's copy of them.
  const books = {
    drawers: [['CLOSED', 500.1, 1247.5, 148.9, 1598.7, 1598.7, 0]],
    sales: [
      ['CANCELLED', 248.9, 0],
      ['COMPLETED', 949.9, 949.9],
      ['COMPLETED', 148.7, 148.7],
    ],
    payments: [
      ['CARD', 100, 1],
      ['CASH', 50.1, 0],
      ['CASH', 98.6, 0],
      ['CASH', 148.9, 1],
      ['CASH', 949.9, 0],
    ],
    movements: [
      ['RETURN', 148.9],
      ['SALE_PAYMENT', 50.1],
      ['SALE_PAYMENT', 98.6],
      ['SALE_PAYMENT', 148.9],
      ['SALE_PAYMENT', 949.9],
    ],
    memberships: [['ACTIVE']],
    members: [['Zoraida', 1]],
    stock: [[water.current_stock], [juice.current_stock - 1]],
  };
  // Each query takes exactly one parameter, because both readers pass only the starting time; the
  // stock query has no date to filter, yet uses it up. The columns must stand in the order of the
  // values in books. julianday compares moments rather than text, so timestamps may be written
  // differently.
  const read: Record<keyof typeof books, string> = {
    drawers: `SELECT status, opening_balance, total_sales, total_returns, expected_closing_balance,
      actual_closing_balance, discrepancy FROM cash_register_sessions WHERE julianday(opened_at) > julianday(?)`,
    sales: 'SELECT status, total, paid_amount FROM sales WHERE julianday(created_at) > julianday(?) ORDER BY folio',
    payments:
      'SELECT payment_method, amount, is_reversal FROM sale_payments WHERE julianday(created_at) > julianday(?) ORDER BY 1, 2',
    movements:
      'SELECT transaction_type, amount FROM cash_register_transactions WHERE julianday(date_time) > julianday(?) ORDER BY 1, 2',
    memberships: 'SELECT status FROM membership_history WHERE julianday(created_at) > julianday(?)',
    members: `SELECT u.name, julianday(m.inscription_paid_at) > julianday(?) FROM members m JOIN "USERS" u ON u.id = m.user_id
      WHERE u.email = 'zoraida@correo.mx'`,
    stock: `SELECT current_stock FROM products WHERE ? > '' AND sale_price IN (50.1, 148.7) ORDER BY sale_price`,
  };
  // Turns each row into a plain list of its values, so the column names drop out and one
  // expectation serves both databases. It awaits the rows, as the backend gives them at once and
  // the replica later.
  const readAll = async (rowsOf: (sql: string) => object[] | Promise<object[]>) =>
    Object.fromEntries(
      await Promise.all(
        Object.entries(read).map(async ([name, sql]) => [name, (await rowsOf(sql)).map((row) => Object.values(row))]),
      ),
    );
  expect(await readAll((sql) => store.all(sql, began))).toEqual(books);
  // Polled, since the replica may still lag behind the backend that was just checked.
  await expect.poll(() => readAll((sql) => counter.rows(sql, began)), { timeout: 20_000 }).toEqual(books);
}, 180_000);
