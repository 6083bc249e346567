/*
 * Drives the new expense dialog in a real browser page, over replica rows and server answers that
 * the tests set up. An expense goes one of two ways, and the tests check both ends: what was
 * already paid must appear among the requests to the server, while a scheduled one or a draft must
 * appear among the writes of the replica. The remaining cases cover what lies between the two: a
 * lost answer, a change of mode, a drawer that cannot be used and a day that turns while the form
 * is open.
 */
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { todayInZone } from '@/common/days/calendar-days';
import { renderScreen } from '@/common/testing/render-screen';
import { button, choose, drawerRows, expenseRow, serverAnswering } from '../testing/expense-fixtures';
import { NewExpenseDialog } from './new-expense-dialog';

/**
 * Holds the open state for real, so that a dialog which closes itself after saving also leaves the
 * page and a test can wait for that.
 */
function Screen() {
  const [open, setOpen] = useState(true);
  return <NewExpenseDialog open={open} onOpenChange={setOpen} />;
}

const dialog = page.getByRole('dialog', { name: 'Registrar Nuevo Gasto' });
const mode = (name: string) => page.getByRole('radio', { name });
const save = button('Guardar Gasto');
const ALREADY_RECORDED = page.getByText('ya se había registrado con los datos del primer intento');

/**
 * The spaces around the concept are there to be trimmed: the request must carry "Espejo". Without
 * a method the field stays empty, which only the immediate mode refuses. The date is left alone,
 * so the form's own default is what gets saved.
 */
async function fill(method?: string) {
  await page.getByLabelText('Concepto *').fill(' Espejo ');
  await page.getByLabelText('Importe *').fill('350.10');
  await choose('Categoría *', 'Mantenimiento');
  if (method) await choose('Método de pago', method);
}

// Only an open session takes the expense into the drawer. In the paused case the body must lack
// the three drawer fields, and the exact toast text must end without the part about the drawer.
test.each([
  ['OPEN', { sessionId: 's', expenseType: 'PETTY_CASH', pettyCashCategory: 'OTHER_PETTY' }, ' y descontado del cajón'],
  ['PAUSED', {}, ''],
] as const)('cash that was paid already, with a session that is %s', async (status, ofDrawer, toast) => {
  const requests = serverAnswering();
  const { replica } = await renderScreen(<Screen />, { rows: drawerRows({ status }) });
  await fill('Transferencia');
  // Typed under a transfer and then left behind by the change to cash. The strict comparison of
  // the body below would fail if a payment reference were still sent.
  await page.getByLabelText('Clave de rastreo').fill('R-1');
  await choose('Método de pago', 'Efectivo');
  await save.click();
  await expect.element(page.getByText(`Gasto registrado${toast}`, { exact: true })).toBeVisible();
  expect(requests.map(({ body }) => body)).toEqual([
    {
      id: expect.any(String),
      branchId: 'b1',
      concept: 'Espejo',
      amount: 350.1,
      category: 'MAINTENANCE',
      date: todayInZone('America/Mexico_City'),
      paymentMethod: 'CASH',
      paidNow: true,
      ...ofDrawer,
    },
  ]);
  // The replica has nothing to upload, as the server alone records what was already paid.
  expect(await replica.writes()).toEqual([]);
});

test('an expense that is filled in over midnight is dated the day on which its cash leaves the drawer', async () => {
  onTestFinished(() => void vi.useRealTimers());
  // In Mexico City this is 23:00 on March 10. Only Date is faked, so real timers keep running and
  // the waits for elements still work.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-11T05:00:00Z') });
  const requests = serverAnswering();
  await renderScreen(<Screen />, { rows: drawerRows() });
  await page.getByLabelText('Concepto *').fill('Hielo');
  // Now it is 01:00 on March 11 at the gym. The concept was typed before midnight but the date was
  // never touched, so it must follow the clock to the new day.
  vi.setSystemTime(new Date('2026-03-11T07:00:00Z'));
  await fill('Efectivo');
  await save.click();
  await expect.element(page.getByText('Gasto registrado y descontado del cajón')).toBeVisible();
  expect(requests.map(({ body }) => body)).toMatchObject([{ date: '2026-03-11' }]);
});

// The open session belongs to u2, not to the signed-in user. The notice needs both cash and an
// open session, so the test takes away one condition at a time: first the method, then the status.
test("cash that would leave a colleague's drawer says so, and nothing else does", async () => {
  const { replica } = await renderScreen(<Screen />, {
    rows: { ...drawerRows({ user_id: 'u2' }), users: [{ id: 'u2', name: 'Laura' }] },
  });
  const notice = page.getByText('El turno abierto es de Laura: el dinero sale de su cajón');
  await choose('Método de pago', 'Transferencia');
  await expect.element(notice).not.toBeInTheDocument();
  await choose('Método de pago', 'Efectivo');
  await expect.element(notice).toBeVisible();
  await replica.sync({ cashRegisterSessions: [{ id: 's', status: 'PAUSED' }] });
  await expect.element(notice).not.toBeInTheDocument();
});

// A session that could not be read is not the same as having none. The save must stop before any
// request, or the cash would be recorded without its drawer.
test('cash is not recorded past a drawer that could not be read', async () => {
  const requests = serverAnswering();
  await renderScreen(<Screen />, { rows: drawerRows(), unreadable: ['cashRegisterSessions'] });
  await fill('Efectivo');
  await save.click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('No se pudo leer el turno');
  expect(requests).toEqual([]);
});

// The amount changes from 350.10 to 351 between the attempts, so the second request has another
// body under the same key. The answer that the key was reused tells that the first attempt stands,
// and the dialog closes with its data.
test('a form that is corrected after a lost answer keeps its key, and closes when the first attempt stands', async () => {
  const requests = serverAnswering('lost', 'key reused');
  await renderScreen(<Screen />);
  await fill('Tarjeta');
  await save.click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('puede que el gasto sí se haya registrado');
  await page.getByLabelText('Importe *').fill('351');
  await save.click();
  await expect.element(ALREADY_RECORDED).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  // A new key would let the server take the corrected form for a second expense.
  expect(requests[1]!.key).toBe(requests[0]!.key);
});

// With the paid row already synced, saving the draft must only report it. Without it the draft is
// written under the id of the lost request, so both can only ever be one row.
test.each([true, false])(
  'saved as a draft after a lost answer it is still one expense (synced: %s)',
  async (synced) => {
    const requests = serverAnswering('lost');
    const { replica } = await renderScreen(<Screen />);
    await fill('Tarjeta');
    await save.click();
    await expect.element(dialog.getByRole('alert')).toBeVisible();
    const id = requests[0]!.body.id as string;
    if (synced) await replica.sync({ expenses: [expenseRow('Espejo', { id, status: 'PAID' })] });
    await mode('Registrar para autorizar').click();
    await save.click();
    await expect.element(synced ? ALREADY_RECORDED : page.getByText('Gasto creado exitosamente')).toBeVisible();
    // The list must match in length too, so a second expense would fail here.
    expect(await replica.rows('expenses')).toMatchObject([{ id }]);
  },
);

// Without grants the paid mode is not offered, and the form starts as a draft.
test('whoever may not approve schedules it on this computer, without cash and with a due date', async () => {
  const requests = serverAnswering();
  const { replica } = await renderScreen(<Screen />, { grants: {} });
  await expect.element(mode('Registrar para autorizar')).toBeChecked();
  await expect.element(mode('Ya se pagó')).not.toBeInTheDocument();
  // The emptied date is set back to today when the scheduled mode hides it. That is why no message
  // about it is among the four below, and why the saved row carries today.
  await page.getByLabelText('Fecha del gasto *').fill('');
  await page.getByLabelText('Importe *').fill('-5');
  await mode('Programado').click();
  await save.click();
  await expect
    .poll(() =>
      dialog
        .getByRole('alert')
        .elements()
        .map((line) => line.textContent),
    )
    .toEqual([
      'Elige para cuándo.',
      'Escribe un concepto.',
      'El importe debe ser mayor que cero.',
      'Elige una categoría.',
    ]);

  await fill();
  await page.getByLabelText('¿Cuándo se espera? *').fill('2027-01-15');
  await page.getByLabelText('Método previsto').first().click();
  // The pattern is anchored at both ends, so cash appearing anywhere among the planned methods
  // would fail it.
  await expect.element(page.getByRole('listbox')).toHaveTextContent(/^TarjetaTransferenciaCheque$/);
  await page.getByRole('option', { name: 'Cheque' }).click();
  await save.click();
  await expect.element(page.getByText('Gasto programado.')).toBeVisible();
  const data = { due_date: '2027-01-15', date: todayInZone('America/Mexico_City'), created_by: 'u1', amount: 350.1 };
  expect([await replica.writes(), requests]).toMatchObject([[{ op: 'PUT', data }], []]);
});

test('a year typed with two digits is refused in both days, and holds up no mode that hides it', async () => {
  const requests = serverAnswering();
  const { replica } = await renderScreen(<Screen />);
  const refusal = page.getByText('Escribe el año con cuatro cifras.');
  await fill('Tarjeta');
  // A date input yields such a year when only two digits are typed. It is a valid day by the
  // calendar, so a separate rule has to refuse it.
  await page.getByLabelText('Fecha del gasto *').fill('0026-12-28');
  await save.click();
  await expect.element(refusal).toBeVisible();

  await mode('Programado').click();
  await expect.element(refusal).not.toBeInTheDocument();
  await page.getByLabelText('¿Cuándo se espera? *').fill('0027-01-15');
  await save.click();
  await expect.element(refusal).toBeVisible();

  // The due date 0027-01-15 is hidden now, but the schema checks short years in every mode. Unless
  // the change of mode empties it, the draft could not be saved.
  await mode('Registrar para autorizar').click();
  await save.click();
  await expect.element(page.getByText('Gasto creado exitosamente')).toBeVisible();
  const data = { date: todayInZone('America/Mexico_City') };
  expect([await replica.writes(), requests]).toMatchObject([[{ op: 'PUT', data }], []]);
});

test('what was paid already is not dated after today, and a day refused for it is not kept where it is hidden', async () => {
  onTestFinished(() => void vi.useRealTimers());
  // The evening of the 30th at the gym, already the 31st in UTC.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-31T05:00:00Z') });
  const requests = serverAnswering();
  const { replica } = await renderScreen(<Screen />);
  const refusal = page.getByText('Si ya se pagó, no puede ser después de hoy.');
  const date = page.getByLabelText('Fecha del gasto *');
  await fill('Tarjeta');
  // Today by UTC but tomorrow at the gym, so it is accepted if the limit is taken from the wrong
  // zone.
  await date.fill('2026-12-31');
  await save.click();
  await expect.element(refusal).toBeVisible();
  await date.fill('2026-12-30');
  await expect.element(refusal).not.toBeInTheDocument();

  // This day is not even submitted. A scheduled expense may have a later date by the schema, so
  // only the change of mode can bring it back to December 30.
  await date.fill('2036-12-30');
  await mode('Programado').click();
  await page.getByLabelText('¿Cuándo se espera? *').fill('2027-01-15');
  await save.click();
  await expect.element(page.getByText('Gasto programado')).toBeVisible();
  const data = { date: '2026-12-30', due_date: '2027-01-15' };
  expect([await replica.writes(), requests]).toMatchObject([[{ op: 'PUT', data }], []]);
});
