/*
 * Takes documents along their whole path: ask for an upload address, put the file there, then
 * register it with the key and URL received. The tests look at which versions are active
 * afterwards and at who gets an address for which kind of file.
 */
import { expect, test } from 'vitest';
import { startTestGym } from '../../testing/test-gym';

const { store, as, withGrants } = await startTestGym();
const owner = as('owner');
const gymId = store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;
const mimeType = 'application/pdf';
const SIGN = 'POST /storage/presigned-upload-url';

/**
 * With isStored false the key is registered without its file, as after an upload that broke off.
 * The fileSize of 4 is the length of '%PDF'.
 */
async function register(documentType: string, fileName: string, { isStored = true } = {}) {
  const { uploadUrl, r2Key, publicUrl } = (await owner.call(SIGN, { kind: 'gym-document', gymId, mimeType })).body;
  if (isStored) await fetch(uploadUrl, { method: 'PUT', body: '%PDF' });
  const document = { gymId, documentType, fileName, fileSize: 4, mimeType, r2Key, publicUrl, isActive: true };
  return owner.call('POST /gym-documents', document);
}

const activeFiles = () =>
  store
    .all('SELECT file_name FROM "GYM_DOCUMENTS" WHERE is_active = 1 AND deleted_at IS NULL ORDER BY 1')
    .map(({ file_name }) => file_name);

test('a new version retires only the one of its type, and only when its file has arrived', async () => {
  await register('CONTRACT', 'contrato-1.pdf');
  await register('WAIVER', 'responsiva.pdf');
  const { body } = await register('CONTRACT', 'contrato-2.pdf');
  expect(body.uploadedBy).toBe(owner.userId);
  expect((await register('CONTRACT', 'contrato-3.pdf', { isStored: false })).status).toBe(400);
  // The refused third contract has not retired the second one.
  expect(activeFiles()).toEqual(['contrato-2.pdf', 'responsiva.pdf']);
  await owner.call(`DELETE /gym-documents/${body.id}`);
  // Deleting the active version does not bring contrato-1.pdf back.
  expect(activeFiles()).toEqual(['responsiva.pdf']);
});

test('an upload address needs the right and the file type of its own kind', async () => {
  const brander = withGrants('settings.printer_config', 'settings.printer_config.branding');
  // May sign a ticket logo but not a legal document, so the 403 depends on the kind asked for. The
  // owner's 400 then depends on the file type alone.
  const answers = [
    await brander.call(SIGN, { kind: 'branch-ticket-logo', gymId, mimeType: 'image/png' }),
    await brander.call(SIGN, { kind: 'gym-document', gymId, mimeType }),
    await owner.call(SIGN, { kind: 'gym-document', gymId, mimeType: 'text/html' }),
  ];
  expect(answers.map(({ status }) => status)).toEqual([201, 403, 400]);
});
