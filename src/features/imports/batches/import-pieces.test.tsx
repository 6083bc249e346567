/*
 * Renders the file card and the progress dialog of the imports in a browser and checks what the
 * user reads there. The first test drops files on the card one after another, so each step starts
 * from the state that the last one left. The second renders the dialog during an import and then
 * again once it has ended.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { MEGABYTE } from '@/common/files/file-checks';
import { renderScreen } from '@/common/testing/render-screen';
import { drag, expectNoText, expectText, fileOf } from '@/common/testing/screen-actions';
import { NO_PROGRESS } from './public/import-batches';
import { TarjetaDeArchivo } from './public/import-file-card';
import { DialogoDeProgreso } from './public/import-progress-dialog';

test('the file card hands on spreadsheets of up to 10 MB, again when the same one is given again', async () => {
  const onFileSelect = vi.fn((_: File) => Promise.resolve());
  await renderScreen(<TarjetaDeArchivo onFileSelect={onFileSelect} />);
  const drop = (file: File) => drag('drop', page.getByRole('button').element(), file);

  // Exactly 10 MB still passes, in spite of the capitals in the extension; 10 × 1024 KB gives the
  // 10240.0 below.
  const roster = fileOf('PADRON.XLSX', '', 10 * MEGABYTE);
  drop(roster);
  drop(roster);
  await expectText('10240.0 KB - Archivo seleccionado');

  drop(fileOf('padron', ''));
  await expectText('Formato no válido. Use archivos .xlsx, .xls o .csv');
  await expectNoText('PADRON.XLSX');
  // One byte above the limit is enough to be refused.
  drop(fileOf('padron.csv', '', 10 * MEGABYTE + 1));
  await expectText('El archivo es demasiado grande (máximo 10MB)');
  // Both calls come from the two drops of the same roster: the refused files never reached the
  // callback.
  expect(onFileSelect).toHaveBeenCalledTimes(2);
});

test('the progress of an import stays open and tells where it is', async () => {
  // Row 21 of 250 is 8.4 %, shown as 8.
  const progress = { ...NO_PROGRESS, isImporting: true, currentRow: 21, totalRows: 250, successCount: 19 };
  const screen = await renderScreen(<DialogoDeProgreso open progress={progress} />);
  await expectText('Procesando registro 21 de 250');
  await expectText('8 %');
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog', { name: 'Importando Socios...' })).toBeVisible();
  await expect.element(page.getByRole('group', { name: 'Importados u omitidos' })).toHaveTextContent('19');

  await screen.rerender(<DialogoDeProgreso open progress={{ ...progress, isImporting: false }} />);
  await expectText('Importación Completada');
});
