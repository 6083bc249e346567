/*
 * Two runs through the equipment dialogs in a browser, each against a test replica whose rows are
 * read back at the end. The first fills in a new machine, gives it a plan and a photo, and expects
 * the row to be saved although the photo is not. The second opens an existing machine, lets a sync
 * change its record and its orders while the dialog is open, and then saves one emptied field. The
 * checks on visible texts come before the steps that depend on them, so each step starts from a
 * settled screen.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectText, field, fileOf } from '@/common/testing/screen-actions';
import { useEquipmentById } from './equipment';
import { AddEquipmentDialog, EditEquipmentDialog } from './equipment-dialogs';

/**
 * Looked up anew on each call, since the dialog may have replaced the element between two uploads.
 */
const photo = () => document.querySelector<HTMLInputElement>('input[type=file]')!;

test('a machine is saved with its plan, also when its photo could not be stored', async () => {
  installFakeServer({});
  const { replica } = await renderScreen(<AddEquipmentDialog open onOpenChange={() => {}} />);
  await expectText('Falta el nombre.');
  await field('Nombre').fill(' Remo 1 ');
  await button('Fuerza').click();
  const plan = page.getByRole('switch', { name: 'Mantenimiento preventivo' });
  await plan.click();
  await expectText('Falta cada cuántos días.');
  await button('Bimestral').click();
  // A day that is refused doesn't stay behind in the hidden plan.
  for (const day of ['2999-01-01', '0026-03-10']) {
    await page.getByLabelText('Último servicio · si lo sabes').fill(day);
    await plan.click();
    await plan.click();
    await expect.element(page.getByLabelText('Último servicio · si lo sabes')).toHaveValue('');
  }
  await expectText('Sin último servicio: cuenta desde hoy.');
  await expectText(/vence en 60 días/);
  await userEvent.upload(photo(), fileOf('remo.gif', 'image/gif'));
  await expectText('Formato no admitido. Usa JPG, PNG o WebP.');
  await userEvent.upload(photo(), fileOf('remo.png', 'image/png'));
  await button('Agregar equipo').click();
  await expectText('Equipo agregado sin foto');
  await expectText(/Agrégala desde la ficha del equipo\./);
  // The name was typed with spaces around it and is stored trimmed. The 60 days come from the
  // button "Bimestral".
  expect(await replica.rows('equipment')).toMatchObject([
    { name: 'Remo 1', category: 'STRENGTH', maintenance_interval_days: 60, branch_id: null },
  ]);
});

test('an edit leaves what another desk changed, and the plan follows an order that is completed meanwhile', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const machine = {
    id: 'm',
    name: 'Remo',
    category: 'CARDIO',
    brand: 'Ribera',
    maintenance_interval_days: 30,
    created_at: '2020-01-01 18:00:00Z',
  };
  const { replica } = await renderScreen(<Editing />, { rows: { equipment: [machine] } });
  await expectText('Vencido');
  const now = new Date().toISOString();
  // The order completed now replaces the creation in 2020 as the start of the 30 days, and the new
  // location arrives in a record that the form has already read.
  await replica.sync({
    maintenanceOrders: [
      { id: 'o', equipment_id: 'm', type: 'PREVENTIVE', status: 'COMPLETED', requested_at: now, completed_at: now },
    ],
    equipment: [{ id: 'm', location: 'Planta alta' }],
  });
  await expectText('Cuenta desde la última orden completada.');
  await field('Marca · opcional').fill('');
  await button('Guardar cambios').click();
  await expectText('Equipo actualizado');
  // The emptied brand is stored as null. The location survives because the save sends what differs
  // from the values at opening, and the location didn't.
  expect(await replica.rows('equipment')).toMatchObject([{ brand: null, location: 'Planta alta' }]);
});

/**
 * Reads the machine from the replica, so a sync hands the open dialog a changed record, as the
 * page would.
 */
function Editing() {
  const { data } = useEquipmentById('m');
  return data && <EditEquipmentDialog open onOpenChange={() => {}} equipment={data} />;
}
