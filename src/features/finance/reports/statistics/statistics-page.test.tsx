/*
 * Renders the whole statistics page in a browser over rows of a test replica and checks the texts
 * that a user would read. The clock is set to 15 March before each test, so the page opens on 1 to
 * 15 March. Most tests share one set of rows, whose amounts are chosen so that the expected
 * figures can be worked out by hand. The others bring their own expenses, hold or fail the reads,
 * or narrow the permissions.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { renderScreen } from '@/common/testing/render-screen';
import { openTestReplica } from '@/common/testing/test-replica';
import { EXPENSE_CATEGORIES, PETTY_CASH_CATEGORIES } from '@main/powersync/tables/enums';
import { card, march, monthRows, setClock, spent, tile } from '../testing/report-rows';
import { StatisticsPage } from './statistics-page';

/**
 * The pending expense of 70 must stay out of the totals: if it were counted, the net profit
 * expected below would be -305.00 instead of -235.00.
 */
const rows = { ...monthRows(), expenses: [spent(1200), spent(70, { status: 'PENDING' })] };

const openTab = (name: string) => page.getByRole('tab', { name }).click();

// The default period ends on the current day, so without a fixed clock the dates and figures would
// change with the day of the run.
beforeEach(() => setClock(march(15)));

test('headline, trend and payment methods agree, and leave out the cash of a cancelled sale', async () => {
  await renderScreen(<StatisticsPage />, { rows });
  await expect.element(page.getByText('Análisis del 1 mar al 15 mar 2026')).toBeVisible();
  await expect.element(card('Tendencia Financiera')).toHaveTextContent('1 mar 2026 - 15 mar 2026 • 2 puntos de datos');
  // The texts of the tiles with this label, without the label itself. A name used by both the
  // headline and the trend gives two entries, in page order.
  const texts = (name: string) =>
    tile(name)
      .elements()
      .map(({ textContent }) => textContent.replace(name, ''));
  // Two entries with the same amount: the headline and the trend get it from separate reads and
  // must agree.
  expect(texts('Ingresos Brutos')).toEqual(['$1,000.00Total cobrado en el período', '$1,000.00']);
  // 1,000.00 less a commission of 35.00 and expenses of 1,200.00 is -235.00, which is -24.4 % of
  // the 965.00 left after the commission.
  expect(texts('Utilidad Neta')).toEqual(['-$235.00Margen: -24.4%', '-$235.00']);
  expect(texts('Efectivo')).toEqual(['$496.002 transacciones 45.2%']);
  // 600.40 is 54.8 % of the 1,096.40 charged by both methods. That sum passes the gross income of
  // 1,000.00 by the 96.40 that the top-up cost.
  expect(texts('Tarjeta')).toEqual(['$600.40Comisión TPV: -$35.00Neto: $565.401 transacción 54.8%']);
  await expect
    .element(card('Desglose de Ingresos'))
    .toHaveTextContent(/Membresías \(1 venta\) \$600.40 60.0%.*cobrado \$100.00 · costo \$96.40 · ganancia \$3.60/);

  // Both points fall in March, so by month they become one.
  await page.getByRole('button', { name: 'Mensual' }).click();
  await expect.element(card('Tendencia Financiera')).toHaveTextContent('1 puntos de datos');
});

test('the labels of the sales figures stay inside their tiles in a narrow window', async () => {
  await page.viewport(1024, 700);
  // Registered before anything can fail, so the size is restored for the tests that follow even
  // when this one breaks.
  onTestFinished(() => page.viewport(1366, 900));
  // What the open menu of the program leaves.
  const Narrow = () => (
    <div className="w-185">
      <StatisticsPage />
    </div>
  );
  await renderScreen(<Narrow />, { rows });
  await openTab('Ventas');
  for (const name of ['Completadas', 'Parciales', 'Pendientes']) {
    const figure = tile(name).element();
    // A range measures the text itself. The paragraph's own box could end inside the tile while
    // its text runs out of it.
    const label = document.createRange();
    label.selectNodeContents(figure.querySelector('p')!);
    expect(label.getBoundingClientRect().right).toBeLessThan(figure.getBoundingClientRect().right - 8);
  }
});

test('a concept by payment method, with its cost where it has one', async () => {
  await renderScreen(<StatisticsPage />, { rows });
  await openTab('Ingresos');
  const concept = card('Método de Pago por Concepto');
  // «Importes» begins the note at the foot. Right after the total, it proves that memberships show
  // no lines of cost or profit.
  await expect.element(concept).toHaveTextContent('Total de Membresías 1 venta · $600.40Importes');
  await page.getByLabelText('Concepto', { exact: true }).selectOptions('Recargas');
  await expect.element(concept).toHaveTextContent('Costo de recargas -$96.40Ganancia $3.60');
  await page.getByLabelText('Concepto', { exact: true }).selectOptions('Citas');
  await expect.element(concept).toHaveTextContent('No se vendió nada de «Citas» en este periodo.');
});

test('eight categories are listed and the others folded; what waits for approval shows only in its own tab', async () => {
  // Six categories of 100 and petty cash of 10, 20, 30 and 40 make ten rows and 700 in total. The
  // eight largest end at 30, so 20 and 10 are folded: 30.00, or 4.3 %.
  const expenses = [
    ...EXPENSE_CATEGORIES.map((category) => spent(100, { category })),
    ...PETTY_CASH_CATEGORIES.slice(0, 4).map((petty_cash_category, index) =>
      spent(10 * (index + 1), { expense_type: 'PETTY_CASH', petty_cash_category, payment_method: null }),
    ),
    spent(70, { status: 'PENDING' }),
  ];
  await renderScreen(<StatisticsPage />, { rows: { expenses } });
  const breakdown = card('Desglose de Gastos registrados');
  await expect.element(breakdown).toHaveTextContent('Resto (2 renglones) (2 gastos) $30.00 4.3%');
  // Checked after the card has shown its rows; on a page still loading it would pass without
  // proving anything.
  await expect.element(breakdown).not.toHaveTextContent('pendientes');
  await openTab('Gastos registrados');
  await expect.element(page.getByText('+ $70.00 pendientes de aprobar')).toBeVisible();
  // The text is matched from the end of the description to the end of the card, so a tile for any
  // other method would break it.
  await expect
    .element(card('Egresos por Método de Pago'))
    .toHaveTextContent(/pagoTransferencia\$600.006 gastos 85.7%Sin método\$100.004 gastos 14.3%$/);
});

test('nothing shows until both reads have answered, nor after one has failed', async () => {
  const replica = await openTestReplica(rows);
  // The failure is set up and the reads are held before the page is rendered, so that the loading
  // text can be seen before the error replaces it.
  await replica.failReads('expenses');
  const resume = replica.holdReads();
  const { container } = await renderScreen(<StatisticsPage />, { replica });
  await expect.element(page.getByText('Cargando estadísticas...')).toBeInTheDocument();
  resume();
  await expect.element(page.getByText('No se pudo calcular las estadísticas de este periodo')).toBeVisible();
  // The alert is rendered outside the part that waits for the reads, so it stays when they fail.
  await expect.element(page.getByText('El rango incluye el día actual')).toBeVisible();
  // Only one read fails, yet no amount from the other may appear.
  expect(container.textContent).not.toContain('$');
});

test('a masked loss shows neither in a figure nor in a colour, and the first allowed tab opens', async () => {
  const { container } = await renderScreen(<StatisticsPage />, {
    rows,
    grants: { 'reports.statistics.sales': 'on', 'reports.statistics.amounts': 'mask' },
  });
  await expect.element(tile('Utilidad Neta')).toHaveTextContent('*****Margen: *****');
  await expect.element(page.getByRole('tabpanel', { name: 'Ventas' })).toHaveTextContent('*****Tu perfil no incluye');
  // Searches the markup and not only the text, so that an amount left in an attribute would be
  // found too.
  expect(container.innerHTML).not.toMatch(/\$\d/);
  expect(tile('Utilidad Neta').element().innerHTML).not.toContain('danger');
});

test('another period is read when it is applied', async () => {
  await renderScreen(<StatisticsPage />, { rows });
  await page.getByRole('button', { name: /mar 01, 2026/ }).click();
  await page.getByRole('button', { name: 'Mes pasado' }).click();
  await page.getByRole('button', { name: 'Aplicar' }).click();
  // The headline and the trend both have this tile, and `first` takes the headline's.
  await expect.element(tile('Ingresos Brutos').first()).toHaveTextContent('$500.00');
  expect(page.getByText('El rango incluye el día actual').query()).toBeNull();
});
