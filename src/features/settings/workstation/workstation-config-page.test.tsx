/*
 * Runs the whole settings page in a browser against a fake bridge, from the filled-in field to the
 * call that reaches the main process. `openPage` renders it and already picks a printer, so each
 * test starts with an unsaved change. One test follows a save through to the settled form; the
 * other makes the settings unreadable and expects saving to be blocked while test printing still
 * works.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectText, field } from '@/common/testing/screen-actions';
import { errorResult, okResult } from '@main/bridge/envelope';
import { WorkstationConfigPage } from './workstation-config-page';

/**
 * Locators are looked up when used, so they can be defined before anything is rendered.
 */
const name = field('Nombre del Terminal');
const save = button('Guardar Configuración');

async function openPage({ isReadable = true } = {}) {
  const config = { workstationId: 'w1', workstationName: 'Caja 1', printerName: null, autoPrintTicket: false };
  // Writes into the same object that `getConfig` reads, so the refresh after a save finds the new
  // values.
  const updateConfig = vi.fn(async (changes: object) => okResult(Object.assign(config, changes)));
  const testPrint = vi.fn(async () => errorResult('PRINTER_ERROR', 'Sin papel'));
  installFakeBridge({
    workstation: {
      // Answers with a copy; otherwise a later update would also change the data the page already
      // holds.
      getConfig: async () => (isReadable ? okResult({ ...config }) : errorResult('WORKSTATION_ERROR', 'EIO')),
      updateConfig,
    },
    printer: {
      getAvailablePrinters: async () => okResult([{ name: 'T58', displayName: 'Térmica', isDefault: true }]),
      testPrint,
    },
  });
  await renderScreen(<WorkstationConfigPage />);
  await page.getByRole('combobox', { name: 'Impresora' }).click();
  // Leaves the draft different from the saved settings, so a disabled save button can't be
  // explained by there being nothing to save.
  await page.getByRole('option', { name: 'Térmica (Predeterminada)' }).click();
  return { updateConfig, testPrint };
}

test('the name is required and saved trimmed, together with the printer', async () => {
  const { updateConfig } = await openPage();
  await name.fill('  ');
  await save.click();
  await expectText('El nombre del terminal no puede estar vacío');
  await name.fill(' Recepción ');
  await save.click();
  await expectText('Configuración de terminal guardada');
  // Holds only if the draft took over the trimmed name and equals the refreshed settings again.
  await expect.element(save).toBeDisabled();
  // Exactly one call: the attempt with a blank name never got as far as the bridge.
  expect(updateConfig.mock.calls).toEqual([
    [{ workstationName: 'Recepción', printerName: 'T58', autoPrintTicket: false }],
  ]);
});

test('settings that could not be read are never overwritten, but the chosen printer can be tried', async () => {
  const { testPrint } = await openPage({ isReadable: false });
  await name.fill('Caja 2');
  await expect.element(save).toBeDisabled();
  await button('Imprimir Prueba').click();
  await expectText('Sin papel');
  // The printer was only chosen, never saved, and is still the one that gets the test ticket.
  expect(testPrint).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ printerName: 'T58' }));
});
