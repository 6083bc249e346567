/*
 * Drives the page in a browser against a fake server and a replica. Each test edits the form or
 * syncs a row, then checks the recorded requests, the unsaved badge or what is on screen. Together
 * they pin down the order of the two requests of a save, and which edits outlive a new version of
 * the row.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { expectText } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { EmployeeDiscountPage } from './employee-discount-page';

/**
 * SETTINGS and PLANS serve twice: as keys of the fake server's answers and as the names under
 * which it records requests.
 */
const SETTINGS = 'POST /employee-discount-config';
const PLANS = 'POST /employee-discount-config/eligible-memberships';

/**
 * The saved plan is an inactive one, so a save has to carry along an id that is no longer sold.
 */
const rows: TestRows = {
  employeeDiscountConfig: [
    { id: 'c', discount_percentage: 20, description: null, allowed_membership_ids: ['retired'] },
  ],
  memberships: [
    { id: 'monthly', name: 'Mensual' },
    { id: 'retired', name: 'Antiguo', is_active: false },
  ],
};

const saveButton = page.getByRole('button', { name: 'Guardar Cambios' });
const percentage = page.getByLabelText('Porcentaje de Descuento');
/**
 * The badge follows the form's dirty state, so its disappearance tells the tests that a save went
 * through.
 */
const unsaved = page.getByText('Cambios sin guardar');
const proposal = page.getByText('Todavía no hay ningún descuento guardado');
const open = (options?: ScreenOptions) => renderScreen(<EmployeeDiscountPage />, options);

// No rows are given, so the form starts from its defaults: 15% of $1,000 is the $150.00 expected
// first.
test('a percentage above 100 is not sent, a cap of zero is no cap, and unchanged plans stay out of the save', async () => {
  const requests = installFakeServer({ [SETTINGS]: () => ({ id: 'c' }) });
  await open();
  await expectText('-$150.00');
  await expect.element(saveButton).toBeDisabled();
  // Enter submits without the button. The schema refuses 100.5, and the single request expected at
  // the end proves that nothing was sent here.
  await percentage.fill('100.5');
  await userEvent.keyboard('{Enter}');
  await expectText('Debe ser entre 0% y 100%');
  await percentage.fill('12.5');
  // 12.5% of $1,000 is $125, which leaves $875.
  await expectText('$875.00');
  await page.getByLabelText('Descuento Máximo').fill('0');
  await saveButton.dblClick();
  await expect.element(unsaved).not.toBeInTheDocument();
  // One entry must match one request: the double press saved once, and the untouched plans caused
  // no PLANS request.
  expect(requests).toMatchObject([
    { name: SETTINGS, body: { discountPercentage: 12.5, maxDiscountAmount: null, description: null } },
  ]);
});

test('plans that could not be saved stay chosen when the saved settings come back, and go with the next press', async () => {
  // The PLANS answer is typed as unknown so that a success can take the refusal's place further
  // down.
  const answers = { [SETTINGS]: () => ({ id: 'c' }), [PLANS]: (): unknown => refusal(400, 'La membresía no existe') };
  const requests = installFakeServer(answers);
  const { replica } = await open({ rows });
  await page.getByRole('switch', { name: 'Mensual' }).click();
  await saveButton.click();
  await expectText('La membresía no existe');
  // This row carries a new name but not the new plan. The page must take over the name and still
  // keep the plan as an unsaved edit.
  await replica.sync({ employeeDiscountConfig: [{ id: 'c', name: 'Del equipo' }] });
  await expectText('Del equipo');
  await expect.element(unsaved).toBeVisible();

  answers[PLANS] = () => ({ id: 'c' });
  await saveButton.click();
  await expect.element(unsaved).not.toBeInTheDocument();
  // The second press repeats the settings, although they had been accepted, before it tries the
  // plans again.
  expect(requests.map(({ name }) => name)).toEqual([SETTINGS, PLANS, SETTINGS, PLANS]);
  expect(requests[3]!.body).toEqual({ membershipIds: ['retired', 'monthly'] });
});

test('an answer without a body confirms no save; a new version of the row replaces the edits', async () => {
  // An empty answer counts as a failure, so the typed 30 stays as an unsaved edit until the synced
  // 25 replaces it.
  installFakeServer({ [SETTINGS]: () => new Response('') });
  const { replica } = await open({ rows });
  await expect.element(page.getByLabelText('Descripción')).toHaveValue('');
  await percentage.fill('30');
  await saveButton.click();
  await expectText('puede que el cambio sí se haya guardado');
  await expect.element(unsaved).toBeVisible();
  await replica.sync({ employeeDiscountConfig: [{ id: 'c', discount_percentage: 25 }] });
  await expect.element(percentage).toHaveValue(25);
  await expect.element(unsaved).not.toBeInTheDocument();
});

test('proposed values are not passed off as a discount that staff get, until they are saved', async () => {
  installFakeServer({ [SETTINGS]: () => ({ id: 'c' }) });
  const { replica } = await open();
  await expect.element(proposal).toBeVisible();
  await percentage.fill('10');
  await saveButton.click();
  await expect.element(unsaved).not.toBeInTheDocument();
  // The warning must go on the server's answer, before any row has reached the replica.
  await expect.element(proposal).not.toBeInTheDocument();
  await replica.sync({ employeeDiscountConfig: [{ id: 'c', name: 'Del equipo' }] });
  await expectText('Del equipo');
  expect(proposal.query()).toBeNull();
});

test('a failed read shows no defaults that could be saved over the settings', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  await open({ unreadable: ['employeeDiscountConfig'] });
  await expectText('Error al cargar configuración:');
  expect([percentage.query(), saveButton.query()]).toEqual([null, null]);
});

test('without the right to save there is no button', async () => {
  await open({ rows, grants: { promotions: 'on', 'promotions.employee_discount': 'on' } });
  // Waiting for the 20 shows that the settings are loaded, so a missing button can't be put down
  // to loading.
  await expect.element(percentage).toHaveValue(20);
  expect(saveButton.query()).toBeNull();
});
