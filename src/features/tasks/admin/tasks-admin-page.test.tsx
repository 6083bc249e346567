/*
 * Drives the whole tasks page in a browser, with ROWS in a local replica and a fake server for the
 * requests that go to one. Most steps act as a person would, through labels and buttons, and then
 * check the text on the screen or the rows in the replica. A call to replica.sync stands for a
 * change made elsewhere while a dialog is open. Within a test the steps build on each other, so
 * their order matters.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import {
  button,
  discardChanges,
  expectNoText,
  expectText,
  field,
  openTab,
  press,
  retryRead,
} from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { TasksAdminPage } from './tasks-admin-page';

/**
 * One active weekly template for a user and one inactive monthly template for a role. The second
 * has 'quince' where a list of days belongs, to show that the page still lists a template whose
 * days cannot be read.
 */
const ROWS: TestRows = {
  users: [
    { id: 'ana', gym_id: 'g1', name: 'Ana', last_name: 'Ruiz', email: 'ana@animo.example' },
    { id: 'luis', gym_id: 'g1', name: 'Luis', last_name: 'Soto' },
  ],
  roles: [{ id: 'desk', gym_id: 'g1', key: 'receptionist', name: 'Recepción', is_active: true }],
  taskTemplates: [
    {
      id: 'towels',
      gym_id: 'g1',
      title: 'Contar toallas',
      priority: 'LOW',
      recurrence_type: 'WEEKLY',
      recurrence_days: [1, 5],
      assignment_type: 'USER',
      assigned_user_id: 'ana',
      start_date: '2026-01-05',
    },
    {
      id: 'old',
      gym_id: 'g1',
      title: 'Revisar extintores',
      recurrence_type: 'MONTHLY',
      recurrence_days: 'quince',
      assignment_type: 'ROLE',
      assigned_role_id: 'desk',
      start_date: '2026-01-05',
      is_active: false,
    },
  ],
};

/**
 * Leaves Ana out, so her name in the history has to come from the users in ROWS.
 */
const usersAnswer = () => ({ data: [{ id: 'luis', name: 'Luis', lastName: 'Soto', email: null }], totalRecords: 1 });
/**
 * The option is sought on the whole page and not inside the combobox, so one list should be open
 * at a time.
 */
const choose = async (label: string, option: string) => {
  await page.getByRole('combobox', { name: label }).click();
  await page.getByRole('option', { name: option }).click();
};

test('a template is created for a role, changed without internet, and deleted', async () => {
  // No request has an answer here, so the search for users fails below, while the roles and
  // templates come from the replica.
  installFakeServer({});
  const { replica } = await renderScreen(<TasksAdminPage />, { rows: ROWS });
  await expectText('Semanal (Lun, Vie)');
  // The unreadable days leave the place after "día" empty.
  await expectText('Mensual (día )');
  const figure = (name: string) => page.getByRole('group', { name });
  await expect.element(figure('Plantillas Activas')).toHaveTextContent('1');

  await button('Nueva Plantilla').click();
  // Sent untouched, so that the messages for the title and the user appear at once.
  await button('Crear plantilla').click();
  await expectText('El título es requerido');
  await expectText('Selecciona un usuario');
  await page.getByRole('combobox', { name: 'Usuario *' }).click();
  await expectText('No se pudieron leer los usuarios.');
  // Until its search has the focus, Escape closes the dialog instead of the list.
  await expect.poll(() => document.activeElement?.tagName).toBe('INPUT');
  await userEvent.keyboard('{Escape}');
  // The spaces around the title are trimmed on saving; the query below finds it by the exact text.
  await field('Título *').fill('  Abrir la caja ');
  await choose('Recurrencia', 'Mensual');
  await choose('Tipo de asignación', 'Todos los usuarios con un rol');
  await choose('Rol *', 'Recepción');
  await button('Crear plantilla').click();
  await expectText('Selecciona al menos un día del mes');
  // The refused form moves the focus to the first day button, where the missing choice is made.
  await expect.element(button('1')).toHaveFocus();
  // The second press on 15 takes it off again. That leaves 3 and 20, stored as '[3,20]'.
  for (const day of ['15', '3', '20', '15']) await button(day).click();
  await button('Crear plantilla').click();
  await expectText('La nueva plantilla de tarea ha sido creada');
  await expectText('Mensual (día 3, 20)');
  expect(await replica.select(`SELECT * FROM task_templates WHERE title = 'Abrir la caja'`)).toMatchObject([
    {
      assignment_type: 'ROLE',
      assigned_role_id: 'desk',
      assigned_user_id: null,
      recurrence_days: '[3,20]',
      gym_id: 'g1',
    },
  ]);

  await press(button('Editar «Contar toallas»'));
  // The name appears although the users cannot be read from the server.
  await expect.element(page.getByRole('combobox', { name: 'Usuario *' })).toHaveTextContent('Ana Ruiz');
  // Saved at another desk while the form is open.
  await replica.sync({ taskTemplates: [{ id: 'towels', title: 'Contar todo', recurrence_days: [2] }] });
  await choose('Recurrencia', 'Diaria');
  await press(button('Guardar cambios'));
  await expectText('Los cambios se han guardado correctamente');
  // The title was not edited here, so the synced one stays. The recurrence was, so its type and
  // days are saved as a pair: DAILY with null, and not with the synced [2].
  expect(await replica.select(`SELECT * FROM task_templates WHERE id = 'towels'`)).toMatchObject([
    { title: 'Contar todo', assigned_user_id: 'ana', recurrence_type: 'DAILY', recurrence_days: null },
  ]);

  // The first press opens the question and the second confirms it.
  await press(button('Eliminar «Revisar extintores»'));
  await press(button('Eliminar'));
  await expectText('La plantilla de tarea ha sido eliminada correctamente');
  await expectNoText('Revisar extintores');
});

test('an edited day takes back neither the recurrence nor the days that another desk changes meanwhile', async () => {
  const { replica } = await renderScreen(<TasksAdminPage />, { rows: ROWS });
  await press(button('Editar «Contar toallas»'));
  // Adds Wednesday, day 3, to the stored [1, 5].
  await button('Mié').click();
  await replica.sync({ taskTemplates: [{ id: 'towels', recurrence_days: [1, 5, 6] }] });
  // Waits until the open form has taken in the synced Saturday. Saving then gives days 1, 3, 5 and
  // 6: the edit made here and the one from outside.
  await expect.element(button('Sáb')).toHaveAttribute('aria-pressed', 'true');
  await press(button('Guardar cambios'));
  await expectText('Semanal (Lun, Mié, Vie, Sáb)');

  await press(button('Editar «Contar toallas»'));
  // Wednesday is stored by now, so this press takes it off.
  await button('Mié').click();
  await replica.sync({ taskTemplates: [{ id: 'towels', recurrence_type: 'DAILY', recurrence_days: null }] });
  // The form follows the synced recurrence. The edited weekly days no longer belong to the chosen
  // one, so the template made from the form has null days, the same as the stored one.
  await expect.element(page.getByRole('combobox', { name: 'Recurrencia' })).toHaveTextContent('Diaria');
  await press(button('Guardar cambios'));
  // The closed dialog shows that saving is over, before the row is read.
  await expectNoText('Editar Plantilla');
  expect(await replica.select(`SELECT * FROM task_templates WHERE id = 'towels'`)).toMatchObject([
    { recurrence_type: 'DAILY', recurrence_days: null },
  ]);
});

test('a task can be given to somebody who was hired after the last one', async () => {
  const people = [{ id: 'luis', name: 'Luis', lastName: 'Soto', email: null }];
  // The answer is built from the array at each request, so a person pushed later is in the next
  // answer.
  installFakeServer({ 'GET /users': () => ({ data: people, totalRecords: people.length }) });
  await renderScreen(<TasksAdminPage />, { rows: ROWS });
  await button('Nueva Plantilla').click();
  await choose('Usuario *', 'Luis Soto');
  await discardChanges();
  // The first dialog has to be gone before the button behind it is pressed again.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // Eva can be found only if the second dialog asks the server anew; the first answer did not have
  // her.
  people.push({ id: 'eva', name: 'Eva', lastName: 'Ríos', email: null });
  await button('Nueva Plantilla').click();
  await choose('Usuario *', 'Eva Ríos');
});

test('the history groups what was done by person, and a failed read is no empty history', async () => {
  // Fixes the present, since the periods below are counted from it: today is 10 March and
  // yesterday is 9 March.
  vi.setSystemTime(new Date('2026-03-10T18:00:00Z'));
  installFakeServer({ 'GET /users': usersAnswer });
  // All tasks are completed by Ana, whoever they are assigned to, so a group for Luis shows that
  // the grouping goes by the assigned person. `more` comes last and can override the status.
  const done = (id: string, scheduled_date: string, assigned_user_id: string | null, more = {}) => ({
    id,
    gym_id: 'g1',
    title: id,
    scheduled_date,
    assigned_user_id,
    status: 'COMPLETED' as const,
    completed_at: `${scheduled_date} 20:15:00Z`,
    completed_by_user_id: 'ana',
    ...more,
  });
  const screen = await renderScreen(<TasksAdminPage />, {
    rows: {
      ...ROWS,
      taskInstances: [
        done('Limpiar', '2026-03-03', 'ana'),
        done('Barrer', '2026-03-10', 'luis'),
        done('Cerrar', '2026-03-09', null),
        done('Lavar', '2026-03-09', 'ana'),
        done('Demasiado antes', '2026-03-02', 'ana'),
        ...Array.from({ length: 40 }, (_, at) => done(`Tarea ${at}`, '2026-02-20', 'ana')),
        done('Sin hacer', '2026-03-10', 'ana', { status: 'PENDING' }),
      ],
    },
  });
  await openTab('Historial de Tareas');
  const names = () =>
    page
      .getByRole('region')
      .elements()
      .map((card) => card.getAttribute('aria-label'));
  // Waits for the three groups in any order and among other regions; the next check then fixes
  // their order. The unknown user stands for the task assigned to nobody.
  await expect.poll(names).toEqual(expect.arrayContaining(['Luis Soto', 'Usuario desconocido', 'Ana Ruiz']));
  expect(names().filter((name) => /Soto|Ruiz|descon/.test(name!))).toEqual([
    'Luis Soto',
    'Usuario desconocido',
    'Ana Ruiz',
  ]);
  const total = page.getByRole('group', { name: 'Tareas completadas' });
  // Limpiar, Barrer, Cerrar and Lavar. The first period reaches back to 3 March, so the task of 2
  // March is out, as is the pending one.
  await expect.element(total).toHaveTextContent('4');

  await choose('Período', 'Último mes');
  // These are Ana's tasks alone: the 40 of February with Limpiar, Lavar and Demasiado antes.
  await expectText('Mostrando 1–20 de 43 tareas');
  await choose('Período', 'Ayer');
  // Cerrar and Lavar, both of 9 March.
  await expect.element(total).toHaveTextContent('2');
  await choose('Usuario', 'Luis Soto');
  // The one task of Luis is of 10 March, so yesterday has none for him.
  await expectText('No hay tareas completadas en este período');

  // The failing read is provoked, so its messages are kept out of the test's output.
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  await screen.replica.failReads('taskInstances');
  await expectText('Error al cargar el historial');
  await expectNoText('No hay tareas completadas en este período');
  // The repair comes before the retry, which would otherwise fail again.
  screen.replica.repair();
  retryRead();
  // The filter for Luis is still set, and Barrer is his task of today.
  await choose('Período', 'Hoy');
  await expectText('Barrer');
});
