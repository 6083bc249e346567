/** Setting up a branch and its printer in the real window, and finding it on the next ticket. */
import { expect, test } from 'vitest';
import { openGym } from './gym';

// Each setting is saved on its own page first, and one visit is then sold so that a single ticket
// has to show all of them. The terminal comes first because the sale's ticket needs a printer and
// automatic printing.
test("the branch's new sales prefix, tax and footer are all on its next ticket", async () => {
  const { page, store, rows, printed, goTo, see, type, press, pressButton } = await openGym({ as: 'direccion' });
  const dialog = page.getByRole('alertdialog');

  await goTo('#/admin/workstation');
  await page.getByRole('combobox', { name: 'Impresora' }).click();
  await page.getByRole('option').first().click();
  await pressButton('Imprimir Prueba');
  await see('Ticket de prueba enviado a la impresora');
  expect(printed()[0]).toContain('Terminal de Prueba');
  await page.getByRole('checkbox', { name: 'Imprimir ticket automáticamente' }).click();
  await pressButton('Guardar Configuración');
  await see('Configuración de terminal guardada');

  await goTo('#/branch-config');
  // The stored prefix must be on screen before the field is filled. The preview then shows the
  // lower-case entry in capitals, before anything is saved.
  await see('QRO-000001');
  await page.getByRole('region', { name: 'Folio de Ventas' }).getByLabel('Prefijo').fill('tij');
  await see('TIJ-000001');
  await press('Enter');
  await see('Prefijo de ventas guardado correctamente');

  await page.getByRole('tab', { name: 'Impuestos' }).click();
  await page.getByRole('radio', { name: 'IVA 8 %' }).click();
  await pressButton('Guardar impuestos');
  // A double click on the confirmation must still leave one rate for the branch, so the query
  // below expects exactly one row.
  await dialog.getByRole('button', { name: 'Guardar impuestos' }).dblclick();
  await see(/^Guardado$/);
  expect(store.all('SELECT rate FROM tax_rates WHERE branch_id IS NOT NULL')).toEqual([{ rate: 0.08 }]);

  await goTo('#/printer-config');
  await page.getByLabel('Mensaje de pie de ticket').fill('Nos vemos en Tijuana');
  await pressButton('Guardar Mensaje');
  await expect
    .poll(() => rows('SELECT ticket_footer_message AS footer FROM "BRANCH_TICKET_BRANDING"'))
    .toContainEqual({ footer: 'Nos vemos en Tijuana' });

  await goTo('#/day-sales');
  await page.getByRole('button', { name: 'Abrir Corte de Caja' }).press('Enter');
  await see('Balance Inicial');
  await type('500');
  await press('Enter');
  // The drawer's page says "Corte Activo" too, and the till's tiles have the same price.
  await page.getByRole('button', { name: 'Visita' }).waitFor();
  await see('Corte Activo');
  await press('Alt+v');
  await page.getByLabel('Carrito').getByText('$90.00').first().waitFor();
  await press('Alt+c', 'Enter');
  await page.locator('input:focus').waitFor();
  await type('90');
  await press('Enter');
  await page.getByRole('button', { name: 'Completar Venta' }).press('Enter');
  await see('Ticket impreso automáticamente');

  // Index 0 holds the test ticket from the terminal's page, so the sale is at 1. Its price
  // includes the tax: 90 / 1.08 = 83.33, and 90 - 83.33 = 6.67.
  const ticket = printed()[1]!.join('\n');
  for (const line of ['TIJ-000001', 'Subtotal $83.33', 'IVA $6.67', 'Nos vemos en Tijuana'])
    expect(ticket).toContain(line);
});
