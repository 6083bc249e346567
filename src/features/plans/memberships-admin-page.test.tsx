/*
 * Drives the memberships admin page in a browser and checks both what the screen shows and which
 * writes end up in the replica. Each test renders the page and opens a dialog, through the row
 * menu or the create button; some then sync, break or repair the replica midway to play another
 * desk or a failing read. Where the writes are compared as a list, an extra statement fails the
 * test just as a missing one does.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, retryRead } from '@/common/testing/screen-actions';
import type { TestRow, TestRows } from '@/common/testing/test-rows';
import type { ClassType } from '@main/powersync/tables/enums';
import { MembershipsAdminPage } from './memberships-admin-page';

/**
 * There is a single plan because choose() finds the row menu by its label alone, and a click on a
 * locator that matches several elements fails.
 */
const plan: TestRows = {
  memberships: [{ id: 'p', name: 'Plus', price: 549.5, duration_days: 45, has_class_access: true }],
  membershipClassAccess: [{ id: 'yoga', membership_id: 'p', class_type: 'yoga', monthly_limit: 4 }],
};

async function choose(action: 'Editar' | 'Eliminar') {
  await button('Abrir menú de acciones de la membresía').click();
  await page.getByRole('menuitem', { name: action }).click();
}

async function open(action: 'Editar' | 'Eliminar', options: ScreenOptions) {
  const screen = await renderScreen(<MembershipsAdminPage />, options);
  await choose(action);
  return screen;
}

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
});

test('a new plan is refused until its price and its appointment limits are complete', async () => {
  const { replica } = await renderScreen(<MembershipsAdminPage />);
  await button('Nueva Membresía').click();
  await expect.element(page.getByLabelText('Nombre')).toHaveFocus();
  await expect.element(page.getByText('Sin tipos, ninguna clase está incluida.')).toBeVisible();
  // The keys go to whatever has focus, so the focus check above must come first. The spaces around
  // the name are there to be trimmed, and Enter submits the form while the price is still empty.
  await userEvent.keyboard(' Estudiante {Enter}');
  await expect.element(page.getByText('Escribe el precio')).toBeVisible();
  await page.getByLabelText('Precio').fill('399.90');

  // Appointment access that is switched on without a specialist type is refused, unlike class
  // access, for which the dialog only says that no class is included.
  await page.getByRole('switch', { name: 'Acceso a Citas con Especialistas' }).click();
  await button('Guardar').click();
  await expect.element(page.getByText(/o apaga «Acceso a Citas/).first()).toBeVisible();
  await page.getByRole('combobox', { name: '+ Agregar tipo de especialista' }).click();
  await page.getByRole('option', { name: 'Nutriólogo' }).click();
  // After this click the limit field holds 2; clearing it leaves a limit that is neither a number
  // nor unlimited, which the next save must refuse.
  await page.getByRole('checkbox', { name: 'Ilimitado' }).click();
  const limit = page.getByLabelText('Límite mensual de Nutriólogo');
  await expect.element(limit).toHaveValue('2');
  await limit.clear();
  await button('Guardar').click();
  await expect.element(page.getByText(/errores en la configuración de citas/).first()).toBeVisible();
  // None of the three refused saves may have written anything.
  expect(await replica.writes()).toEqual([]);

  await limit.fill('3');
  // The double click must still create one plan: the list below allows one plan row and one
  // appointment row, and no class rows because no class type was added.
  await button('Guardar').dblClick();
  await expect.element(page.getByRole('row', { name: /Estudiante Mensual \$399\.90/ })).toBeVisible();
  expect(await replica.writes()).toMatchObject([
    { table: 'MEMBERSHIPS', data: { name: 'Estudiante', price: 399.9, duration_days: 30 } },
    { table: 'MEMBERSHIP_APPOINTMENT_ACCESS', data: { specialty_type: 'nutriologo', monthly_limit: 3 } },
  ]);
});

test('an edit keeps an unusual duration and what was typed during a sync, and drops classes that are switched off', async () => {
  const { replica } = await open('Editar', { rows: plan });
  await expect.element(page.getByLabelText('Límite mensual de Yoga')).toHaveValue('4');
  await expect.element(page.getByRole('combobox', { name: 'Duración' })).toHaveTextContent('45 días');
  await page.getByLabelText('Precio').fill('600');
  // The sync arrives after the price was typed; the 600 in the expected write shows that it did
  // not reset the form.
  await replica.sync({ memberships: [{ name: 'Otra' }] });
  await page.getByRole('switch', { name: 'Acceso a Clases Grupales' }).click();
  await button('Guardar Cambios').click();
  await expect.element(page.getByText('Membresía actualizada exitosamente')).toBeVisible();
  const [changed, ...others] = await replica.writes();
  // toEqual on the whole data makes this strict: sending the unchanged name or duration along
  // would fail. Besides the two changed fields, only the sync flag and the timestamp may appear.
  expect(changed!.data).toEqual({ price: 600, has_class_access: 0, is_synced: 0, updated_at: expect.any(String) });
  expect(others).toMatchObject([{ op: 'DELETE', id: 'yoga' }]);
});

test('an edit that is opened again starts from what another desk has stored meanwhile', async () => {
  const { replica } = await open('Editar', { rows: plan });
  const price = page.getByLabelText('Precio');
  await expect.element(price).toHaveValue('549.50');
  await button('Cancelar').click();
  // Waiting until the field is gone makes sure that the first opening has ended before the sync,
  // so that the second one has to read the plan anew.
  await expect.element(price).not.toBeInTheDocument();
  await replica.sync({ memberships: [{ id: 'p', price: 600 }] });
  await choose('Editar');
  await expect.element(price).toHaveValue('600.00');
});

test('a plan whose access rows cannot be read cannot be saved until a retry reads them', async () => {
  const { replica } = await open('Editar', { rows: plan, unreadable: ['membershipClassAccess'] });
  await expect.element(page.getByText('No se pudieron leer los accesos del plan')).toBeVisible();
  await expect.element(button('Guardar Cambios')).toBeDisabled();
  // Repairing the replica alone doesn't refresh the dialog; the read has to be retried as well.
  replica.repair();
  retryRead();
  await expect.element(page.getByLabelText('Límite mensual de Yoga')).toHaveValue('4');
  await expect.element(button('Guardar Cambios')).toBeEnabled();
});

/**
 * One history row of plan p for the user ana; the status and the expiration date are what the
 * cases below vary.
 */
const period = (status: TestRow<'membershipHistory'>['status'], expiration_date: string): TestRows => ({
  membershipHistory: [{ membership_id: 'p', user_id: 'ana', status, expiration_date }],
});

// The frozen case has a date long past and still counts as held. In the last case ana appears in a
// period and in a member row, yet the dialog must count one holder, not two.
test.each([
  ['frozen, whatever its dates', period('FROZEN', '2020-01-01')],
  ['paid ahead', period('PENDING', '2999-01-01')],
  [
    'held by period and by member row',
    {
      ...period('ACTIVE', '2999-01-01'),
      members: [{ user_id: 'ana', current_membership_id: 'p', membership_expiration_date: '2999-01-01' }],
    },
  ],
])('a plan that is %s can only be deactivated', async (_how, held) => {
  const { replica } = await open('Eliminar', { rows: { ...plan, ...held } });
  await expect.element(page.getByText(/^1 socio tiene Plus vigente/)).toBeVisible();
  // The button has to be absent, not just disabled, so query() is used because it gives null
  // instead of waiting for an element.
  expect(button('Eliminar').query()).toBeNull();
  await button('Desactivar plan').click();
  await expect.poll(() => replica.writes()).toMatchObject([{ op: 'PATCH', data: { is_active: 0 } }]);
});

test('each opening counts the holders again, and only a successful count of zero allows deleting', async () => {
  // A cancelled period doesn't hold the plan even though its date lies far ahead, so deleting is
  // allowed.
  const { replica } = await open('Eliminar', { rows: { ...plan, ...period('CANCELLED', '2999-01-01') } });
  await expect.element(button('Eliminar')).toBeEnabled();
  await button('Cancelar').click();
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();

  // The first opening counted zero. If the second one reused that result, the button would stay
  // enabled despite the failing read.
  await replica.failReads('membershipHistory');
  await choose('Eliminar');
  await expect.element(page.getByText('No se pudo revisar quién usa el plan')).toBeVisible();
  await expect.element(button('Eliminar')).toBeDisabled();

  replica.repair();
  await button('Reintentar').click();
  await button('Eliminar').click();
  await expect.poll(() => replica.writes()).toMatchObject([{ table: 'MEMBERSHIPS', op: 'DELETE', id: 'p' }]);
});

test('an edit leaves alone what another desk changed while the dialog was open', async () => {
  const { replica } = await open('Editar', { rows: plan });
  await page.getByLabelText('Nombre').fill('Plus 2');
  // The other desk changes the price and adds a class while only the name is edited here.
  await replica.sync({
    memberships: [{ ...plan.memberships![0], price: 700 }],
    membershipClassAccess: [{ membership_id: 'p', class_type: 'zumba' }],
  });
  await button('Guardar Cambios').click();
  await expect.element(page.getByRole('row', { name: /Plus 2.*\$700\.00/ })).toBeVisible();
  // One write means that only the plan row was updated: the foreign zumba row was not deleted. The
  // 700 in the table row shows that the old price was not written back.
  expect(await replica.writes()).toHaveLength(1);
});

test("an edit of one class keeps another desk's changes of the others", async () => {
  const classOf = (id: string, class_type: ClassType, monthly_limit: number) => ({
    id,
    membership_id: 'p',
    class_type,
    monthly_limit,
  });
  const membershipClassAccess = [classOf('yoga', 'yoga', 4), classOf('box', 'boxeo', 4), classOf('hiit', 'hiit', 4)];
  const { replica } = await open('Editar', { rows: { ...plan, membershipClassAccess } });
  await page.getByLabelText('Límite mensual de Yoga').fill('6');
  // While yoga goes from 4 to 6 here, the other desk raises boxeo to 9, deletes hiit and adds
  // zumba.
  await replica.sync({
    membershipClassAccess: [
      classOf('box', 'boxeo', 9),
      { ...classOf('hiit', 'hiit', 4), deleted_at: '2026-03-09T15:00:00.000Z' },
      classOf('zumba', 'zumba', 2),
    ],
  });
  await button('Guardar Cambios').click();
  await expect.element(page.getByText('Membresía actualizada exitosamente')).toBeVisible();
  // The first write is the one of the plan row and is skipped. The rest must be yoga's update
  // alone: boxeo is not set back to 4, hiit is not inserted again and zumba is not removed.
  const [, ...access] = await replica.writes();
  expect(access).toMatchObject([{ op: 'PATCH', id: 'yoga', data: { monthly_limit: 6 } }]);
});

test('a class that two desks added shows once, and removing it removes both rows', async () => {
  // Two rows of the same plan and class type that differ only in their id.
  const membershipClassAccess = [...plan.membershipClassAccess!, { ...plan.membershipClassAccess![0], id: 'again' }];
  const { replica } = await open('Editar', { rows: { ...plan, membershipClassAccess } });
  // This click also proves that yoga is listed once, since two matching buttons would make it
  // fail.
  await button('Quitar Yoga').click();
  await button('Guardar Cambios').click();
  await expect.element(page.getByText('Membresía actualizada exitosamente')).toBeVisible();
  // Removing the one visible entry has to delete both rows; a row left over would keep the class
  // in the plan.
  expect((await replica.writes()).filter(({ op }) => op === 'DELETE')).toHaveLength(2);
});
