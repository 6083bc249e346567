import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, lostAnswer, refusal } from '@/common/testing/fake-server';
import { renderScreen, renderScreenHook } from '@/common/testing/render-screen';
import { button, expectText } from '@/common/testing/screen-actions';
import type { TestRow } from '@/common/testing/test-rows';
import { DiscountsPage } from './discounts-page';
import { useAppliedDiscountHistory } from './history/use-applied-discount-history';

const SUMMER: TestRow<'discounts'> = {
  id: 'd',
  code: 'VERANO',
  name: 'Verano',
  description: 'Solo en junio',
  discount_type: 'PERCENTAGE',
  percentage_value: 12.5,
  valid_from: '2026-06-01T00:00:00.000Z',
  valid_until: '2026-07-01 05:59:59Z',
  minimum_purchase_amount: 150,
  max_usage_count: 10,
  max_usage_per_customer: 1,
  valid_from_time: '09:30:00',
  valid_until_time: '18:00:00',
};

const PLANS: TestRow<'memberships'>[] = [
  { id: 'p', name: 'Mensual' },
  { id: 'paused', name: 'Matutino', is_active: false },
  { id: 'unused', name: 'Nocturno', is_active: false },
];

async function edit(changes: TestRow<'discounts'> = {}) {
  const screen = await renderScreen(<DiscountsPage />, {
    rows: { discounts: [{ ...SUMMER, ...changes }], memberships: PLANS },
  });
  await button('Editar Verano').click();
  await expect.element(page.getByLabelText('Nombre')).toHaveFocus();
  return screen;
}

test('a new coupon goes up in upper case, and under the same key after a lost answer', async () => {
  const answers = { 'POST /discounts': lostAnswer as () => unknown };
  const requests = installFakeServer(answers);
  await renderScreen(<DiscountsPage />);
  await button('Crear Primer Cupón').click();
  await expect.element(page.getByLabelText('Código *')).toHaveFocus();
  await userEvent.keyboard('pomo{ArrowLeft}{ArrowLeft}{ArrowLeft}r{End}_10{Enter}');
  await expectText('El nombre es requerido');
  await page.getByLabelText('Nombre').fill(' Martes ');

  await button('Crear Descuento').click();
  await expectText(/puede que el descuento sí se haya creado/);
  answers['POST /discounts'] = () => ({ id: 'new' });
  await button('Crear Descuento').dblClick();
  await expectText('Descuento creado exitosamente');
  expect(requests).toEqual([requests[0], requests[0]]);
  expect(requests[0]!.body).toMatchObject({
    code: 'PROMO_10',
    name: 'Martes',
    percentageValue: 10,
  });
});

test('conditions that are switched on have their proposed values; plans go with the memberships box', async () => {
  const requests = installFakeServer({ 'PATCH /discounts/d': () => ({ id: 'd' }) });
  await edit();
  const memberships = page.getByRole('checkbox', { name: 'Membresías' });
  await memberships.click();
  await page.getByRole('checkbox', { name: 'Mensual' }).click();
  await expectText('1 seleccionada(s)');
  await memberships.click();
  for (const day of ['Mar', 'Dom', 'Lun']) await button(day).click();
  for (const name of ['Activar descuento de cumpleaños', 'Requerir antigüedad'])
    await page.getByRole('switch', { name }).click();
  await page.getByLabelText('Meses mínimos').clear();
  await userEvent.keyboard('24');
  // Only the fields scroll: the check boxes' hidden inputs must not let the whole dialog do so.
  page.getByRole('dialog', { name: 'Editar Descuento' }).element().scrollTo(0, 200);
  await expect.element(page.getByText('Editar Descuento')).toBeInViewport();

  await userEvent.keyboard('{Enter}');
  await expectText('Descuento actualizado exitosamente');
  expect(requests[0]!.body).toEqual({
    allowedDaysOfWeek: '[2,0,1]',
    isBirthdayDiscount: true,
    birthdayWindowDays: 7,
    minimumMembershipMonths: 24,
  });
});

test('what is emptied in an existing rule is sent as null, and its type cannot be changed', async () => {
  const requests = installFakeServer({ 'PATCH /discounts/d': () => ({ id: 'd' }) });
  await edit();
  await expect.element(page.getByRole('combobox', { name: 'Tipo de Descuento' })).toBeDisabled();
  await page.getByLabelText('Monto mínimo').clear();
  // Were it still on, a click meant to turn it off would arrive after the blur and propose a minimum.
  await expect.element(page.getByRole('switch', { name: 'Restringir por monto' })).not.toBeChecked();
  await expect.element(page.getByLabelText('Monto mínimo')).toHaveFocus();
  for (const label of ['Descripción', 'Usos totales máximos', 'Usos por cliente'])
    await page.getByLabelText(label).clear();
  await button('Activo').dblClick();
  await button('Guardar Cambios').click();
  await expectText('Descuento actualizado exitosamente');
  // And nothing else: another desk may have changed the rest meanwhile.
  expect(requests[0]!.body).toEqual({
    description: null,
    minimumPurchaseAmount: null,
    maxUsageCount: null,
    maxUsagePerCustomer: null,
    isActive: false,
  });
});

test('an edit takes back no day, plan or kind of article that another desk changes meanwhile', async () => {
  const requests = installFakeServer({ 'PATCH /discounts/d': () => ({ id: 'd' }) });
  const { replica } = await edit({
    applies_to_memberships: true,
    allowed_membership_ids: '["p","paused"]',
    allowed_days_of_week: '[1,2]',
  });
  await page.getByRole('switch', { name: 'Activar horario específico' }).click();
  await button('Mié').click();
  await page.getByRole('checkbox', { name: 'Mensual' }).click();
  await page.getByRole('checkbox', { name: 'Inscripciones' }).click();
  await replica.sync({
    discounts: [
      {
        id: 'd',
        applies_to_products: true,
        allowed_membership_ids: '["p","paused","unused"]',
        allowed_days_of_week: '[2,5]',
      },
    ],
  });
  await expect.element(button('Vie')).toHaveAttribute('aria-pressed', 'true');
  await button('Guardar Cambios').click();
  await expectText('Descuento actualizado exitosamente');
  expect(requests[0]!.body).toEqual({
    appliesToInscriptions: true,
    allowedMembershipIds: '["paused","unused"]',
    allowedDaysOfWeek: '[2,5,3]',
    validFromTime: null,
    validUntilTime: null,
  });
});

test('a used coupon keeps its amount and scope; a refusal leaves the form as it is', async () => {
  const requests = installFakeServer({ 'PATCH /discounts/d': () => refusal(404, 'Ese descuento ya no existe') });
  await edit({ current_usage_count: 1 });
  await expectText('Cupón utilizado (1 vez)');
  for (const label of ['Porcentaje (%)', 'Monto Máximo de Descuento', 'Monto mínimo'])
    await expect.element(page.getByLabelText(label)).toBeDisabled();
  await expect.element(page.getByRole('checkbox', { name: 'Productos' })).toBeDisabled();
  await page.getByLabelText('Usos totales máximos').fill('20');
  await userEvent.keyboard('{Enter}');
  await expectText('Ese descuento ya no existe');
  await expect.element(page.getByLabelText('Usos totales máximos')).toHaveValue(20);
  expect(requests[0]!.body).toEqual({ maxUsageCount: 20 });
});

test('a used coupon can be freed from plans that are no longer sold', async () => {
  const requests = installFakeServer({ 'PATCH /discounts/d': () => ({ id: 'd' }) });
  await edit({ current_usage_count: 1, applies_to_memberships: true, allowed_membership_ids: '["paused", "gone"]' });
  for (const name of ['Matutino (inactiva)', '(plan borrado)']) await page.getByRole('checkbox', { name }).click();
  await expectText('Todas las membresías');
  expect(page.getByRole('checkbox', { name: 'Nocturno' }).query()).toBeNull();
  await button('Guardar Cambios').click();
  await expect.poll(() => requests[0]?.body).toMatchObject({ allowedMembershipIds: null });
});

test('a failed deletion says why and keeps asking; a done one leaves with the sync', async () => {
  const answers = { 'DELETE /discounts/d': (): unknown => refusal(409, 'Ahora no se puede') };
  installFakeServer(answers);
  const { replica } = await renderScreen(<DiscountsPage />, { rows: { discounts: [SUMMER] } });
  await button('Eliminar Verano').click();
  await button('Eliminar').click();
  await expectText('Ahora no se puede');
  answers['DELETE /discounts/d'] = () => ({ id: 'd' });
  await button('Eliminar').click();
  await expect.element(page.getByText('¿Eliminar cupón?')).not.toBeInTheDocument();
  await replica.sync({ discounts: [{ id: 'd', deleted_at: '2026-06-02 10:00:00Z' }] });
  await expectText('Sin cupones');
});

test('who may only look has no buttons, and sees only the amounts of the discounts they applied', async () => {
  const line = (id: string, applied_by_id: string, hour: number) => ({
    id,
    applied_by_id,
    discount_name: id,
    applied_at: `2026-06-02 ${hour}:00:00Z`,
  });
  const amounts = { original_amount: 100, discount_amount: 10, final_amount: 90 };
  await renderScreen(<DiscountsPage />, {
    grants: { promotions: 'on', 'promotions.discounts': 'on' },
    rows: {
      discounts: [SUMMER],
      appliedDiscounts: [line('Propio', 'u1', 12), line('Ajeno', 'u2', 11), line('Sin importes', 'u1', 10)],
      appliedDiscountAmounts: ['Propio', 'Ajeno'].map((id) => ({ applied_discount_id: id, ...amounts })),
    },
  });
  const row = (name: string) => expect.element(page.getByRole('row', { name }));
  await row('Propio').toHaveTextContent('$100.00−$10.00$90.00');
  for (const name of ['Ajeno', 'Sin importes']) await row(name).toHaveTextContent('*'.repeat(15));
  await expectText('0 / 10');
  expect(page.getByRole('button').elements()).toEqual([]);
});

test('failed reads show as failures, not as empty lists', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  await renderScreen(<DiscountsPage />, { unreadable: ['discounts', 'appliedDiscounts'] });
  await expectText('Error al cargar descuentos:');
  await expectText('No se pudieron leer los descuentos aplicados');
  expect(page.getByText(/Sin cupones|Aún no hay/).query()).toBeNull();
});

test('the history has the newest lines, whatever form their instants have', async () => {
  const instants = [
    '2026-06-02T09:00:00.000Z',
    '2026-06-02 11:00:00Z',
    '2026-06-02 10:00:00.123456',
    '2026-05-01 10:00:00Z',
  ];
  const deleted = { id: 'deleted', applied_at: '2026-06-09 10:00:00Z', deleted_at: '2026-06-09 11:00:00Z' };
  const appliedDiscounts = [...instants.map((applied_at, at) => ({ id: `line ${at}`, applied_at })), deleted];
  const { result } = await renderScreenHook(() => useAppliedDiscountHistory(2), { rows: { appliedDiscounts } });
  await expect.poll(() => result.current.data?.map(({ id }) => id)).toEqual(['line 1', 'line 2']);
});
