/*
 * Checks the response times card at both ends: how stored times reach the fields, and what a save
 * sends. Stored times come from the replica and saves go to a fake server, so a saved row comes
 * back only if a test syncs it.
 */
import { expect, test } from 'vitest';
import { installFakeServer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectText, field } from '@/common/testing/screen-actions';
import { ProviderResponseTimesCard } from './provider-response-times-card';

/**
 * Declared before anything is rendered and shared by the tests, which works because the element is
 * looked up when it is used.
 */
const amber = field('Ámbar a las, prioridad alta');
const save = button('Guardar tiempos de respuesta');
/**
 * None of the minutes used here, 45, 50 and 25, is a whole number of hours, so the field shows
 * them unchanged.
 */
const withAmber = (minutes: number) => ({ branches: [{ id: 'b1', response_high_warning_minutes: minutes }] });

test("another desk's change replaces the form only while it has no edits", async () => {
  const { replica } = await renderScreen(<ProviderResponseTimesCard branchId="b1" />, { rows: withAmber(45) });
  await expect.element(amber).toHaveValue('45');
  await replica.sync(withAmber(50));
  await expect.element(amber).toHaveValue('50');
  await amber.fill('20');
  await replica.sync(withAmber(25));
  // The edit stays although the stored value moved from 50 to 25 underneath.
  await expect.element(amber).toHaveValue('20');
  // Unchanged only for a form that has seen 25 arrive.
  await amber.fill('25');
  await expect.element(save).toBeDisabled();
});

test('a save sends the six times in minutes, and leaves nothing to save before the row is back', async () => {
  const requests = installFakeServer({ 'PATCH /branches/b1/fee-config': () => ({}) });
  await renderScreen(<ProviderResponseTimesCard branchId="b1" />);
  await amber.fill('5');
  // Five hours are 300 minutes, past the red limit of 240, so this save is stopped in the form.
  // The single body at the end proves that it sent nothing.
  await field('Unidad: Ámbar a las, prioridad alta').selectOptions('horas');
  await save.click();
  await expectText('Corrige los tiempos marcados antes de guardar.');
  await amber.fill('2');
  await save.click();
  await expectText('Tiempos de respuesta guardados');
  // No row has been synced, so the form must know by itself that what it shows is already saved.
  await expect.element(save).toBeDisabled();
  // The 2 typed in hours arrives as 120. The other five were not touched and are sent all the
  // same.
  expect(requests.map(({ body }) => body)).toEqual([
    {
      responseHighWarningMinutes: 120,
      responseHighCriticalMinutes: 240,
      responseNormalWarningMinutes: 120,
      responseNormalCriticalMinutes: 1440,
      responseLowWarningMinutes: 1440,
      responseLowCriticalMinutes: 4320,
    },
  ]);
});

test('times that could not be read are not offered for editing', async () => {
  await renderScreen(<ProviderResponseTimesCard branchId="b1" />, { unreadable: ['branches'] });
  await expectText('No se pudieron leer los tiempos guardados');
  await expect.element(amber).toBeDisabled();
});
