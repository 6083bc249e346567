/*
 * Drives the recipients tab in a real browser, from what a user clicks to the requests that reach
 * a fake server. Rows are put in a local replica, and writes go to the fake server, which records
 * them for comparison at the end. The two sides aren't joined: an accepted write changes no row,
 * so a test that needs the list to change has to sync the replica itself. Permissions and
 * unreadable tables are set when the screen is rendered.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import { keepFocusAfterRemovals } from '@/common/ui/focus-after-removal';
import { NotificationsTab } from './notifications-tab';

const PATH = '/branch-notification-recipients';
const tab = <NotificationsTab branchId="b1" />;
/**
 * `report_types` is JSON text, as the column stores it. `is_active` is left out, and the second
 * test counts on the row being shown as active.
 */
const rows = {
  branchNotificationRecipients: [
    { id: 'r1', branch_id: 'b1', email: 'ana@animo.example', report_types: '["CASH_CUT"]' },
  ],
};

test('a recipient needs an address and a report; a refusal keeps the form, a save closes it', async () => {
  // Taken in order: the first POST is refused with a 409 and the second is accepted.
  const answers = [refusal(409, 'Ese correo ya está.'), {}];
  const requests = installFakeServer({ [`POST ${PATH}`]: () => answers.shift() });
  await renderScreen(tab);
  await button('Agregar primer destinatario').click();
  // Typed without clicking a field first, which works because the address field takes the focus
  // when the form opens. The bodies compared at the end show that this Enter sent nothing.
  await userEvent.keyboard('ana@animo{Enter}');
  await expectText('Correo inválido');
  await field('Correo electrónico *').fill('ana@animo.com.mx');
  // A click on the only ticked report must leave it ticked; the bodies below still carry CASH_CUT.
  await page.getByRole('checkbox', { name: 'Corte de Caja' }).click();
  await field('Nombre (opcional)').fill('  ');
  await userEvent.keyboard('{Enter}');
  await expectText('Ese correo ya está.');
  // Sent again without retyping anything, so the second body can equal the first only if the
  // refusal kept the form.
  await button('Agregar').click();
  await expectText('Destinatario agregado correctamente');
  await expectNoText('Correo electrónico *');
  // This is the button in the card's header, which is mounted again only after the form has
  // closed.
  await expect.element(button('Agregar')).toHaveFocus();
  const body = { branchId: 'b1', email: 'ana@animo.com.mx', reportTypes: ['CASH_CUT'] };
  expect(requests.map((write) => write.body)).toEqual([body, body]);
});

test('reports are toggled but never all removed; a recipient is paused, and deleted after a question', async () => {
  const requests = installFakeServer({ [`PATCH ${PATH}/r1`]: () => ({}), [`DELETE ${PATH}/r1`]: () => ({}) });
  // The call returns its own undo, which is run when the test ends so that the focus handling
  // doesn't reach the next test.
  onTestFinished(keepFocusAfterRemovals());
  const { replica } = await renderScreen(<main>{tab}</main>, { rows });
  // The recipient's only report, so this click must send nothing; the first PATCH expected below
  // comes from the next click.
  await button('Corte de Caja').click();
  await button('Avisos de acceso').click();
  await expectText('Destinatario actualizado correctamente');
  // A double click has to give a single PATCH. Without that protection the list below would hold
  // `isActive: false` twice.
  await userEvent.dblClick(button('Desactivar'));
  await button('Eliminar').click();
  // The row's button and the dialog's have the same name, so the search is limited to the dialog.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Eliminar' }).click();
  await expectText('Destinatario eliminado correctamente');
  expect(requests).toMatchObject([
    { name: `PATCH ${PATH}/r1`, body: { reportTypes: ['CASH_CUT', 'ACCESS_ALERT'] } },
    { name: `PATCH ${PATH}/r1`, body: { isActive: false } },
    { name: `DELETE ${PATH}/r1` },
  ]);
  // The accepted DELETE leaves the row in the replica. The row goes from the list when its
  // `deleted_at` arrives, and the empty state takes its place.
  await replica.sync({ branchNotificationRecipients: [{ id: 'r1', deleted_at: '2026-03-09T15:00:00.000Z' }] });
  await expect.element(button('Agregar primer destinatario')).toBeVisible();
});

test('without the right the list only shows', async () => {
  // The tab itself is granted, but not `settings.branch_config.recipients`, which is what editing
  // asks for.
  await renderScreen(tab, { rows, grants: { settings: 'on', 'settings.branch_config': 'on' } });
  await expect.element(button('Avisos de acceso')).toBeDisabled();
  await expect.element(page.getByRole('button', { name: /Agregar|Desactivar|Eliminar/ })).not.toBeInTheDocument();
});

test('a list that could not be read is not shown as empty', async () => {
  await renderScreen(tab, { unreadable: ['branchNotificationRecipients'] });
  await expectText('No se pudieron leer los destinatarios');
  await expectNoText('No hay destinatarios configurados');
});
