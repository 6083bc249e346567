/*
 * Drives the fee tabs of the branch settings page in a real browser, against a fake server and a
 * replica with one branch. The tests lean on the tabs sharing one form: a value typed in one tab
 * is checked, kept and sent by a save in another. They also cover when a save must send nothing,
 * and which changes of the stored branch discard the edits. Sent requests are read from the fake
 * server, and outside changes come in through the replica's sync.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectText, field, openTab } from '@/common/testing/screen-actions';
import { replicaWithStatus } from '@/common/testing/test-replica';
import { BranchConfigPage } from '../branch-config-page';

/**
 * Only two settings are given; the rest come from defaults, which the test of the full body spells
 * out.
 */
const rows = { branches: [{ id: 'b1', name: 'Centro', inscription_amount: 400, topup_commission_rate: 4 }] };
const inscription = field('Inscripción');
const save = button('Guardar Configuración Financiera');

/**
 * Waits for the stored 400.00, so that nothing is typed or saved before the row has been read.
 * Options replace the default as a whole, so a test that passes its own must bring the rows again.
 */
async function openFinance(options: ScreenOptions = { rows }) {
  const screen = await renderScreen(<BranchConfigPage />, options);
  await openTab('Finanzas');
  await expect.element(inscription).toHaveValue('400.00');
  return screen;
}

test('a save from one tab is refused for what is wrong in another', async () => {
  const requests = installFakeServer({});
  await openFinance();
  // The default base rate of 3.2 with 16 % on top: 3.2 × 1.16 = 3.712.
  await expectText('3.712%');
  // One above the limit of 10. The capacity itself is blank and valid, so the refusal can only
  // come from this tab.
  await field('Tasa base').fill('11');
  await openTab('Capacidad');
  await button('Guardar capacidad').click();
  await expectText('La comisión de tarjeta debe estar entre 0% y 10%');
  expect(writesOf(requests)).toEqual([]);
});

test('the page asks before it loses a fee or a tax that was chosen in another tab', async () => {
  installFakeServer({ 'PATCH /branches/b1/fee-config': () => ({}) });
  await openFinance();
  const back = page.getByRole('link', { name: 'Volver a Configuración' });
  await inscription.fill('450');
  // Folios shows none of the fee fields, so the unsaved edit has to be remembered outside the tab
  // where it was typed.
  await openTab('Folios');
  await back.click();
  await button('Seguir editando').click();
  await openTab('Finanzas');
  // Saves the fee before the tax is touched; otherwise the second question could be due to the fee
  // and would prove nothing about the tax.
  await save.click();
  await expectText('Configuración guardada exitosamente');

  await openTab('Impuestos');
  await page.getByRole('radio', { name: 'IVA 8 %' }).click();
  await openTab('Folios');
  await back.click();
  await button('Seguir editando').click();
  await openTab('Impuestos');
  // The choice has outlived both the change of tab and the question.
  await expect.element(page.getByRole('radio', { name: 'IVA 8 %' })).toBeChecked();
});

test('a save from one tab sends the edits of all four', async () => {
  const requests = installFakeServer({ 'PATCH /branches/b1/fee-config': () => ({}) });
  await openFinance();
  // Typed as an amount with two decimals and sent as the number 450.5.
  await inscription.fill('450.50');
  await openTab('Capacidad');
  await field('Personas dentro para considerarla llena').fill('120');
  // Enter has to submit the form just as the button does.
  await userEvent.keyboard('{Enter}');
  await expectText('Configuración guardada exitosamente');
  // The whole body is compared. The top-up rate is missing because it still equals the stored 4,
  // while unchanged fees are sent with their values.
  expect(writesOf(requests).map(({ name, body }) => [name, body])).toEqual([
    [
      'PATCH /branches/b1/fee-config',
      {
        inscriptionAmount: 450.5,
        annualMaintenanceAmount: 0,
        expirationWarningDays: 3,
        cardCommissionRate: 3.2,
        visitPrice: 0,
        visitCreditsPerPurchase: 1,
        maintenanceCriticalDays: 7,
        maintenanceWarningDays: 15,
        maxOccupancy: 120,
      },
    ],
  ]);
});

test('edits outlast a refusal and a change of the name, but not a change of the fees', async () => {
  installFakeServer({ 'PATCH /branches/b1/fee-config': () => refusal(409, 'Ahora no.') });
  const { replica } = await openFinance();
  await inscription.fill('450');
  // A new name touches no fee, so the typed 450 must stay.
  await replica.sync({ branches: [{ id: 'b1', name: 'Norte' }] });
  await save.click();
  await expectText('Ahora no.');
  await expect.element(inscription).toHaveValue('450.00');
  // Another fee has changed underneath, so the form starts again from the stored row: the typed
  // 450 gives way to 400.
  await replica.sync({ branches: [{ id: 'b1', visit_price: 95 }] });
  await expect.element(inscription).toHaveValue('400.00');
});

// Each case fails one condition alone: a desk that has synced but is offline, and one that is
// online but has not synced yet.
test.for([
  { connected: false, hasSynced: true },
  { connected: true, hasSynced: false },
])('a desk that may be behind sends nothing: %j', async (status) => {
  const requests = installFakeServer({});
  // The rows are already inside this replica, so the page looks complete and only the sync status
  // can stop the save.
  await openFinance({ replica: await replicaWithStatus(status, rows) });
  await save.click();
  await expectText('Esta terminal no está sincronizada. Revisa la conexión e inténtalo de nuevo.');
  expect(writesOf(requests)).toEqual([]);
});

test('the defaults of a branch that could not be read are marked as such and never saved', async () => {
  const requests = installFakeServer({});
  // The form then shows defaults that look like real values; saving them would overwrite settings
  // nobody has seen.
  await renderScreen(<BranchConfigPage />, { unreadable: ['branches'] });
  await openTab('Finanzas');
  await expectText('No se pudo leer la configuración de la sucursal');
  await save.click();
  await expectText('Aún se está cargando la configuración de la sucursal.');
  expect(writesOf(requests)).toEqual([]);
});

test('without the right to save there is no button, and Enter sends nothing', async () => {
  const requests = installFakeServer({});
  // These grants open the page but leave out the right to save, which the form asks for under its
  // own key.
  await openFinance({ rows, grants: { settings: 'on', 'settings.branch_config': 'on' } });
  await expect.element(save).not.toBeInTheDocument();
  await openTab('Capacidad');
  await field('Personas dentro para considerarla llena').fill('120');
  // Removing the button is not enough, since Enter in a field can submit a form too.
  await userEvent.keyboard('{Enter}');
  await openTab('Folios');
  expect(writesOf(requests)).toEqual([]);
});
