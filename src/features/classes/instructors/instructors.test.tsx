/*
 * Runs the instructor screens and their local service in a real browser against a replica filled
 * with test rows and, where accounts are looked up, a fake server. The tests act as a user would,
 * through fields and buttons, and then look at what the replica was asked to write. That list of
 * writes is the main evidence: it shows the order, the shared transaction and the columns touched,
 * and an empty list proves that a refusal stored nothing.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectText, field } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { InstructorDetailPage } from './instructor-detail-page';
import { InstructorFormPage } from './instructor-form-page';
import { instructorsLocalService } from './instructors-local-service';
import { InstructorsPage } from './instructors-page';

/**
 * Iris has a full record: five specialties to overflow her card, a day off, and a class that
 * blocks her deletion. Omar is the sparse case, with no last name and with specialties that are
 * not a list, and still has to appear.
 */
const ROWS: TestRows = {
  users: [
    { id: 'u-iris', name: 'Iris', last_name: 'Paz', email: 'iris@x.mx' },
    { id: 'u-omar', name: 'Omar', email: 'omar@x.mx' },
  ],
  instructors: [
    {
      id: 'iris',
      user_id: 'u-iris',
      bio: 'Diez años',
      specialties: ['Yoga', 'Pilates', 'HIIT', 'Box', 'Zumba'],
      certifications: ['FMFF'],
      working_hours: { monday: { enabled: true, start: '09:00', end: '18:00' }, sunday: { enabled: false } },
      rating: 4.26,
    },
    { id: 'omar', user_id: 'u-omar', specialties: 'x' },
  ],
  classTemplates: [{ id: 'yoga', name: 'Yoga vinyasa', instructor_id: 'iris', start_time: '09:00', end_time: '10:00' }],
};

test('a new person and their profile are written together, the person first', async () => {
  // The address is unknown to the server, so the form has to create the person.
  installFakeServer({
    'GET /users/check-email/rosa%40x.mx': () => ({ exists: false }),
  });
  const { replica, history } = await renderScreen(<InstructorFormPage />, { rows: ROWS });
  // Saving the untouched form first shows that the identity fields are checked although the
  // profile's schema is satisfied.
  await button('Guardar').click();
  await expectText('Revisa los campos de identidad marcados');
  await field('Nombre *').fill('Rosa');
  await field('Apellidos *').fill('Gil');
  await page.getByPlaceholder('nombre@correo.mx').fill('rosa@x.mx');
  // The stray commas and spaces must not become items: two specialties are expected further down.
  await field('Especialidades').fill('Yoga,, Pilates ,');
  await button('Guardar').click();
  await expect.poll(() => history!.at(-1)).toBe('/classes');
  const [person, instructor] = await replica.writes();
  expect([person!.table, instructor!.table]).toEqual(['USERS', 'INSTRUCTORS']);
  // A shared transaction means that the instructor cannot be stored without the person it points
  // to.
  expect(instructor!.transaction).toBe(person!.transaction);
  expect(person!.data).toMatchObject({ name: 'Rosa', last_name: 'Gil', email: 'rosa@x.mx' });
  expect(instructor!.data).toMatchObject({ user_id: person!.id, specialties: '["Yoga","Pilates"]', status: 'active' });
  // Left empty, certifications may be absent from the write or null; both pass.
  expect(instructor!.data.certifications ?? null).toBeNull();
});

test('the e-mail typed for a member who had none is stored, so that the new instructor can sign in', async () => {
  // Found by phone but without an e-mail, which is the case where the typed address has to be
  // stored on the existing account.
  const user = { id: 'u-eva', name: 'Eva', lastName: 'Gil', email: null, phone: '5551112233' };
  const requests = installFakeServer({
    'GET /users/check-email/eva%40x.mx': () => ({ exists: false }),
    'GET /users/check-phone/(555)%20111%202233': () => ({ exists: true, user, rolDeLaCuenta: 'solo_socio' }),
    'GET /users/u-eva': () => user,
    'PATCH /users/u-eva': () => user,
  });
  const { replica, history } = await renderScreen(<InstructorFormPage />, {
    rows: { ...ROWS, users: [{ id: 'u-eva' }] },
  });
  await page.getByPlaceholder('nombre@correo.mx').fill('eva@x.mx');
  await page.getByPlaceholder('(555) 123 4567').fill('5551112233');
  // Leaves the phone field, after which the existing account is offered.
  await userEvent.tab();
  await button('Usar cuenta existente').click();
  await button('Guardar').click();
  await expect.poll(() => history!.at(-1)).toBe('/classes');
  // The e-mail goes to the server, while the replica gets just the instructor: no second person is
  // written for an account that exists.
  expect(writesOf(requests)).toMatchObject([{ name: 'PATCH /users/u-eva', body: { email: 'eva@x.mx' } }]);
  expect(await replica.writes()).toMatchObject([{ table: 'INSTRUCTORS', data: { user_id: 'u-eva' } }]);
});

test('nobody becomes an instructor twice, and one who was deleted elsewhere is not changed', async () => {
  // The page is rendered for the replica that comes with it; the service is then called directly.
  const { replica } = await renderScreen(<InstructorsPage />, { rows: ROWS });
  const answer = await instructorsLocalService.create({ userId: 'u-iris', firstName: 'Iris' });
  expect(answer).toMatchObject({
    success: false,
    error: { message: 'Esta persona ya es instructor de este gimnasio.' },
  });
  await replica.sync({ instructors: [{ id: 'omar', deleted_at: '2026-03-09T15:00:00.000Z' }] });
  // The change covers both the profile and the person, so the empty list of writes below shows
  // that neither was touched.
  expect(await instructorsLocalService.update('omar', { bio: 'Boxeo', firstName: 'Omar' })).toMatchObject({
    success: false,
    error: { message: 'Este registro ya no existe: alguien lo eliminó desde otra computadora.' },
  });
  expect(await replica.writes()).toEqual([]);
});

test('an edit clears what was emptied and leaves the rest and the person alone', async () => {
  const { replica, history } = await renderScreen(<InstructorFormPage id="iris" />, { rows: ROWS });
  await expect.element(field('Biografia')).toHaveValue('Diez años');
  // A single space is trimmed to no items, which the save turns into null.
  await field('Certificaciones').fill(' ');
  await button('Guardar').click();
  await expect.poll(() => history!.at(-1)).toBe('/classes');
  const [write, ...others] = await replica.writes();
  expect(others).toEqual([]);
  expect(write).toMatchObject({ table: 'INSTRUCTORS', op: 'PATCH' });
  // Besides the emptied column, just the bookkeeping ones are written; the bio, specialties and
  // status were not edited and stay out.
  expect(Object.keys(write!.data).sort()).toEqual(['certifications', 'is_synced', 'updated_at']);
});

test('the list shows what matters of each, the page the rest; who still has classes is not deleted', async () => {
  const list = await renderScreen(<InstructorsPage />, { rows: ROWS });
  const card = page.getByRole('group', { name: 'Iris Paz' });
  // The rating 4.26 is rounded to 4.3, and of five specialties three are shown and the other two
  // counted as +2.
  await expect.element(card).toHaveTextContent(/4\.3YogaPilatesHIIT\+2.*1 certificación/);
  await expect.element(page.getByRole('group', { name: 'Omar' })).toBeVisible();
  // Taken down before the next screen is rendered, so the searches below cannot match the list.
  await list.unmount();

  const { replica } = await renderScreen(<InstructorDetailPage id="iris" />, { rows: ROWS });
  await expectText('09:00 - 18:00');
  await expectText('Día libre');
  await button('Eliminar').click();
  // Looked up inside the dialog because the button on the page has the same name.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Eliminar' }).click();
  await expectText(/Todavía tiene clases asignadas: Yoga vinyasa/);
  expect(await replica.writes()).toEqual([]);
});
