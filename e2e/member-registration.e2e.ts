/** Registering members in the real window by keyboard, through to the backend and the first membership in the cart. */
import { chmodSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import { cashRegisterSessions } from '../main/powersync/tables/cash.tables';
import { users } from '../main/powersync/tables/users.tables';
import { temporaryFolder } from '../main/shell/files/testing/temporary-folder';
import { findBrowser } from '../platform/browser/find-browser.mjs';
import { openGym } from './gym';

/** The installed browser with a moving test picture in place of a camera. */
function browserWithCamera(): string {
  const file = path.join(temporaryFolder(), 'browser');
  // A small shell script stands in for the browser and adds one switch. The exec replaces the
  // shell, so signals sent to this process reach the browser itself, and "$@" passes the arguments
  // on unchanged.
  writeFileSync(file, `#!/bin/sh\nexec '${findBrowser(process.env)}' --use-fake-device-for-media-stream "$@"\n`);
  // Without the execute bits the script could not be started as a program.
  chmodSync(file, 0o755);
  return file;
}

/**
 * The columns of "USERS" that the tests read. The query selects the whole row, so more is there at
 * run time, and an account without an e-mail has null in that field despite the type; a search
 * that needs one says so in its condition.
 */
interface Known {
  id: string;
  name: string;
  last_name: string;
  email: string;
  phone: string;
  branch_id: string;
}

/**
 * Opens the desk without signing in, prepares the backend, then signs in and stops at the empty
 * form with the focus in the e-mail field, which is where fillToEnd begins.
 */
async function openRegistration(account: string) {
  const gym = await openGym({ members: 60, env: { KORVANE_BROWSER: browserWithCamera() } });
  const { service, store, page, press, type, see, focused, menu, signIn } = gym;
  // The condition is pasted after an AND, so one that contains an OR needs its own brackets. If
  // nothing matches, the test fails where the result is first used.
  const find = (condition: string) =>
    store.get<Known>(`SELECT u.* FROM "USERS" u WHERE u.deleted_at IS NULL AND ${condition} LIMIT 1`)!;
  const me = find(`u.email = '${account}@animo.example'`);
  const { gym_id } = store.get<{ gym_id: string }>('SELECT gym_id FROM "USERS" WHERE id = ?', me.id)!;
  // An open cash session is written straight into the backend before the sign-in, so the tests
  // needn't open the register by hand.
  store.transaction(() => {
    store.insert(cashRegisterSessions, {
      gym_id,
      register_id: 'MAIN-REGISTER',
      user_id: me.id,
      branch_id: me.branch_id,
      opening_balance: 500,
      opened_at: new Date().toISOString(),
    });
  });

  /** From the second step to the button that registers. */
  const walkToEnd = async () => {
    // By mouse: each step ignores an Enter that comes as fast as these.
    const next = page.getByRole('button', { name: 'Siguiente' });
    // Shows that the second step has been reached; clicking earlier could act on the step before.
    await focused('Nombre completo');
    await next.click();
    await see('Condiciones de salud (opcional)');
    // Deliberately too early: the declaration isn't accepted yet, so the step has to refuse and
    // move the focus to the unticked box.
    await next.click();
    await see('Debes aceptar la declaración médica para continuar');
    await page.locator('[role=checkbox][aria-invalid=true]:focus').waitFor();
    // Ticks the box that the refusal has just focused, which is why the line above waits for that
    // focus.
    await press('Space');
    await gym.pressButton('Siguiente');
    await focused('Registrar Socio');
  };

  await signIn(account);
  await menu('Socios').click();
  await page.getByRole('link', { name: 'Nuevo Socio' }).click();
  await focused('Correo Electrónico');

  return {
    service,
    store,
    page,
    press,
    type,
    see,
    focused,
    menu,
    pressButton: gym.pressButton,
    read: gym.read,
    register: () => page.getByRole('button', { name: 'Registrar Socio' }).click(),
    find,
    // Deleted members count as well, so the number changes only when a row is added or removed.
    countMembers: () => store.get<{ count: number }>('SELECT COUNT(*) AS count FROM members')!.count,
    walkToEnd,
    /** From the e-mail on, to the button that registers. */
    async fillToEnd({ email, phone }: { email: string; phone: string }) {
      // Nothing here looks up a field: text goes to whatever has the focus, and the Tabs follow
      // the order of the form. A field added or moved on this step breaks the sequence.
      await type(email);
      await press('Tab');
      await type(phone);
      await press('Tab');
      await type('Zoraida');
      await press('Tab');
      await type('Núñez Peña');
      await press('Tab');
      // Digits only; the field places the separators. Day and month are both 05, so the stored
      // 1990-05-05 doesn't depend on which comes first.
      await type('05051990');
      await press('Tab', 'Tab');
      await type('Fem');
      await press('Tab');
      await type('cent');
      // The list is filtered as one types, and Enter would have nothing to choose before an option
      // is shown.
      await page.getByRole('option').first().waitFor();
      await press('Enter');
      // Choosing the option moves the focus on to a group; the two Tabs are counted from there.
      await page.locator('[role=group]:focus').waitFor();
      await press('Tab', 'Tab', 'Enter');
      await walkToEnd();
    },
  };
}

test('a new member with a photo is registered once, appears in the backend and the list, and buys a membership', async () => {
  const { service, store, page, press, see, focused, menu, fillToEnd, countMembers } = await openRegistration('caja');
  const before = countMembers();
  // The photo button comes just before the e-mail field, so one step back reaches it, and the
  // single Tab after the photo returns to the e-mail.
  await press('Shift+Tab', 'Enter');
  await focused('Tomar');
  await press('Enter');
  await focused('Usar foto');
  await press('Enter');
  await see('Lista');
  await focused('Cambiar foto');
  await press('Tab');
  // The capital letter is intended: the query below finds the member under the address in lower
  // case.
  await fillToEnd({ email: 'Zoraida@correo.mx', phone: '4429990011' });
  await see('Reglamento interno.pdf');

  // Holds back the answer to the e-mail check, so the second click falls while the first
  // registration is still under way.
  service.next({ route: 'GET /users/check-email/:email', delayMs: 300 });
  // Twice, with no render in between.
  await page.evaluate('document.activeElement.click(); document.activeElement.click()');
  await see('Documentos por firmar');
  await focused('Ir al Punto de Venta');

  const read = () =>
    store.get<Record<string, string>>(
      `SELECT m.id, member_number, health_conditions, u.name, email, phone, birth_date, profile_picture_url
        FROM members m JOIN "USERS" u ON u.id = m.user_id WHERE email = 'zoraida@correo.mx'`,
    );
  // Polled until the photo has its key as well. The ten digits typed, 4429990011, are stored as
  // (442) 999 0011.
  await expect.poll(read).toMatchObject({
    name: 'Zoraida',
    phone: '(442) 999 0011',
    birth_date: expect.stringMatching(/^1990-05-05/),
    profile_picture_url: expect.stringMatching(/^members\/photos\//),
  });
  const member = read()!;
  // The key in the user's row has to lead to a stored object, and that object has to be a JPEG.
  expect(store.get<{ type: string }>('SELECT type FROM _objects WHERE key = ?', member.profile_picture_url!)).toEqual({
    type: 'image/jpeg',
  });

  await press('Enter');
  await page.getByLabel('Avisos').getByRole('button', { name: 'Agregar Membresía' }).click();
  await page.getByRole('list', { name: 'Planes' }).getByRole('button').first().click();
  await press('Enter');
  const cart = page.getByRole('region', { name: 'Carrito' });
  // The cart holds the person, the plan and the enrolment fee, though only the plan was chosen
  // here.
  for (const text of ['Zoraida Núñez Peña', /^Membresía: /, /^Inscripción/])
    await cart.getByText(text).first().waitFor();

  await menu('Socios').click();
  // Neither capitals nor accents are typed, yet the search has to find Núñez.
  await page.getByPlaceholder('Buscar...').fill('zoraida nunez');
  await press('Enter');
  await page.getByRole('row', { name: member.member_number }).waitFor();
  // One more and not two, in spite of the double click.
  expect(countMembers()).toBe(before + 1);
});

test('nobody becomes a member twice: offline, a taken e-mail, a member, an employee, a deleted account', async () => {
  const registration = await openRegistration('recepcion');
  const { service, store, page, press, type, see, focused, pressButton, find, countMembers } = registration;
  const { fillToEnd, walkToEnd, read, register } = registration;
  // Used as it stands for people who are members and negated for the employee, who must have an
  // account but no membership.
  const isMember = 'u.id IN (SELECT user_id FROM members WHERE deleted_at IS NULL)';
  const member = find(`${isMember} AND u.email IS NOT NULL`);
  const employee = find(`u.id IN (SELECT user_id FROM "EMPLOYEES" WHERE is_active = 1) AND NOT ${isMember}`);
  const before = countMembers();
  // Confirms the notice about an existing account by keyboard. The Tabs are counted from the
  // dialog itself, so it must have the focus first.
  const linkAccount = async () => {
    await page.locator('[role=dialog]:focus').waitFor();
    await read();
    await press('Tab', 'Tab', 'Enter');
  };

  service.set({ restUp: false });
  await fillToEnd({ email: member.email, phone: '4429990022' });
  await register();
  // When the address can't be checked, the form refuses instead of registering without the check.
  await see('No se pudo verificar el correo. Revisa tu conexión e intenta de nuevo.');

  // The form keeps what was typed, so once the service is back the same button is enough.
  service.set({ restUp: true });
  await focused('Registrar Socio');
  await register();
  await linkAccount();
  await see(`${member.name} ${member.last_name} ya es socio del gimnasio`);
  expect(await page.getByRole('link', { name: 'Renovar su membresía' }).getAttribute('href')).toMatch(
    /members\/renew\//,
  );
  await focused('Renovar su membresía');
  expect(countMembers()).toBe(before);

  // Leaving a form with entries asks for confirmation, so this works only after something has been
  // typed.
  const startAgain = async () => {
    await read();
    await page.getByRole('link', { name: 'Volver a Socios' }).click();
    await page.getByRole('button', { name: 'Descartar cambios' }).click();
    await page.getByRole('link', { name: 'Nuevo Socio' }).click();
    await focused('Correo Electrónico');
  };
  // Someone other than the first member, whose account has to stay as it was.
  const deleted = find(`${isMember} AND u.email IS NOT NULL AND u.id <> '${member.id}'`);
  // Only the account is marked as deleted; the member's own row stays, so the count is not
  // affected.
  store.transaction(() => store.update(users, deleted.id, { deleted_at: new Date().toISOString() }));
  await startAgain();
  await type(deleted.email);
  // Leaving the field starts the check, so the refusal comes without any attempt to register.
  await press('Tab');
  await see('Este correo pertenece a un usuario eliminado. Usa un correo diferente.');

  await startAgain();
  await type(employee.email);
  await press('Tab');
  await see('Este usuario es un empleado activo');
  // It stands beside the field that the user is in.
  await press('F6');
  // F6 has brought the focus into the notice, which linkAccount waits for.
  await linkAccount();
  await see('Usando cuenta de usuario existente');
  // The existing account supplies the data of the first step, so nothing needs to be typed before
  // going on.
  await pressButton('Siguiente');
  await walkToEnd();
  await register();
  await page.getByRole('button', { name: 'Firmar ahora' }).click();
  await page.getByRole('img', { name: 'Código QR para firmar' }).waitFor();
  // Closing the code gives the focus back to the button that opened it.
  await press('Escape');
  await focused('Firmar ahora');
  await expect.poll(countMembers).toBe(before + 1);
  // The new membership hangs on the employee's existing account, and there is exactly one.
  expect(store.get('SELECT COUNT(*) AS n FROM members WHERE user_id = ?', employee.id)).toEqual({ n: 1 });
});
