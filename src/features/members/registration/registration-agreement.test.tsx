/*
 * Runs whole registrations through the four-step page and checks what becomes of the company
 * agreement. Each test fills step 1 with a person and a company, goes on to the last step, and
 * then reads both the screen and the replica's rows. The helpers act on the DOM directly for speed
 * and wait for a control to be ready first. Real keys and clicks are kept for the cases where
 * their timing or the focus is the point.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { usersService } from '@/common/session/session';
import { renderScreen } from '@/common/testing/render-screen';
import { setNativeValue } from '@/common/ui/fields/set-native-value';
import { okResult } from '@main/bridge/envelope';
import { MemberRegistrationPage } from './member-registration-page';

const button = (name: string) => page.getByRole('button', { name });
const companyBox = () => page.getByRole('checkbox', { name: 'Viene de una empresa con convenio' });

// The browser's own clicks and keys each wait for a few frames, which over a whole registration is too long on a busy
// computer.
async function press(control: Locator) {
  // A DOM click on a disabled button does nothing and reports nothing, so without this wait a
  // press could be lost.
  await expect.element(control).toBeEnabled();
  (control.element() as HTMLElement).click();
}

async function enter(input: Locator, text: string) {
  await expect.element(input).toBeEnabled();
  const element = input.element() as HTMLInputElement;
  // Focusing first also makes the field entered before lose the focus, as it would with a real
  // user.
  element.focus();
  setNativeValue(element, text);
}

async function choose(label: string, option: string) {
  const field = page.getByRole('combobox', { name: label });
  await press(field);
  await press(page.getByRole('option', { name: option }));
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
  // The list gives the focus back a moment after it has gone.
  await expect.element(field).toHaveFocus();
}

/** Step 1 with a person and their company, whose agreement requires evidence. */
async function fillFirstStep() {
  // Only the first agreement demands evidence. The second exists so that a retry can choose
  // another company without it.
  const screen = await renderScreen(<MemberRegistrationPage />, {
    rows: {
      colonies: [{ name: 'Centro', postal_code: '76000' }],
      corporateAgreements: [
        { id: 'a', name: 'Aeropartes', code: 'AERO', requires_evidence: true },
        { id: 'c', name: 'Clínica', code: 'CLI' },
      ],
    },
  });
  // Entries keep the order in which they are written, so the phone comes first and the birth date
  // last.
  const person = { Teléfono: '4420001122', Nombre: 'Eva', Apellido: 'Paz', 'Fecha de Nacimiento': '1990-06-05' };
  for (const [label, text] of Object.entries(person)) await enter(page.getByLabelText(label), text);
  await choose('Género', 'Femenino');
  await enter(page.getByRole('combobox', { name: 'Colonia' }), 'cent');
  await press(page.getByRole('option', { name: /Centro/ }));
  await press(companyBox());
  await choose('Empresa', 'Aeropartes · AERO');
  return screen;
}

/**
 * Expects a valid step 1 and stops on step 4 without registering. The emergency contact stays
 * empty, which step 2 allows, but step 3 needs the declaration ticked. The wait for step 2 matters
 * because the button has the same name on both steps: a second press too early would still fall on
 * step 1.
 */
async function reachLastStep() {
  await press(button('Siguiente'));
  await expect.element(page.getByText('Paso 2 de 4')).toBeVisible();
  await press(button('Siguiente'));
  await press(page.getByRole('checkbox', { name: /^Declaro/ }));
  await press(button('Siguiente'));
}

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  // Nobody has the phone, so no question about an existing user interrupts the steps.
  vi.spyOn(usersService, 'checkByPhone').mockResolvedValue(okResult({ exists: false, user: null, isEmployee: false }));
});

test('the new member is accredited with what was noted, and the next registration starts without a company', async () => {
  const { replica } = await fillFirstStep();
  await choose('Evidencia', 'Carta de RH');
  // The spaces around the number must not be stored: ' 77 ' is expected as '77' in the row below.
  await enter(page.getByLabelText('Número de empleado en la empresa'), ' 77 ');
  await reachLastStep();
  await press(button('Registrar Socio'));

  await expect.element(page.getByText('Acreditado en Aeropartes')).toBeVisible();
  // The member's id is made during the registration, so it is read back to check that the
  // accreditation points to it.
  const [member] = await replica.rows('members');
  expect(await replica.rows('corporateAgreementMembers')).toMatchObject([
    { agreement_id: 'a', member_id: member!.id, employee_number: '77', verification_evidence: 'HR_LETTER' },
  ]);
  await expect.element(button('Ir al Punto de Venta')).toHaveFocus();
  // Escape closes the success dialog, and the unticked box shows that the form behind it has
  // started over.
  await userEvent.keyboard('{Escape}');
  await expect.element(companyBox()).not.toBeChecked();
});

test('a double press goes on by one step, so that the emergency contact is not passed over', async () => {
  await fillFirstStep();
  await choose('Evidencia', 'Otra');
  // Step 2 can be left empty, so validation wouldn't stop the second Enter from going on to step
  // 3. The page itself has to swallow it. Going back and double-clicking checks the same for the
  // mouse.
  (button('Siguiente').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(page.getByLabelText('Nombre completo')).toHaveFocus();
  await expect.element(page.getByText('Paso 2 de 4')).toBeVisible();
  await press(button('Anterior'));
  await userEvent.dblClick(button('Siguiente'));
  await expect.element(page.getByText('Paso 2 de 4')).toBeVisible();
});

test('missing evidence holds step 1 until the box is unticked, and then nobody is accredited', async () => {
  const { replica } = await fillFirstStep();
  await press(button('Siguiente'));
  await expect.element(page.getByText('Este convenio exige registrar la evidencia')).toBeVisible();
  // Unticking the box drops the company and with it the demand for evidence, so the same form now
  // passes.
  await press(companyBox());
  await reachLastStep();
  await press(button('Registrar Socio'));
  await expect.element(button('Acreditarlo ahora')).toBeVisible();
  expect(await replica.rows('corporateAgreementMembers')).toEqual([]);
});

test('an agreement that ends meanwhile leaves the member registered; the retry names the company really chosen', async () => {
  const { replica } = await fillFirstStep();
  await choose('Evidencia', 'Otra');
  await reachLastStep();
  // The agreement ends after it was chosen and before the registration is sent, so the page has
  // accepted a choice that no longer holds.
  await replica.sync({ corporateAgreements: [{ id: 'a', is_active: false }] });
  await press(button('Registrar Socio'));
  await expect.element(page.getByText('El convenio que elegiste dejó de estar vigente.')).toBeVisible();
  // The member is kept although the accreditation failed. Only the accreditation is tried again.
  expect(await replica.rows('members')).toHaveLength(1);

  await press(button('Reintentar'));
  await choose('Empresa', 'Clínica');
  // Names match in part by default, so exact keeps 'Acreditar' from also matching longer names
  // that contain it.
  await press(page.getByRole('button', { name: 'Acreditar', exact: true }));
  await expect.element(page.getByText('Acreditado en Clínica', { exact: true })).toBeVisible();
  // The dialog's submit must not reach the page's empty form behind it.
  expect(page.getByText('La colonia es requerida').query()).toBeNull();
});
