/*
 * Renders the analysis page with stock, count and cash drawer rows and checks the sentences, sums
 * and names that come out. The base case is a shortage of four pieces in a window of seven days;
 * the other tests change the earlier count, the rights or the product. Text is often matched
 * across several elements at once, so a label, its figure and whatever follows it are checked
 * together, in order.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { READ_FAILED_TEXT } from '@/common/async/read';
import { authTokenService } from '@/common/session/session';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { COUNT_ID, COUNT_ROWS, countLine } from '../testing/count-rows';
import { DiscrepancyAnalysisPage } from './discrepancy-analysis-page';

const ANALYSIS = 'resources.inventory.counts.analysis';

/** Seven days before the count of `COUNT_ROWS`, which found 5. */
const earlier = (counted_qty: number) =>
  countLine('barra', { id: 'earlier', count_id: 'c0', counted_qty, counted_at: '2026-02-26T20:10:00.000Z' });

/**
 * The quantities before and after are left at 0: the expected stock follows from the adjustment
 * alone, as in 12 − 3 = 9.
 */
const movement = (date_time: string, quantity_adjustment: number) => ({
  id: crypto.randomUUID(),
  product_id: 'barra',
  branch_id: 'b1',
  user_id: 'u1',
  adjustment_type: 'SALE' as const,
  quantity_before: 0,
  quantity_adjustment,
  quantity_after: 0,
  reason: 'Venta',
  date_time,
});

/**
 * `hours` is added to 14 within the same day, so it may be at most 9. The id comes from the day,
 * which allows one drawer a day.
 */
const drawer = (day: string, user_id: string, hours: number) => ({
  id: `drawer-${day}`,
  user_id,
  opened_at: `2026-${day}T14:00:00.000Z`,
  closed_at: `2026-${day}T${14 + hours}:00:00.000Z`,
});

/**
 * 12 counted earlier, less 3 sold, gives 9, and the count found 5: four are missing. The drawer of
 * 20 February lies before the window and must not count, which leaves 4 × 8 = 32 hours for `u1`
 * and 2 × 4 = 8 for `u2`.
 */
const SHORTAGE: TestRows = {
  ...COUNT_ROWS,
  users: [...COUNT_ROWS.users!, { id: 'u2', name: 'Beto' }],
  inventoryCountLines: [...COUNT_ROWS.inventoryCountLines!, earlier(12)],
  inventoryAdjustments: [movement('2026-03-01T20:00:00.000Z', -3)],
  cashRegisterSessions: [
    drawer('02-20', 'u1', 1),
    ...['02-27', '02-28', '03-01', '03-02'].map((day) => drawer(day, 'u1', 8)),
    ...['03-03', '03-04'].map((day) => drawer(day, 'u2', 4)),
  ],
};

const open = (productId: string, options: ScreenOptions) =>
  renderScreen(<DiscrepancyAnalysisPage countId={COUNT_ID} productId={productId} />, options);

// The old spies are removed first; in the other order the new ones would be undone at once.
beforeEach(async () => {
  vi.restoreAllMocks();
  vi.spyOn(console, 'warn').mockReturnValue();
  // The claims sit in base64 between the two dots, as in a JWT. This one grants the cash cut,
  // which the history of drawers depends on.
  vi.spyOn(authTokenService, 'getToken').mockReturnValue(`.${btoa('{"perm_cash_cut":true}')}.`);
});

test('a shortage tells since when, how much, and whom to ask first; it follows what arrives meanwhile', async () => {
  const { replica, container } = await open('barra', { rows: SHORTAGE });
  await expectText('A quién preguntar primero');
  await expect
    .element(container)
    .toHaveTextContent(
      'Entre el 26 feb, 14:10 (último conteo limpio) y el 5 mar, 14:10 faltan 4 pz que las ventas y los ajustes no explican.',
    );
  await expectText('7 días · 1 movimiento registrado');
  await expect
    .element(container)
    .toHaveTextContent(
      'Conteo anterior12 pzVentas registradas−3 pzDebería haber9 pzContaste5 pzSin explicar−4 pz−$120.00Cuando contaste, el sistema mostraba 7; el kardex de hoy dice 9.',
    );
  // Row 0 is the header. The shares are 32 and 8 out of 40 recorded hours; the seven days have 168
  // hours, so 128 remain with nobody.
  const rows = page.getByRole('row');
  await expect.element(rows.nth(1)).toHaveTextContent('Ana RuizSolo caja32 h32 h80%');
  await expect.element(rows.nth(2)).toHaveTextContent('BetoSolo caja8 h8 h20%');
  await expect.element(rows.nth(3)).toHaveTextContent('Sin rastro de nadie128 hsin repartir');

  // Four more sales bring the expected stock from 9 to 5, which is what was counted. With nothing
  // left unexplained, the names have to go.
  await replica.sync({ inventoryAdjustments: [movement('2026-03-02T20:00:00.000Z', -4)] });
  await expectText('todo lo que se movió está explicado');
  await expectText('No hay señal suficiente');
  await expectNoText('Ana Ruiz');
});

// Without a grant for the values the amount is missing altogether, so the text runs straight on to
// the note that starts with "Cuando".
test.each([
  ['mask', 'Sin explicar−4 pz*****'],
  ['hide', 'Sin explicar−4 pzCuando'],
] as const)('values: %s; without the right to know people, nobody is named', async (values, expected) => {
  const { container } = await open('barra', {
    rows: SHORTAGE,
    grants: { [ANALYSIS]: 'on', ...(values === 'mask' && { [`${ANALYSIS}.values`]: 'mask' }) },
  });
  await expectText(/requieren permiso sobre Empleados/);
  await expect.element(container).toHaveTextContent(expected);
  // Checked over the whole page, since an amount or a name could also appear outside the
  // breakdown.
  expect(container.textContent).not.toContain('$');
  expect(container.textContent).not.toContain('Ana Ruiz');
});

test('a surplus is nobody’s loss, and a first count has nothing to be compared with', async () => {
  // 6 − 3 leaves 3 expected and 5 were found: two too many, at 30 pesos each.
  const { container, unmount } = await open('barra', {
    rows: { ...SHORTAGE, inventoryCountLines: [...COUNT_ROWS.inventoryCountLines!, earlier(6)] },
  });
  await expect.element(container).toHaveTextContent('sobran 2 pz que nada explica.');
  await expect.element(container).toHaveTextContent('Sin explicar+2 pz+$60.00');
  await expectText(/^Sobran piezas/);
  await expect.element(button('Exportar')).not.toBeInTheDocument();
  // Taken down before the next render, so that the texts below can only come from the second
  // screen.
  await unmount();

  // These rows have neither an earlier count nor movements, so there is no starting point, and
  // nothing may be said about people or shifts.
  await open('barra', { rows: COUNT_ROWS });
  await expectText(/^Sin conteos previos ni movimientos/);
  await expectNoText(/señal|turnos/);
});

test('an unknown line, and a failed read, which is none', async () => {
  // The rows can be read but none is for this product, so the page says so and keeps its heading.
  const { replica } = await open('nada', { rows: SHORTAGE });
  await expectText('No encontramos ese renglón');
  await expect.element(page.getByRole('heading', { name: 'Analizar diferencia' })).toBeVisible();
  // After a failed read nobody knows whether the line exists, so the earlier message has to give
  // way to the error.
  await replica.failReads('inventoryCountLines');
  await expectText(READ_FAILED_TEXT);
  await expectNoText('No encontramos ese renglón');
});
