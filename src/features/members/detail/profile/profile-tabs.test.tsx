/*
 * Drives the whole member page in a browser, with a fake server, test rows in a replica and, for
 * the terminals, a fake bridge. Personal data is judged by the PATCH bodies that reach the server,
 * the health, fitness and emergency tabs mostly by the row in the replica after the save. A test
 * opens a tab with `edit`, types, and calls `save`; a save that goes through closes the edit mode,
 * so a further change has to begin with `edit` again. `replica.sync` plays the part of rows that
 * arrive from elsewhere, such as another desk.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { readRow } from '@/common/replica/read-rows';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { button, discardChanges, expectText } from '@/common/testing/screen-actions';
import { openTestReplica } from '@/common/testing/test-replica';
import { okResult } from '@main/bridge/envelope';
import { renderMemberPage } from '../testing/render-member-page';

/**
 * The tab must be in its read mode, as the edit button is gone while editing. The search is
 * limited to the panel that carries the tab's name.
 */
async function edit(tab: string) {
  await page.getByRole('tab', { name: tab }).click();
  await page
    .getByRole('tabpanel', { name: tab })
    .getByRole('button', { name: /^Editar / })
    .click();
}
/**
 * Matches the save label of whichever tab is open, but not "Guardando...", which the button reads
 * during a save.
 */
const save = () => page.getByRole('button', { name: /^Guardar/ }).click();
/**
 * Without `exact`, "Nombre" would also match a label that merely contains it, such as "Nombre
 * completo".
 */
const field = (label: string) => page.getByLabelText(label, { exact: true });
const toggle = (name: string) => page.getByRole('checkbox', { name }).click();
/**
 * Returns a function so that `expect.poll` can read again until the write has landed. It needs no
 * WHERE because these tests hold a single member.
 */
const stored = (columns: string) => () => readRow(`SELECT ${columns} FROM members`);

const PERSON = 'PATCH /members/m/person';

test('personal data: bad input sends nothing, a refusal keeps what was typed, and only emptied fields are cleared', async () => {
  // Handed out in order, one for each request: the first save that gets as far as the server is
  // refused, the second accepted.
  const answers = [refusal(409, 'Ese correo ya pertenece a otra persona.'), Response.json({})];
  const requests = installFakeServer({ [PERSON]: () => answers.shift()! });
  // The phone is left alone throughout. As it equals the stored one, the schema does not collect
  // it for checking, and it must not turn up in the body either.
  await renderMemberPage({ person: { phone: '12345' } });
  await edit('Personal');
  // Blanks alone are trimmed to nothing, so they count as no name.
  await field('Nombre').fill('  ');
  await field('Correo electrónico').fill('ana');
  await save();
  await expectText('El nombre es obligatorio');
  await expectText('Ingresa un correo electrónico válido');
  expect(requests.filter(({ name }) => name === PERSON).map(({ body }) => body)).toEqual([]);

  await field('Nombre').fill('Ana María');
  await field('Apellidos').fill('');
  await field('Correo electrónico').fill('otra@correo.mx');
  await save();
  await expectText('Ese correo ya pertenece a otra persona.');
  // Typing again is what takes the alert away, before any new save.
  await field('Correo electrónico').fill('ana@correo.mx');
  await expect.element(page.getByText('Error al guardar')).not.toBeInTheDocument();
  await save();
  // Shows two things: the edit mode has closed, and the focus has moved to the button that came
  // back.
  await expect.element(button('Editar información')).toHaveFocus();
  // The second request, after the refused one. The emptied surname arrives as null, and the
  // untouched fields are absent.
  expect(requests.filter(({ name }) => name === PERSON).map(({ body }) => body)[1]).toEqual({
    firstName: 'Ana María',
    lastName: null,
    email: 'ana@correo.mx',
  });
});

test('the terminals hear of a changed name once the replica has it, and of no other change', async () => {
  const enqueueResync = vi.fn(async () => okResult({ enqueued: 1 }));
  installFakeBridge({ accessControl: { enqueueResync } });
  installFakeServer({ [PERSON]: () => Response.json({}) });
  const { replica } = await renderMemberPage({ member: { device_employee_no: '7' } });
  // Saves one field and then lets the replica receive the row. Between the two no resync may have
  // been queued, although the server has already accepted the change.
  const change = async (label: string, typed: string, columns: object) => {
    await edit('Personal');
    await field(label).fill(typed);
    await save();
    await expect.element(button('Editar información')).toHaveFocus();
    expect(enqueueResync).not.toHaveBeenCalled();
    // `columns` comes last, so a changed name overrides "Ana", while a changed address leaves the
    // name as it was.
    await replica.sync({ users: [{ id: 'ana', name: 'Ana', last_name: 'Ruiz', ...columns }] });
  };
  await change('Calle y número', 'Calle 5', { address: 'Calle 5' });
  await expectText('Calle 5');
  await change('Nombre', 'Guadalupe', { name: 'Guadalupe' });
  // One call for two changes: the address caused none. It carries the former name, "Ana Ruiz", and
  // not the new one.
  await expect.poll(() => enqueueResync.mock.calls).toEqual([[['m'], 'Ana Ruiz']]);
});

test("an employee's e-mail can be changed, but not emptied: it is their sign-in", async () => {
  const requests = installFakeServer({ [PERSON]: () => Response.json({}) });
  // The employee row points to the same person as the member. The stored e-mail matters as well,
  // since the rule against emptying applies where there is one.
  await renderMemberPage({ person: { email: 'ana@correo.mx' }, rows: { employees: [{ user_id: 'ana' }] } });
  await edit('Personal');
  await field('Correo electrónico').fill('');
  await save();
  await expectText(/^El personal necesita su correo/);
  await field('Correo electrónico').fill('otra@correo.mx');
  await save();
  await expect.element(button('Editar información')).toBeVisible();
  // A single body proves that the attempt with the empty e-mail was stopped before the server.
  expect(requests.filter(({ name }) => name === PERSON).map(({ body }) => body)).toEqual([{ email: 'otra@correo.mx' }]);
});

test('a birth date with a missing part or a two-digit year is refused; one emptied whole is cleared', async () => {
  const requests = installFakeServer({ [PERSON]: () => Response.json({}) });
  await renderMemberPage({ person: { birth_date: '1990-03-05' } });
  await edit('Personal');
  const date = field('Fecha de nacimiento');
  // Days are compared as text, and "0090-03-05" sorts before the earliest birth date allowed.
  await date.fill('0090-03-05');
  await save();
  await expectText('Revisa el año de nacimiento');
  // The phone comes just before the birth date, so one Tab from it lands on the first part of the
  // date. Backspace empties that part and leaves the date incomplete.
  await field('Teléfono').click();
  await userEvent.keyboard('{Tab}{Backspace}');
  await save();
  await expectText(/^Esa fecha no existe/);
  await field('Teléfono').click();
  // The first part is already empty, so the second Tab skips it and the other two are emptied.
  // With nothing left the date is no longer partial but blank, which is sent as null.
  await userEvent.keyboard('{Tab}{Tab}{Backspace}{Tab}{Backspace}');
  await save();
  await expect.element(button('Editar información')).toBeVisible();
  expect(requests.filter(({ name }) => name === PERSON).map(({ body }) => body)).toEqual([{ birthDate: null }]);
});

test('a mistyped measure is refused instead of cleared, and a comma is a decimal mark', async () => {
  installFakeServer({});
  await renderMemberPage({ member: { height: 170 } });
  await edit('Salud');
  await field('Altura (cm)').click();
  // The "e" spoils the height, Tab moves on to the weight, and Enter submits from there.
  await userEvent.keyboard('e{Tab}72,5{Enter}');
  await expectText('Escribe la altura en centímetros');
  await field('Altura (cm)').fill('171');
  await save();
  // The weight typed before the refusal is still there for the second save, with "72,5" stored as
  // 72.5.
  await expect.poll(stored('height, weight')).toEqual({ height: 171, weight: 72.5 });
});

test('an edit causes each read of the page once: what a watch brings is not asked for again', async () => {
  installFakeServer({});
  // Opened here and not by the page helper, so that the spy is in place before the page reads
  // anything.
  const replica = await openTestReplica({
    users: [{ id: 'ana', name: 'Ana' }],
    members: [{ id: 'm', user_id: 'ana' }],
  });
  const query = vi.spyOn(replica.adapter, 'query');
  const { cache } = await renderMemberPage({ replica });
  await edit('Salud');
  await field('Peso (kg)').fill('72.5');
  // Drops the queries of opening and editing; what is counted from here on was caused by the save.
  query.mockClear();
  await save();
  await expectText('72.5 kg');
  // Waits until the cache is idle, or a late repeated read would escape the check.
  await expect.poll(() => cache.isFetching()).toBe(0);
  const watched = replica.watches().map(({ sql }) => sql);
  // A query whose SQL is also being watched would be a second read of the same rows, so none may
  // be among the calls.
  expect(query.mock.calls.map(([sql]) => sql).filter((sql) => watched.includes(sql))).toEqual([]);
});

test('conditions that cannot be read survive a save of the weight, and are replaced once the user touches them', async () => {
  installFakeServer({});
  // The text is no JSON list, so it cannot be shown as ticked conditions.
  await renderMemberPage({ member: { health_conditions: 'Diabetes tipo 2' } });
  await edit('Salud');
  await field('Peso (kg)').fill('72.2');
  await save();
  await expect
    .poll(stored('health_conditions, weight'))
    .toEqual({ health_conditions: 'Diabetes tipo 2', weight: 72.2 });
  await edit('Salud');
  // Two clicks on the same box still count as touching the list, so the save writes a proper list
  // over the old text.
  await toggle('Ninguna');
  await toggle('Ninguna');
  await save();
  await expect.poll(stored('health_conditions')).toEqual({ health_conditions: '["Ninguna"]' });
});

test('a change from another desk during an edit neither erases what is typed nor is undone by the save', async () => {
  installFakeServer({});
  const { replica } = await renderMemberPage();
  await edit('Salud');
  await field('Notas Médicas').fill('Alergia al polen');
  await replica.sync({ members: [{ id: 'm', user_id: 'ana', height: 170 }] });
  // The untouched height takes the synced value while the typed note stays. Waiting for it makes
  // sure that the save comes after the sync.
  await expect.element(field('Altura (cm)')).toHaveValue('170');
  await save();
  await expect.poll(stored('health_notes, height')).toEqual({ health_notes: 'Alergia al polen', height: 170 });
});

test('conditions and goals ticked here are saved together with those that another desk has ticked meanwhile', async () => {
  installFakeServer({});
  const { replica } = await renderMemberPage({
    member: { health_conditions: '["Ninguna"]', fitness_goals: '["YOGA","MAINTENANCE"]' },
  });
  await edit('Salud');
  await toggle('Asma');
  // The weight is sent along as a visible sign that the sync has reached the form.
  await replica.sync({ members: [{ id: 'm', user_id: 'ana', weight: 70, health_conditions: '["Diabetes"]' }] });
  await expect.element(field('Peso (kg)')).toHaveValue('70');
  await save();
  // "Asma" was added here, so it goes after what is stored by now, "Diabetes". "Ninguna" is not
  // brought back.
  await expect.poll(stored('health_conditions')).toEqual({ health_conditions: '["Diabetes","Asma"]' });

  await edit('Fitness');
  await toggle('Mantenimiento');
  await replica.sync({ members: [{ id: 'm', user_id: 'ana', fitness_goals: '["YOGA","MAINTENANCE","WEIGHT_LOSS"]' }] });
  await expect.element(page.getByRole('checkbox', { name: 'Pérdida de peso' })).toBeChecked();
  await save();
  // As in `withEdit`: from YOGA and MAINTENANCE the user made YOGA. MAINTENANCE was unticked and
  // goes, while WEIGHT_LOSS was not in the list they began with and so is kept.
  await expect.poll(stored('fitness_goals')).toEqual({ fitness_goals: '["YOGA","WEIGHT_LOSS"]' });
});

test('goals: cancelling brings back the stored ones; a save keeps their order and those that are not offered', async () => {
  installFakeServer({});
  await renderMemberPage({ member: { fitness_goals: '["MAINTENANCE","YOGA"]' } });
  await edit('Fitness');
  await toggle('Mantenimiento');
  // The count follows the ticks during the edit, before any save, and returns to two once they are
  // discarded.
  await expectText('1 objetivo activo');
  await discardChanges();
  await expectText('2 objetivos activos');
  await edit('Fitness');
  await toggle('Pérdida de peso');
  await save();
  // The new goal goes to the end, and YOGA survives although the tab has no box for it.
  await expect.poll(stored('fitness_goals')).toEqual({ fitness_goals: '["MAINTENANCE","YOGA","WEIGHT_LOSS"]' });
});

test('a contact without a relation is a relative, and one that is emptied is stored as none', async () => {
  installFakeServer({});
  await renderMemberPage({ member: { emergency_contact_name: 'Luis Ruiz' } });
  await edit('Emergencia');
  await expectText('Familiar • Sin teléfono');
  await field('Nombre completo').fill('');
  await save();
  // The relation must be null too: the "Familiar" shown for a missing one is not to be stored with
  // an emptied contact.
  await expect
    .poll(
      stored(
        'emergency_contact_name AS name, emergency_contact_phone AS phone, emergency_contact_relation AS relation',
      ),
    )
    .toEqual({
      name: null,
      phone: null,
      relation: null,
    });
});
