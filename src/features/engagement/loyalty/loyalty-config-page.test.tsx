/*
 * Drives the loyalty settings page in a browser, over seeded replica rows and a fake server, and
 * checks both the words on screen and the requests sent. The server's answers sit in an object
 * that a test can change midway, and the list from installFakeServer fills up as requests arrive.
 * Changes from another desk come in through replica.sync. The last test opens the rewards page
 * instead, to see which tab the grants lead to.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, lostAnswer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectText } from '@/common/testing/screen-actions';
import type { TestRow, TestRows } from '@/common/testing/test-rows';
import { LoyaltyConfigPage } from './loyalty-config-page';
import { RewardsPage } from './rewards-page';

/**
 * The name doubles as the id and the months as the priority, so level('Oro', 6) is found under
 * 'Oro' and shows priority 6. Whatever is passed in more wins over these values.
 */
const level = (name: string, months: number, more: TestRow<'loyaltyDiscountConfig'> = {}) => ({
  id: name,
  name,
  min_consecutive_months: months,
  discount_percentage: 5,
  priority: months,
  ...more,
});

/**
 * Marks a member whose loyalty months have been computed; one without this date mustn't be
 * counted.
 */
const counted = { loyalty_computed_at: '2026-06-01 10:00:00Z' };

/**
 * Oro points to a plan that doesn't exist, and Pausado is inactive. Of the five members only those
 * with 3, 5 and 12 months count: the fourth was never computed and the fifth is deleted.
 */
const rows: TestRows = {
  loyaltyDiscountConfig: [
    level('Oro', 6, { membership_id: 'gone', branch_id: 'b1', max_discount_amount: 60 }),
    level('Plata', 3),
    level('Pausado', 1, { is_active: false }),
  ],
  members: [
    ...[3, 5, 12].map((loyalty_months) => ({ loyalty_months, ...counted })),
    { loyalty_months: 12, loyalty_computed_at: null },
    { loyalty_months: 12, ...counted, deleted_at: '2026-06-01 10:00:00Z' },
  ],
};

const SETTINGS = 'PATCH /loyalty-discount-config/settings';
const programSwitch = page.getByRole('switch', { name: 'Programa de lealtad activo' });
const grace = page.getByLabelText('Periodo de gracia');
const open = (options?: ScreenOptions) => renderScreen(<LoyaltyConfigPage />, options);

test('who may only look sees the levels and who reaches the active ones, and can change nothing', async () => {
  await open({ rows, grants: { promotions: 'on', 'promotions.loyalty': 'on' } });
  // A member counts in each level reached: 3, 5 and 12 months all reach Plata, and only 12 reaches
  // Oro. The pattern is anchored at both ends, so it also proves the order and that Pausado is
  // absent.
  await expect
    .element(page.getByRole('list', { name: 'Califican hoy' }))
    .toHaveTextContent(/^Plata · 3 meses3 sociosOro · 6 meses1 socio$/);
  await expect
    .element(page.getByRole('region', { name: 'Oro' }))
    .toHaveTextContent('Membresía: (plan borrado)Sucursal: CentroPrioridad: 6Máximo: $60.00');
  await expect.element(programSwitch).toBeDisabled();
  await expect.element(grace).toBeDisabled();
  // Creating, editing, deleting and saving are buttons that have to be absent, not just disabled.
  // The programme's switch has a role of its own and doesn't appear in this list.
  expect(page.getByRole('button').elements()).toEqual([]);
});

test('saved settings show before the sync; refused ones go back to what is stored', async () => {
  // Typed as returning unknown so that a refusal can take this answer's place further down.
  const answers = { [SETTINGS]: (): unknown => ({ enabled: true, gracePeriodDays: 15 }) };
  const requests = installFakeServer(answers);
  await open();
  await expectText('Con el programa apagado');
  await programSwitch.click();
  await expectText('Programa de lealtad encendido');
  // No sync has run at this point, so the switch can only be on because of the server's answer.
  await expect.element(programSwitch).toBeChecked();

  // Not a whole number, so the form stops it before any request; that is why the list below holds
  // two bodies and not three.
  await grace.fill('7.5');
  await userEvent.keyboard('{Enter}');
  await expectText('Entre 0 y 90 días');
  answers[SETTINGS] = () => refusal(400, 'Ahora no');
  // Zero is the lowest value allowed, so it passes the form and it is the server that refuses it.
  // The field then returns to 15, which came with the first answer.
  await grace.fill('0');
  await userEvent.keyboard('{Enter}');
  await expectText('Ahora no');
  await expect.element(grace).toHaveValue(15);
  expect(requests.map(({ body }) => body)).toEqual([{ enabled: true }, { gracePeriodDays: 0 }]);
  // Typed but not saved, so leaving through the link has to ask first.
  await grace.fill('20');
  await page.getByRole('link', { name: 'Volver a Promociones' }).click();
  await expectText('¿Descartar los cambios?');
});

test('a level whose answer was lost is sent again under the same key', async () => {
  const answers = { 'POST /loyalty-discount-config': lostAnswer as () => unknown };
  const requests = installFakeServer(answers);
  await open();
  await button('Crear Primer Nivel').click();
  // The focus has to be in the name field before typing, because the keys go to whatever holds it.
  await expect.element(page.getByLabelText('Nombre')).toHaveFocus();
  await userEvent.keyboard('Plata{Enter}');
  await expectText(/puede que el nivel sí se haya creado/);
  answers['POST /loyalty-discount-config'] = () => ({ id: 'new' });
  // The second click of the double click mustn't send a request of its own.
  await button('Crear Configuración').dblClick();
  await expectText('Configuración de lealtad creada exitosamente');
  // Compares the second request with the first and fixes the count at two: the lost one and its
  // repeat.
  expect(requests).toEqual([requests[0], requests[0]]);
  expect(requests[0]!.body).toMatchObject({ minConsecutiveMonths: 6, discountPercentage: 5, appliesToProducts: false });
});

test("a level that becomes a fixed amount sends no percentage and no cap, and keeps its deleted plan and another desk's change", async () => {
  const requests = installFakeServer({ 'PATCH /loyalty-discount-config/Oro': () => ({ id: 'Oro' }) });
  const { replica } = await open({ rows });
  await button('Editar Oro').click();
  await expect.element(page.getByRole('combobox', { name: 'Aplicar a Membresía' })).toHaveTextContent('(plan borrado)');
  await page.getByRole('combobox', { name: 'Tipo de Descuento' }).click();
  await page.getByRole('option', { name: 'Monto Fijo' }).click();
  await page.getByLabelText('Monto ($)').fill('100');
  await page.getByRole('checkbox', { name: 'Productos' }).click();
  // Arrives while the dialog is open with unsaved edits. Fields that the user hasn't touched take
  // the new values, while the amount and the products checkbox keep what was entered.
  await replica.sync({
    loyaltyDiscountConfig: [{ id: 'Oro', min_consecutive_months: 9, applies_to_class_enrollments: true }],
  });
  await expect.element(page.getByLabelText('Meses Requeridos')).toHaveValue(9);
  await button('Guardar Cambios').click();
  await expectText('Configuración de lealtad actualizada exitosamente');
  const kept = { membershipId: 'gone', minConsecutiveMonths: 9, appliesToClassEnrollments: true };
  // The cap of 60 has to be sent as null, since leaving it out wouldn't say that it is to be
  // cleared.
  expect(requests[0]!.body).toMatchObject({
    ...kept,
    appliesToProducts: true,
    discountAmount: 100,
    maxDiscountAmount: null,
  });
  // Needs its own check, because toMatchObject lets extra properties pass.
  expect(requests[0]!.body).not.toHaveProperty('discountPercentage');
});

// Each case names the table that can't be read, the words that must appear, and the false
// statement that would show if the failure were taken for an empty result.
test.each([
  ['loyaltyDiscountConfig', 'Error al cargar configuraciones:', /Sin niveles/],
  ['members', 'No se pudieron leer los socios que califican', /0 socios/],
  ['gymConfigurations', 'No se pudieron leer los ajustes del programa', /Apagado/],
  ['memberships', 'Membresía: (no se pudo leer)', /plan borrado/],
] as const)('a failed read of %s shows as a failure', async (table, failure, falsehood) => {
  // Keeps the warnings of the provoked failure out of the test output.
  vi.spyOn(console, 'warn').mockReturnValue();
  await open({ rows, unreadable: [table] });
  await expectText(failure);
  // Looked for only once the failure is on screen, so its absence isn't just that of a page still
  // loading.
  expect(page.getByText(falsehood).query()).toBeNull();
});

test('the rewards page opens on the first tab that the user has', async () => {
  const grants = { 'promotions.rewards.strategies': 'on' } as const;
  await renderScreen(<RewardsPage />, { grants });
  await expectText('Estrategias de Recompensas');
  expect(page.getByText('Usuarios Calificados').query()).toBeNull();
});
