import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { usersService } from '@/common/session/session';
import { renderScreen } from '@/common/testing/render-screen';
import { okResult } from '@main/bridge/envelope';
import { MemberRegistrationPage } from './member-registration-page';

const button = (name: string) => page.getByRole('button', { name });
const companyBox = () => page.getByRole('checkbox', { name: 'Viene de una empresa con convenio' });

async function choose(label: string, option: string) {
  await page.getByRole('combobox', { name: label }).click();
  await page.getByRole('option', { name: option }).click();
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
}

/** Step 1 with a person and their company, whose agreement requires evidence. */
async function fillFirstStep() {
  const screen = await renderScreen(<MemberRegistrationPage />, {
    rows: {
      colonies: [{ name: 'Centro', postal_code: '76000' }],
      corporateAgreements: [
        { id: 'a', name: 'Aeropartes', code: 'AERO', requires_evidence: true },
        { id: 'c', name: 'Clínica', code: 'CLI' },
      ],
    },
  });
  const person = { Teléfono: '4420001122', Nombre: 'Eva', Apellido: 'Paz', 'Fecha de Nacimiento': '1990-06-05' };
  for (const [label, text] of Object.entries(person)) await page.getByLabelText(label).fill(text);
  await choose('Género', 'Femenino');
  await page.getByRole('combobox', { name: 'Colonia' }).fill('cent');
  await page.getByRole('option', { name: /Centro/ }).click();
  await companyBox().click();
  await choose('Empresa', 'Aeropartes · AERO');
  return screen;
}

async function reachLastStep() {
  await button('Siguiente').click();
  await expect.element(page.getByText('Paso 2 de 4')).toBeVisible();
  await button('Siguiente').click();
  await page.getByRole('checkbox', { name: /^Declaro/ }).click();
  await button('Siguiente').click();
}

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(usersService, 'checkByPhone').mockResolvedValue(okResult({ exists: false, user: null, isEmployee: false }));
  await page.viewport(1366, 1000);
});

test('the new member is accredited with what was noted, and the next registration starts without a company', async () => {
  const { replica } = await fillFirstStep();
  await choose('Evidencia', 'Carta de RH');
  await page.getByLabelText('Número de empleado en la empresa').fill(' 77 ');
  await reachLastStep();
  await button('Registrar Socio').click();

  await expect.element(page.getByText('Acreditado en Aeropartes')).toBeVisible();
  const [member] = await replica.rows('members');
  expect(await replica.rows('corporateAgreementMembers')).toMatchObject([
    { agreement_id: 'a', member_id: member!.id, employee_number: '77', verification_evidence: 'HR_LETTER' },
  ]);
  await expect.element(button('Ir al Punto de Venta')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(companyBox()).not.toBeChecked();
});

test('missing evidence holds step 1 until the box is unticked, and then nobody is accredited', async () => {
  const { replica } = await fillFirstStep();
  await button('Siguiente').click();
  await expect.element(page.getByText('Este convenio exige registrar la evidencia')).toBeVisible();
  await companyBox().click();
  await reachLastStep();
  await button('Registrar Socio').click();
  await expect.element(button('Acreditarlo ahora')).toBeVisible();
  expect(await replica.rows('corporateAgreementMembers')).toEqual([]);
});

test('an agreement that ends meanwhile leaves the member registered; the retry names the company really chosen', async () => {
  const { replica } = await fillFirstStep();
  await choose('Evidencia', 'Otra');
  await reachLastStep();
  await replica.sync({ corporateAgreements: [{ id: 'a', is_active: false }] });
  await button('Registrar Socio').click();
  await expect.element(page.getByText('El convenio que elegiste dejó de estar vigente.')).toBeVisible();
  expect(await replica.rows('members')).toHaveLength(1);

  await button('Reintentar').click();
  await choose('Empresa', 'Clínica');
  await page.getByRole('button', { name: 'Acreditar', exact: true }).click();
  await expect.element(page.getByText('Acreditado en Clínica', { exact: true })).toBeVisible();
  // The dialog's submit must not reach the page's empty form behind it.
  expect(page.getByText('La colonia es requerida').query()).toBeNull();
});
