/*
 * Drives the edit dialog in a browser over a local replica and checks which columns a save writes,
 * which fields are locked and which saves are refused. Screen reads the expense "Focos" from the
 * replica and hands it to the dialog, as a page would. The edit function renders it and returns
 * the replica with savedColumns, which presses save, waits for the success notice and reads the
 * writes. Between opening and saving, replica.sync brings in what another computer changed.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import type { TestRow, TestRows } from '@/common/testing/test-rows';
import { useExpenseDetailQuery } from '../public/use-expenses';
import { button, choose, expenseRow } from '../testing/expense-fixtures';
import { EditExpenseDialog } from './edit-expense-dialog';

function Screen() {
  // The dialog takes its starting values from the first expense it gets, so it isn't mounted until
  // the row has been read.
  const { data } = useExpenseDetailQuery('Focos');
  return data && <EditExpenseDialog expense={data} onClose={() => {}} />;
}

async function edit(expense: TestRow<'expenses'>, options?: ScreenOptions, others?: TestRows) {
  const { replica } = await renderScreen(<Screen />, {
    ...options,
    rows: { ...others, expenses: [expenseRow('Focos', expense)] },
  });
  // Works only for a save that succeeds, since it waits for the notice. The two bookkeeping
  // columns are taken off, leaving what the form itself wrote.
  async function savedColumns() {
    await button('Guardar Cambios').click();
    await expect.element(page.getByText('Gasto actualizado exitosamente')).toBeVisible();
    return (await replica.writes()).map(({ data: { updated_at: _at, is_synced: _flag, ...columns } }) => columns);
  }
  await expect.element(page.getByLabelText('Concepto *')).toBeVisible();
  return { replica, savedColumns };
}

// The synced receiver and amount are missing from the write because the patch is made against the
// expense as it was opened. A single space counts as emptied and is stored as null.
test("only what was changed is written: an emptied field is cleared, and another computer's change stays", async () => {
  const { replica, savedColumns } = await edit({ invoice_number: 'A-1' }, { grants: {} });
  await expect.element(page.getByLabelText('Importe oculto')).toHaveValue('*****');
  await page.getByLabelText('N° de factura').fill(' ');
  await replica.sync({ expenses: [{ id: 'Focos', received_by: 'Ferretería', amount: 90 }] });
  expect(await savedColumns()).toEqual([{ invoice_number: null }]);
});

// An empty list means that choosing the category it already had writes nothing. OTHER_PETTY isn't
// a specific category, so that expense gets the general list and its choice goes to the category
// column.
test.each([
  ['SUPPLIES', 'Categoría de caja *', 'Insumos', []],
  ['SUPPLIES', 'Categoría de caja *', 'Limpieza', [{ petty_cash_category: 'CLEANING' }]],
  ['PAYROLL', 'Categoría de caja *', 'Otro', [{ petty_cash_category: 'OTHER_PETTY', category: 'OTHERS' }]],
  ['OTHER_PETTY', 'Categoría *', 'Marketing', [{ category: 'MARKETING' }]],
] as const)('petty cash of %s has its money locked; "%s" %s', async (petty_cash_category, label, chosen, written) => {
  const { savedColumns } = await edit({ petty_cash_category, category: 'SERVICES', transaction_id: 't' });
  for (const money of ['Importe *', 'Fecha del gasto *', 'Método de pago'])
    await expect.element(page.getByLabelText(money).first()).toBeDisabled();
  await choose(label, chosen);
  expect(await savedColumns()).toEqual(written);
});

// The cut's status stays OPEN in each case, so it is closed_at alone that switches the advice.
test.each([
  [null, {}, 'para corregirlos, cancélalo'],
  ['2026-03-09T22:00:00Z', {}, 'su corte está cerrado'],
  [null, { purchase_order_id: 'order' }, 'se cambian desde el pedido'],
])('money that left is corrected where it can be: cut closed at %s, %o', async (closed_at, expense, advice) => {
  const cut = { id: 's', status: 'OPEN', closed_at } as const;
  await edit({ transaction_id: 't', session_id: 's', ...expense }, {}, { cashRegisterSessions: [cut] });
  await expect.element(page.getByRole('dialog')).toHaveTextContent(advice);
  // Exactly one of the two notices may appear: a payment of an order is locked too, but gets the
  // order's text instead of the general warning.
  await expect
    .poll(() => page.getByText(/El dinero de este gasto ya salió|Es un pago del pedido/).elements())
    .toHaveLength(1);
});

// Enter submits from the keyboard. The emptied date is refused with its message and nothing is
// written; a new day then writes that one column.
test('a scheduled expense can be moved to another day, but not left without one', async () => {
  const { replica, savedColumns } = await edit({ due_date: '2027-01-15' });
  const due = page.getByLabelText('¿Cuándo se espera? *');
  await due.fill('');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Elige para cuándo.')).toBeVisible();
  expect(await replica.writes()).toEqual([]);
  await due.fill('2027-02-01');
  expect(await savedColumns()).toEqual([{ due_date: '2027-02-01' }]);
});

// The approval is judged against the synced amount of 90, not the one the dialog opened with.
// Typing 650 ends it, typing 90 doesn't, and a change of concept leaves the amount out of it.
test.each([
  ['another amount of an approved expense', 1, 'APPROVED', 'Importe *', '650'],
  ['the amount that a colleague has saved meanwhile', 0, 'APPROVED', 'Importe *', '90'],
  ['another concept of an approved expense', 0, 'APPROVED', 'Concepto *', 'Cables'],
  ['another amount of a pending expense', 0, 'PENDING', 'Importe *', '650'],
] as const)(
  'after saving %s, the notice says %i times that the approval is over',
  async (_, times, status, field, text) => {
    const { replica, savedColumns } = await edit({ status });
    await replica.sync({ expenses: [{ id: 'Focos', amount: 90 }] });
    await page.getByLabelText(field).fill(text);
    await savedColumns();
    const told = page.getByText('Cambió el importe: queda otra vez pendiente de aprobación.');
    // Can be counted without waiting: the text belongs to the success notice, which savedColumns
    // has already seen.
    expect(told.elements()).toHaveLength(times);
  },
);

// The amount is typed before the change arrives, so locking the field comes too late and save
// itself has to refuse. The two cases stop at different checks, as their messages show.
test.each([
  [{ status: 'CANCELLED' }, 'Un gasto cancelado o rechazado ya no se edita'],
  [{ status: 'PAID', paid_at: '2026-03-09T18:00:00Z' }, 'se pagó mientras lo editabas'],
] as const)('a new amount is not saved once the expense has become %o', async (change, refusal) => {
  const { replica } = await edit({});
  await page.getByLabelText('Importe *').fill('999');
  await replica.sync({ expenses: [{ id: 'Focos', ...change }] });
  await button('Guardar Cambios').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(refusal);
  expect(await replica.writes()).toEqual([]);
});
