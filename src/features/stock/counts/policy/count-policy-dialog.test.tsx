/*
 * Drives the dialog for counting rules in a rendered screen and then reads the writes that reached
 * the test replica. Typing goes through the same field helpers in each case, so the tests cover
 * how text becomes numbers as well as what is saved. They tell a first save, which must add a row,
 * from a later one, which must change the row that exists, and check that saving is barred until
 * the first sync.
 */
import { expect, test, vi } from 'vitest';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import { replicaWithStatus } from '@/common/testing/test-replica';
import { scan } from '../testing/scan-keys';
import { CountPolicyDialog } from './count-policy-dialog';

test('the first save adds the gym’s row, with amounts and days as they were typed', async () => {
  const onOpenChange = vi.fn<(open: boolean) => void>();
  const { replica } = await renderScreen(<CountPolicyDialog open onOpenChange={onOpenChange} />);
  // The field keeps digits only, so the point is dropped and 1.5 becomes 15.
  await field('Contar cada').fill('1.5');
  await expect.element(field('Contar cada')).toHaveValue('15');
  // An emptied field counts as 0 and shows it.
  await field('Productos por sesión').fill('');
  await expect.element(field('Productos por sesión')).toHaveValue('0');
  // The comma is read as a decimal sign: the example in the dialog shows $49.50, and the row
  // stores 49.5 pesos rather than cents.
  await field('y hasta').fill('49,50');
  await expectText(/Con 1 pieza y \$49\.50: un agua/);
  await button('Guardar').click();
  await vi.waitFor(() => expect(onOpenChange).toHaveBeenCalledWith(false));
  expect(await replica.writes()).toMatchObject([
    {
      table: 'inventory_count_policies',
      op: 'PUT',
      data: {
        gym_id: 'g1',
        cadence_days: 15,
        max_skus_per_session: 0,
        tolerance_units: 1,
        tolerance_value: 49.5,
        is_enabled: 1,
      },
    },
  ]);
});

test('a later save changes only what the dialog shows, as it was saved last', async () => {
  const rows = { inventoryCountPolicies: [{ id: 'p1', cadence_days: 10, grace_days: 5 }] };
  const { replica } = await renderScreen(<CountPolicyDialog open onOpenChange={() => {}} />, { rows });
  await expect.element(field('Contar cada')).toHaveValue('10');
  // A row that arrives while the dialog is open must refill its fields, or the save below would
  // start from the outdated 10 days.
  await replica.sync({ inventoryCountPolicies: [{ id: 'p1', cadence_days: 14 }] });
  await expect.element(field('Contar cada')).toHaveValue('14');
  await field('hasta').fill('3');
  await button('Guardar').click();
  await vi.waitFor(async () => expect(await replica.writes()).toHaveLength(1));
  // The wait above has already seen one write; the empty default only gives the destructuring
  // something to fall back on.
  const [{ op, id, data } = { op: '', id: '', data: {} }] = await replica.writes();
  expect([op, id]).toEqual(['PATCH', 'p1']);
  expect(data).toMatchObject({ tolerance_units: 3 });
  // The dialog has no field for the grace days, so a save must leave them out of the change.
  expect(data).not.toHaveProperty('grace_days');
});

test('a barcode is no number of days, whether it is scanned or typed', async () => {
  await renderScreen(<CountPolicyDialog open onOpenChange={() => {}} />);
  const days = field('Contar cada');
  await days.click();
  scan('7501234567890', ['Enter', 'Enter']);
  await expect.element(days).toHaveValue('7');
  // Thirteen digits exceed the largest rule, so the field keeps the 7 it had, whereas 99999 below
  // is still accepted.
  await days.fill('7501234567890');
  await expect.element(days).toHaveValue('7');
  await days.fill('99999');
  await expect.element(days).toHaveValue('99999');
});

test('nothing is saved before it is known whether the gym has rules', async () => {
  // The replica is ready but has never synced, so an empty table does not prove that the gym has
  // no row.
  const replica = await replicaWithStatus({ initialized: true, connected: false, hasSynced: false });
  await renderScreen(<CountPolicyDialog open onOpenChange={() => {}} />, { replica });
  await expectText('Falta la primera sincronización.');
  await expect.element(button('Guardar')).toBeDisabled();
  await expectNoText('No se pudo leer la configuración guardada.');
});
