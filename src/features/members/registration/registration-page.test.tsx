/*
 * Checks how the registration page treats somebody while they type: a lost connection, a name that
 * is known already, and a phone or e-mail that turns out to be taken. What was typed must survive
 * each of these, and the focus must stay with the user. Replica rows feed the notice about names,
 * while a fake server answers the checks of phone and e-mail.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { deferred } from '@/common/testing/deferred';
import { installFakeServer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { expectNoText, expectText } from '@/common/testing/screen-actions';
import { setNativeValue } from '@/common/ui/fields/set-native-value';
import { MemberRegistrationPage } from './member-registration-page';

test('the first step says that a registration needs internet, until the connection is back', async () => {
  await renderScreen(<MemberRegistrationPage />);
  const name = page.getByLabelText('Nombre');
  await expect.element(name).toBeVisible();
  // Typed before the connection drops, so that the last line can show that going offline and back
  // clears nothing.
  setNativeValue(name.element() as HTMLInputElement, 'Eva');
  // The browser itself stays online, so both the property and the event have to be faked, in this
  // order: a listener that reads the property must find the new value.
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  window.dispatchEvent(new Event('offline'));
  await expectText('Sin internet no se puede terminar el registro');
  network.mockReturnValue(true);
  window.dispatchEvent(new Event('online'));
  await expectNoText('Sin internet no se puede terminar el registro');
  await expect.element(name).toHaveValue('Eva');
});

test('whoever has the name of somebody that the gym knows is told of them, and can still be registered', async () => {
  // The stored name has an accent and a double space, and the typed one differs in capitals too.
  // They still count as the same name, and the notice shows it with single spaces.
  await renderScreen(<MemberRegistrationPage />, {
    rows: {
      users: [{ id: 'ana', name: 'Ána', last_name: 'Vega  Ruiz', phone: '4425556677' }],
      members: [{ id: 'm1', user_id: 'ana' }],
    },
  });
  const type = (label: string, text: string) => page.getByLabelText(label).fill(text);
  await type('Nombre', 'ana');
  await type('Apellidos', 'VEGA RUIZ');
  await expectText('Ána Vega Ruiz · Socio · 442 555 6677');
  await expect.element(page.getByRole('button', { name: 'Siguiente' })).toBeEnabled();
  // 'ana Vega' is only the beginning of the stored name. The whole name has to match, so the
  // notice goes.
  await type('Apellidos', 'Vega');
  await expectNoText('Ya hay alguien registrado con este nombre');
});

test('who types on while a phone turns out to be taken loses no letter, and answers no question by it', async () => {
  // The server's answer is held back until the user has left the phone and typed 'Mo' in the next
  // field.
  const check = deferred<object>();
  installFakeServer({ 'GET /users/check-phone/(442)%20555%206677': () => check.promise });
  await renderScreen(<MemberRegistrationPage />);
  const phone = page.getByLabelText('Teléfono', { exact: false }).first();
  await phone.click();
  await userEvent.keyboard('4425556677{Tab}Mo');
  check.resolve({ exists: true, user: { id: 'ana', name: 'Ana', lastName: 'Vega' } });
  await expect.element(page.getByRole('dialog', { name: 'Usuario Existente Detectado' })).toBeVisible();
  // The question is open by now, yet the keys must still reach the form: 'Mo' and 'ra Paz' make
  // 'Mora Paz', and Tab goes on to the surname.
  await userEvent.keyboard('ra Paz{Tab}González Juárez');
  await expect.element(page.getByLabelText('Nombre')).toHaveValue('Mora Paz');
  await expect.element(page.getByLabelText('Apellidos')).toHaveValue('González Juárez');
  await expect.element(phone).toHaveValue('(442) 555 6677');
});

test.each([
  ['e-mail is corrected in its place', 'Correo Electrónico', '{End}{Backspace}', 'n', 'ana@x.mn'],
  ['phone is corrected in its place', 'Teléfono', '{End}{Backspace}', '8', '(442) 555 6678'],
  ['e-mail is erased', 'Correo Electrónico', '{Control>}a{/Control}{Backspace}{Tab}', '44', '(44'],
])('where a taken %s, the focus stays where the user types', async (_, label, correction, rest, typed) => {
  const ana = () => ({ exists: true, user: { id: 'ana', name: 'Ana', lastName: 'Vega' } });
  installFakeServer({ 'GET /users/check-email/ana%40x.mx': ana, 'GET /users/check-phone/(442)%20555%206677': ana });
  await renderScreen(<MemberRegistrationPage />);
  const taken = page.getByLabelText(label, { exact: false }).first();
  await taken.click();
  await userEvent.keyboard(label === 'Teléfono' ? '4425556677{Tab}' : 'ana@x.mx{Tab}');
  const question = page.getByRole('dialog', { name: 'Usuario Existente Detectado' });
  await expect.element(question).toBeVisible();
  await taken.click();
  await userEvent.keyboard(correction);
  // Remembered right after the correction. If the focus moved later, the remaining keys would go
  // elsewhere and this field would lack them.
  const field = document.activeElement as HTMLInputElement;
  await expect.element(question).not.toBeInTheDocument();
  // The focus would move a moment after the question has gone.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await userEvent.keyboard(rest);
  expect(field.value).toBe(typed);
});
