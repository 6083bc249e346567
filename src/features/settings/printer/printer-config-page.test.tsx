/*
 * Runs the ticket settings page in a browser against a fake server and a replica seeded with one
 * branding row. Saves and deletions go to the server, whose recorded requests the tests check,
 * while the page reads the row from the replica. A write therefore doesn't change the row by
 * itself: a test calls `replica.sync` to bring in the new state. Other tests cover a user who may
 * only look, a logo whose address can't be fetched and a table that can't be read.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { MEGABYTE } from '@/common/files/file-checks';
import { installFakeServer, lostAnswer, STORED_PICTURE, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, drag, expectText, field, fileOf } from '@/common/testing/screen-actions';
import { keepFocusAfterRemovals } from '@/common/ui/focus-after-removal';
import { PrinterConfigPage } from './printer-config-page';

const branding = { id: 't1', branch_id: 'b1', ticket_logo_r2_key: 'k1', ticket_footer_message: 'Gracias' };
const rows = { branchTicketBranding: [branding] };
/**
 * The stored logo needs an address before it can show, so even tests that write nothing answer
 * this request.
 */
const SHOWS_LOGO = { 'POST /storage/presigned-download-url': () => ({ url: STORED_PICTURE }) };
const footer = field('Mensaje de pie de ticket');
const save = button('Guardar Mensaje');

test('a footer of blanks is saved as none, and the field follows what another desk saves', async () => {
  const requests = installFakeServer({ ...SHOWS_LOGO, 'POST /branch-ticket-branding': () => ({}) });
  const { replica } = await renderScreen(<PrinterConfigPage />, { rows });
  await expect.element(footer).toHaveValue('Gracias');
  await expectText('Centro');
  await expect.element(save).toBeDisabled();
  // Two blanks differ from "Gracias", which enables the button; trimmed they are empty, which goes
  // out as null.
  await footer.fill('  ');
  await save.click();
  await expectText('Mensaje de ticket guardado');
  // Disabled again before any sync, since the card already takes the empty text as saved.
  await expect.element(save).toBeDisabled();
  expect(writesOf(requests).map(({ body }) => body)).toEqual([{ branchId: 'b1', ticketFooterMessage: null }]);
  // Stands for another desk's save: the field has no unsaved text now, so it takes the new
  // message.
  await replica.sync({ branchTicketBranding: [{ id: 't1', ticket_footer_message: 'Vuelve' }] });
  await expect.element(footer).toHaveValue('Vuelve');
});

test('a logo over the limit or in a form that no ticket prints is refused, and the stored one is deleted by its row', async () => {
  const requests = installFakeServer({ ...SHOWS_LOGO, 'DELETE /branch-ticket-branding/t1': () => ({}) });
  // The call installs the focus handling now; what it returns is run when the test ends.
  onTestFinished(keepFocusAfterRemovals());
  const { replica } = await renderScreen(
    <main>
      <PrinterConfigPage />
    </main>,
    { rows },
  );
  await expectText('Vista previa del logo');
  // One byte over the limit, the smallest size that is refused; exactly 2 MB would pass.
  drag('drop', page.getByAltText('Logo del ticket').element(), fileOf('logo.png', 'image/png', 2 * MEGABYTE + 1));
  await expectText('La imagen debe ser menor a 2MB');
  // Far below the size limit, so only its type can be the reason for the refusal.
  drag('drop', page.getByAltText('Logo del ticket').element(), fileOf('logo.webp', 'image/webp', 100));
  await expectText(/^El ticket sólo imprime imágenes PNG, JPG o GIF/);
  await button('Eliminar logo').click();
  await expectText('Logo eliminado exitosamente');
  // The list must match in length too, so this also shows that neither refused file led to a
  // write.
  expect(writesOf(requests)).toMatchObject([{ name: 'DELETE /branch-ticket-branding/t1' }]);
  await replica.sync({ branchTicketBranding: [{ id: 't1', ticket_logo_r2_key: null }] });
  await expect.element(page.getByRole('button', { name: /Arrastra una imagen/ })).toBeVisible();
});

test('without the right, logo and footer only show', async () => {
  installFakeServer(SHOWS_LOGO);
  // Opens the page but leaves out `settings.printer_config.branding`, the right that both cards
  // ask for before they let anything be changed.
  await renderScreen(<PrinterConfigPage />, { rows, grants: { settings: 'on', 'settings.printer_config': 'on' } });
  await expectText('Vista previa del logo');
  await expect.element(page.getByRole('button', { name: /Cambiar|Eliminar|Guardar/ })).not.toBeInTheDocument();
});

test('a logo that is stored but not to be had now is not shown as missing', async () => {
  installFakeServer({ 'POST /storage/presigned-download-url': lostAnswer });
  await renderScreen(<PrinterConfigPage />, { rows });
  await expectText('Hay un logo guardado.');
  await expect.element(button('Cambiar logo')).toBeEnabled();
});

test('branding that could not be read is not shown as missing', async () => {
  installFakeServer(SHOWS_LOGO);
  // The row is seeded but its table fails to read, so each card has to report the failure instead
  // of an empty value.
  await renderScreen(<PrinterConfigPage />, { rows, unreadable: ['branchTicketBranding'] });
  await expectText('No se pudo leer el logo');
  await expectText('No se pudo leer el mensaje');
});
