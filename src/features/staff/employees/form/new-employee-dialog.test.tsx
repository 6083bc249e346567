import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, field, openTab } from '@/common/testing/screen-actions';
import { NewEmployeeDialog } from './new-employee-dialog';

const rows = {
  employeePositions: [
    { id: 'p1', name: 'Gerente', default_department: 'Administración', role_key: 'manager', sort_order: 1 },
    { id: 'p2', name: 'Cajero', default_department: 'Ventas', role_key: 'cashier', sort_order: 2 },
    { id: 'p3', name: 'Limpieza', sort_order: 3 },
  ],
  roles: [
    { id: 'r1', key: 'manager', name: 'Gerente de sucursal' },
    { id: 'r2', key: 'cashier', name: 'Caja' },
  ],
} satisfies ScreenOptions['rows'];

const open = (options: ScreenOptions = {}) =>
  renderScreen(<NewEmployeeDialog open onOpenChange={() => {}} />, { rows, ...options });

const select = (name: string) => page.getByRole('combobox', { name });

async function choose(name: string, option: string) {
  await select(name).click();
  await page.getByRole('option', { name: option, exact: true }).click();
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
}

test('the week that is saved is named until its tab is open, and follows what was changed there', async () => {
  await open();
  const notice = page.getByRole('status').filter({ hasText: 'Se guardará' });
  await expect.element(notice).toHaveTextContent('Se guardará su horario: lunes a viernes de 09:00 a 18:00');
  await button('Cambiar horario').click();
  await expect.element(field('Entrada del Lunes')).toBeVisible();
  await expect.element(notice).not.toBeInTheDocument();
  for (const day of ['Lunes', 'Martes', 'Miércoles', 'Jueves']) await page.getByRole('checkbox', { name: day }).click();
  await field('Entrada del Viernes').fill('14:00');
  await openTab('Información Personal');
  await expect.element(notice).toHaveTextContent('Se guardará su horario: viernes de 14:00 a 18:00');
  await openTab('Horario de Trabajo');
  await page.getByRole('checkbox', { name: 'Viernes' }).click();
  await openTab('Información Personal');
  await expect.element(notice).toHaveTextContent('Se guardará sin horario');
});

test('a corrected position takes its own proposals along, never what the user chose', async () => {
  await open();
  const expectProposed = async (role: string, department: string) => {
    await expect.element(select('Rol')).toHaveTextContent(role);
    await expect.element(select('Departamento')).toHaveTextContent(department);
  };
  await choose('Puesto', 'Gerente');
  await expectProposed('Gerente de sucursal', 'Administración');
  await choose('Puesto', 'Limpieza');
  await expectProposed('Seleccionar rol', 'Seleccionar departamento');
  await choose('Puesto', 'Cajero');
  await expectProposed('Caja', 'Ventas');
  // To choose what is proposed is a choice too.
  await choose('Rol', 'Caja');
  await choose('Departamento', 'Limpieza');
  await choose('Puesto', 'Gerente');
  await expectProposed('Caja', 'Limpieza');
});
