/** A cashier's turn in the real window, by keyboard; its second half without the server. */
import { randomUUID } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '../main/shell/files/testing/temporary-folder';
import { DEMO_PRINTER } from '../main/services/printing/print-outlet';
import { readTicket } from '../main/services/printing/ticket-picture';
import { DEMO_PASSWORD } from '../service/demo/essentials';
import { startService } from '../service/start';
import { startDesk } from './desk';

/**
 * Builds one statement with its parameters: `{ a: 1, b: 2 }` gives the columns `a,b`, the marks
 * `?,?` and the params `[1, 2]`. Keys and values of one object come in the same order, so each
 * value meets its column. Table and column names go into the SQL text unescaped and must be
 * literals from this code.
 */
const insert = (table: string, row: Record<string, string | number | null>) => ({
  sql: `INSERT INTO ${table} (${Object.keys(row).join()}) VALUES (${Object.keys(row).fill('?').join()})`,
  params: Object.values(row),
});

/** The rows of a sale as the desk records it. */
function saleOf(session: { id: string; branch_id: string; user_id: string }, total: number, cash: number) {
  // The detail and the payment both point to the sale by this id, so the three rows must be
  // written together.
  const id = randomUUID();
  const now = new Date().toISOString();
  const common = { created_at: now, updated_at: now, is_synced: 0 };
  // With 90 of 90 the sale is COMPLETED and paid. With 50.10 of 198.80 it is PENDING and partial,
  // and 148.70 remains. Cash above the total would make the remaining amount negative, since no
  // change is worked out here.
  const isPaid = cash >= total;
  return [
    insert('sales', {
      ...common,
      id,
      branch_id: session.branch_id,
      session_id: session.id,
      cashier_user_id: session.user_id,
      subtotal: total,
      total,
      payment_method: 'CASH',
      status: isPaid ? 'COMPLETED' : 'PENDING',
      payment_status: isPaid ? 'paid' : 'partial',
      paid_amount: cash,
      remaining_amount: total - cash,
    }),
    insert('sale_details', {
      ...common,
      id: randomUUID(),
      sale_id: id,
      item_type: 'VISIT',
      description: 'Visita',
      quantity: 1,
      unit_price: total,
      subtotal: total,
      total,
    }),
    insert('sale_payments', {
      ...common,
      id: randomUUID(),
      sale_id: id,
      session_id: session.id,
      received_by_id: session.user_id,
      payment_method: 'CASH',
      amount: cash,
      payment_date_time: now,
      is_reversal: 0,
    }),
  ];
}

// The drawer starts with 500.10 and takes in 90 + 350 + 50.10 + 148.70 = 638.80. The cancelled
// sale gives 350 back, so 500.10 + 638.80 - 350 = 788.90 must be in it at the end. Screen, ticket
// and server are all held to these figures.
test('opened, sold in, a sale cancelled, a payment taken, counted and closed: drawer, ticket and books agree', async () => {
  const service = await startService();
  onTestFinished(() => service.close());
  const jobs = temporaryFolder();
  const { page } = await startDesk({
    env: { VITE_API_URL: service.apiAddress, VITE_POWERSYNC_URL: service.address, KORVANE_PRINTER_FOLDER: jobs },
  });
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  const see = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
  /** What the keyboard reaches by Tab, it also presses. */
  const pressButton = async (name: string | RegExp) => {
    // Walks the focus with Tab until the button itself holds it, so a button that the keyboard
    // cannot reach fails the test. After 81 presses without success it throws instead of circling
    // for ever.
    const button = page.getByRole('button', { name }).first();
    await button.waitFor();
    for (let steps = 0; !(await button.evaluate((element) => element === document.activeElement)); steps++) {
      if (steps > 80) throw new Error(`Tab never reaches ${name}`);
      await press('Tab');
    }
    await press('Enter');
  };
  // Runs the statements in the desk's own database through the window's bridge, so a sale can be
  // recorded with or without the server.
  const write = (statements: object[]) =>
    page.evaluate((batch) => window.api!.db.executeBatch(batch as never), statements);

  await page.locator('input[type=email]:focus').waitFor();
  await page.keyboard.type('gerencia@animo.example');
  await press('Tab');
  await page.keyboard.type(DEMO_PASSWORD);
  await press('Enter');
  await page.getByRole('navigation').getByText('Ventas / Rentas').waitFor();
  // Automatic printing is switched off, so that the printer's folder holds just the ticket asked
  // for after closing, and its first file can be read as that ticket.
  await page.evaluate(
    (printerName) => window.api!.workstation.updatePrinterConfig({ printerName, autoPrintTicket: false }),
    DEMO_PRINTER,
  );
  await page.evaluate("location.hash = '#/day-sales'");

  await pressButton('Abrir Corte de Caja');
  await see('Balance Inicial');
  await page.keyboard.type('500.10');
  await press('Enter');
  await page.waitForURL(/#\/sales$/);
  // The drawer is opened on the desk, so its row may reach the server a little later. The ids are
  // read once it is there, because the sales below must name this session, its branch and its
  // user.
  const session = (await soonOnServer()) as { id: string; branch_id: string; user_id: string };
  async function soonOnServer() {
    await expect.poll(() => service.store.get('SELECT id FROM cash_register_sessions')).toBeTruthy();
    return service.store.get('SELECT id, branch_id, user_id FROM cash_register_sessions');
  }
  await page.evaluate("location.hash = '#/day-sales'");
  await see('Sin resultados');

  await write(saleOf(session, 90, 90));
  await write(saleOf(session, 350, 350));
  // The rows were written without a folio, so this number shows that one has been assigned since.
  await see('#QRO-000002');
  await pressButton('Acciones de la venta QRO-000002');
  await press('ArrowUp', 'Enter');
  await see('¿Anular esta venta?');
  await page.keyboard.type('Se arrepintió');
  await pressButton('Anular venta');
  await see('Venta anulada');

  // From here until the server is switched on again, the debt, the count, the closing and the
  // ticket depend on the desk alone.
  service.set({ restUp: false, syncUp: false });
  await write(saleOf(session, 198.8, 50.1));
  await page.getByRole('tab', { name: 'Pendientes' }).focus();
  await press('Enter');
  await see('Debe');
  await pressButton(/Acciones de la venta/);
  await press('ArrowDown', 'Enter');
  await see('Monto a Pagar');
  // Nothing is typed, so Enter accepts the proposed amount, which is the whole debt: 198.80 -
  // 50.10 = 148.70.
  await press('Enter');
  await see('Pago de $148.70 registrado exitosamente');

  await pressButton('Cerrar Corte');
  await see('¿Cuánto efectivo hay en el cajón?');
  await page.keyboard.type('700');
  // The reload must wait until the draft is stored, or there might be no count to resume.
  await expect.poll(() => page.evaluate("localStorage['cash-cut:count-drafts']")).toContain('700');
  await page.reload();
  await pressButton('Cerrar Corte');
  await page.getByText('Retomamos tu conteo').waitFor();
  await page.getByLabel('¿Cuánto efectivo hay en el cajón?').focus();
  // Submits the resumed 700 as the first count: 788.90 - 700 = 88.90 is missing. The recount then
  // matches, but the ticket must still name the first figure.
  await press('Enter');
  await see('Faltan $88.90 en el cajón');
  await pressButton('Volver a contar');
  await page.getByLabel('¿Cuánto efectivo hay en el cajón?').focus();
  await page.keyboard.type('788.90');
  await press('Enter');
  await see('La caja cuadra');
  await pressButton('Cerrar corte');
  await see('Corte cerrado');
  await pressButton('Imprimir ticket');
  await see('Corte de caja impreso correctamente');
  await pressButton('Listo');
  await see('Sin Corte Activo');

  const [job] = readdirSync(jobs);
  // Keeps the text lines of the ticket and drops its other pieces. Runs of spaces shrink to one,
  // so the expected lines do not depend on how the columns are padded.
  const ticket = readTicket(readFileSync(path.join(jobs, job!))).flatMap((piece) =>
    piece.kind === 'line' ? piece.text.replace(/ +/g, ' ').trim() : [],
  );
  // The two completed sales are 90 and 198.80, together 288.80. The cancelled 350 still counts as
  // cash taken in and is set against the returns.
  expect(ticket).toEqual(
    expect.arrayContaining([
      'Efectivo Ing: $638.80',
      'Devoluciones -$350.00',
      'Esperado: $788.90',
      'Contado: $788.90',
      'Completadas (2) $288.80',
      'Pendientes: 0',
    ]),
  );
  // The lines are joined because this note may be broken across several of them.
  expect(ticket.join(' ')).toContain('Contado: $788.90 / Esperado: $788.90 1er conteo: $700.00');

  service.set({ restUp: true, syncUp: true });
  const books = () =>
    service.store.get(
      `SELECT status, total_sales, total_returns, expected_closing_balance, actual_closing_balance, discrepancy
       FROM cash_register_sessions`,
    );
  // What was done offline is sent only now, so the server's books are polled until they show the
  // same figures as the ticket.
  await expect.poll(books, { timeout: 30_000 }).toEqual({
    status: 'CLOSED',
    total_sales: 638.8,
    total_returns: 350,
    expected_closing_balance: 788.9,
    actual_closing_balance: 788.9,
    discrepancy: 0,
  });
});
