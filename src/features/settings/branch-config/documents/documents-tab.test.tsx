/*
 * Drives the documents tab inside the whole branch settings page, in a real browser, with a fake
 * server for the writes and a replica for the rows. Each test installs the server first, opens the
 * tab through openDocuments, then acts on the contract card as a user would. What was sent is read
 * from the recorded requests, and what is shown changes through answers or through a sync of the
 * replica. Two tests hold an answer back with a deferred promise, to look at the page while the
 * server is still at work.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { MEGABYTE } from '@/common/files/file-checks';
import { deferred } from '@/common/testing/deferred';
import { installFakeServer, refusal, STORAGE_ADDRESS, STORAGE_ANSWERS, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, drag, expectNoText, expectText, fileOf, openTab } from '@/common/testing/screen-actions';
import { BranchConfigPage } from '../branch-config-page';

const PDF = 'application/pdf';
/**
 * 2,621,440 is 2.5 × 1024 × 1024, which the card shows as "2.50 MB".
 */
const contract = { document_type: 'CONTRACT', mime_type: PDF, file_size: 2_621_440 } as const;
/**
 * Two contracts whose times are written in different formats. Compared as text, the space in d2
 * sorts before the "T" in d1 and the older one would win; compared as instants, 16:30 beats 15:00
 * and d2 is the active one.
 */
const rows = {
  gymDocuments: [
    { ...contract, id: 'd1', file_name: 'viejo.pdf', r2_key: 'k1', uploaded_at: '2026-03-09T15:00:00.000Z' },
    { ...contract, id: 'd2', file_name: 'contrato.pdf', r2_key: 'k2', uploaded_at: '2026-03-09 16:30:00Z' },
  ],
};
const card = page.getByRole('region', { name: 'Contrato de Membresía' });

/**
 * Waits for the newer contract to be on screen, so that no test acts before the query has
 * answered: 16:30 UTC appears as 10:30. When the table is unreadable there is no such line, and
 * the heading has to do.
 */
async function openDocuments(options: ScreenOptions = {}) {
  const { replica } = await renderScreen(<BranchConfigPage />, { rows, ...options });
  await openTab('Documentos');
  await expectText(options.unreadable ? 'Documentos Legales' : '2.50 MB · 09/03/2026 10:30');
  return replica;
}

/**
 * Aims at the card as a whole, not at its drop area, which is absent while the card has a
 * document.
 */
const drop = (file: File) => drag('drop', card.element(), file);

// Each case breaks one rule only: a small file of the wrong type, and a PDF one byte over the
// limit.
test.for([
  ['application/msword', 4, 'Formato no soportado. Sube el documento en PDF.'],
  [PDF, 10 * MEGABYTE + 1, 'El archivo supera el límite de 10 MB.'],
] as const)('a file of type %s and %i bytes is refused', async ([type, size, reason]) => {
  installFakeServer({});
  await openDocuments();
  drop(fileOf('contrato', type, size));
  await expectText(reason);
  await expectNoText('Activar nueva versión');
});

test('nothing is sent of a file that is not confirmed', async () => {
  const requests = installFakeServer(STORAGE_ANSWERS);
  await openDocuments();
  // The largest size that passes. The dialog has to open, or there would be no "Cancelar" to
  // click.
  drop(fileOf('justo.pdf', PDF, 10 * MEGABYTE));
  await button('Cancelar').click();
  await expectNoText('Activar nueva versión');
  expect(writesOf(requests)).toEqual([]);
});

test('a confirmed PDF is stored and registered, while all four cards wait', async () => {
  // Keeps the registration unanswered, so the upload is still pending while the waiting cards are
  // counted.
  const registration = deferred<unknown>();
  const requests = installFakeServer({ ...STORAGE_ANSWERS, 'POST /gym-documents': () => registration.promise });
  await openDocuments();
  drop(new File(['abc'], 'nuevo.pdf', { type: PDF }));
  await button('Activar').click();
  // The contract card says it on its replace button and the three empty cards in their drop areas;
  // all four read the same upload.
  await expect.poll(() => page.getByText('Subiendo…').all()).toHaveLength(4);
  // The order matters: ask for an address, store the file, then register it under the key it was
  // stored with. The hash is the SHA-256 of the three bytes "abc".
  await expect
    .poll(() => writesOf(requests))
    .toMatchObject([
      { body: { kind: 'gym-document', gymId: 'g1', mimeType: PDF } },
      { name: 'PUT /storage/file' },
      {
        body: {
          documentType: 'CONTRACT',
          fileName: 'nuevo.pdf',
          r2Key: 'new-key',
          fileHash: 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad',
        },
      },
    ]);
  // The refusal must show in the card where the file was dropped.
  registration.resolve(refusal(409, 'Ahora no.'));
  await expect.element(card.getByRole('alert')).toHaveTextContent('Ahora no.');
});

test('a drag stays highlighted on its way between the parts of a card', async () => {
  installFakeServer(STORAGE_ANSWERS);
  await openDocuments();
  const file = fileOf('nuevo.pdf', PDF);
  const [name, title] = [card.getByText('contrato.pdf').element(), card.getByRole('heading').element()];
  // Leaving the file name for the title fires a dragleave although the pointer is still inside the
  // card. Only the last one, towards the body, really leaves it.
  drag('dragover', name, file);
  await expectText('Suelta el PDF para reemplazar');
  drag('dragleave', name, file, title);
  await card.getByRole('heading').hover();
  await expectText('Suelta el PDF para reemplazar');
  drag('dragleave', title, file, document.body);
  await expectText('Reemplazar documento');
});

test('the active version is deleted after a question, which gives the focus back also when the row goes before the answer', async () => {
  // Held back so that the deleted rows arrive by sync before the server's answer does.
  const answer = deferred<unknown>();
  const requests = installFakeServer({ ...STORAGE_ANSWERS, 'DELETE /gym-documents/d2': () => answer.promise });
  const replica = await openDocuments();
  await button('Eliminar').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Eliminar' }).click();
  await expect.poll(() => writesOf(requests)).toMatchObject([{ name: 'DELETE /gym-documents/d2' }]);
  const deleted_at = '2026-03-09T17:00:00.000Z';
  // Both rows go, since with d1 left the card would fall back to the older contract instead of
  // becoming empty.
  await replica.sync({ gymDocuments: ['d1', 'd2'].map((id) => ({ id, deleted_at })) });
  // The button that opened the question has gone with the row, so the focus has to land on the
  // drop area that took its place.
  await expect.element(card.getByRole('button', { name: /No hay contrato/ })).toHaveFocus();
  await expectNoText('Eliminar documento');
  answer.resolve({});
});

test('without the right, a document opens outside but nothing can be changed', async () => {
  installFakeServer(STORAGE_ANSWERS);
  // Keeps a real window from opening and records the arguments.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  // These grants let the page open but leave out the right to change documents.
  await openDocuments({ grants: { settings: 'on', 'settings.branch_config': 'on' } });
  // Tried although it is forbidden; the check for the dialog's title further down shows that it
  // had no effect.
  drop(fileOf('nuevo.pdf', PDF));
  await button('Ver documento').click();
  await expect.poll(() => open.mock.calls).toEqual([[`${STORAGE_ADDRESS}?k2`, '_blank', 'noopener,noreferrer']]);
  await expectNoText(/Reemplazar documento|Activar nueva versión/);
  await expect.element(button('Eliminar')).not.toBeInTheDocument();
});

// An empty card would invite staff to upload a contract that may well exist, so a failed read
// needs a text of its own.
test('documents that could not be read are not shown as missing', async () => {
  installFakeServer(STORAGE_ANSWERS);
  await openDocuments({ unreadable: ['gymDocuments'] });
  await expectText('No se pudieron leer los documentos');
  await expectNoText('No hay contrato configurado');
});
