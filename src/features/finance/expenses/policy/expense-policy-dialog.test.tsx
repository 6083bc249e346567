/*
 * Drives the policy dialog as a user would, over a test replica, and then reads the writes that
 * the replica recorded. The recurring pattern is to open, type, let a sync change the saved row
 * underneath, and save. What matters is which columns a save writes, and that nothing is written
 * while the saved policy is unknown.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { openTestReplica } from '@/common/testing/test-replica';
import { errorResult } from '@main/bridge/envelope';
import { ExpensePolicyDialog } from './expense-policy-dialog';

const SAVED = { id: 'p1', reception_lookback_days: 10, reception_lookahead_days: 3, purchase_approval_threshold: 2000 };

/**
 * Holds the open state itself, so that the dialog can really close after a save.
 */
function Opened() {
  const [open, setOpen] = useState(true);
  return <ExpensePolicyDialog open={open} onOpenChange={setOpen} />;
}

const back = page.getByLabelText('Días hacia atrás');
const ahead = page.getByLabelText('Días hacia adelante');
const threshold = page.getByLabelText('Un pedido a proveedor');
const saveButton = page.getByRole('button', { name: 'Guardar', exact: true });
const see = (text: string) => expect.element(page.getByText(text).first()).toBeInTheDocument();

/**
 * Waits until the loading reason is gone, since the fields are filled from the policy once it has
 * been read; typing earlier could be overwritten.
 */
async function show(options: ScreenOptions = { rows: { expensePolicies: [SAVED] } }) {
  const screen = await renderScreen(<Opened />, options);
  await expect.element(page.getByText('Leyendo la configuración')).not.toBeInTheDocument();
  return screen;
}

test("a save writes only the touched field, so another computer's change stays", async () => {
  const { replica } = await show();
  await back.fill('1');
  // Another computer's change arrives after the user typed 1 and before the save.
  await replica.sync({
    expensePolicies: [{ ...SAVED, reception_lookahead_days: 0, purchase_approval_threshold: null }],
  });
  await see('es 10 hacia atrás y 0 hacia adelante con la aprobación de compras apagada, distinto');
  // The untouched 3 days ahead count as the saved 0, so the sentence names just the day back,
  // although the field still shows 3.
  await see('Al guardar, Recepción verá hoy, más 1 día hacia atrás.');
  await expect.element(ahead).toHaveValue('3');
  await saveButton.click();
  await see('Configuración de gastos actualizada');
  const [write, ...others] = await replica.writes();
  // Compares the policy's own columns, whatever else the write carries.
  expect(Object.keys(write!.data).filter((column) => /days|threshold/.test(column))).toEqual([
    'reception_lookback_days',
  ]);
  expect(others).toEqual([]);
});

test('"Usar los guardados" loads the saved values, after which there is nothing to write', async () => {
  const { replica } = await show();
  await back.fill('1');
  await replica.sync({ expensePolicies: [{ ...SAVED, reception_lookback_days: 30 }] });
  await page.getByRole('button', { name: 'Usar los guardados' }).click();
  await expect.element(back).toHaveValue('30');
  // The loaded values are now the ones to compare with, so no field differs and the save stops
  // before writing.
  await saveButton.click();
  await see('No cambiaste nada: la configuración sigue igual.');
  expect(await replica.writes()).toEqual([]);
});

test('bad input is named and kept; an emptied threshold is saved as none', async () => {
  const { replica } = await show();
  await back.fill('7.5');
  await ahead.fill('400');
  await threshold.fill('1500,50');
  await saveButton.click();
  await see('Solo días enteros: sin decimales ni signos.');
  await see('Escribe entre 0 y 365 días.');
  await see('El monto no se entiende: usa punto para los decimales (19.90), no coma.');
  // Back to the saved 10 and 3, so the threshold is the one difference, and the message speaks of
  // the approval alone.
  await back.fill('10');
  await ahead.fill('3');
  await threshold.clear();
  await saveButton.click();
  await see('Aprobación de compras actualizada');
  expect(await replica.writes()).toMatchObject([{ op: 'PATCH', data: { purchase_approval_threshold: null } }]);
});

// The grants lack `finance.expenses.threshold`. The untouched defaults of 7 and 7 are still
// written, because a new row takes both day counts.
test('the first policy is created without a threshold by somebody who may not set one', async () => {
  const { replica } = await show({
    grants: { finance: 'on', 'finance.expenses': 'on', 'finance.expenses.policy': 'on' },
  });
  await see('Este gimnasio todavía no tiene configuración guardada.');
  await expect.element(threshold).toBeDisabled();
  await saveButton.click();
  await see('Configuración de gastos creada');
  expect(await replica.writes()).toMatchObject([
    { op: 'PUT', data: { reception_lookback_days: 7, reception_lookahead_days: 7 } },
  ]);
});

test("the defaults never replace a policy that this computer hasn't received or can't read", async () => {
  const replica = await openTestReplica();
  // Must be in place before the dialog renders, so that it never learns of a finished first sync.
  vi.spyOn(replica.adapter, 'getStatus').mockResolvedValue(errorResult('DB_ERROR', 'not connected yet'));
  const { unmount } = await show({ replica });
  await see('Esta terminal aún no termina su primera sincronización.');
  await expect.element(saveButton).toBeDisabled();
  // Otherwise the locators would find two dialogs.
  await unmount();

  await show({ unreadable: ['expensePolicies'] });
  await see('No se pudo leer la configuración guardada.');
  await expect.element(saveButton).toBeDisabled();
});
