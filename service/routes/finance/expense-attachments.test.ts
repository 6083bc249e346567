/*
 * Runs the attachment routes against a test gym and real HTTP requests to the signed addresses.
 * One petty expense is inserted directly into the store and shared by the tests. Each test then
 * prepares its own upload, sends the bytes when it chooses to, and checks what the record route
 * accepts.
 */
import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { expenses } from '@main/powersync/tables/cash.tables';
import { startTestGym } from '../../testing/test-gym';

const { store, as, withGrants } = await startTestGym();
const manager = as('manager');
const SHEET = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

const expenseId = store.transaction(() =>
  store.insert(expenses, {
    gym_id: store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id,
    branch_id: manager.branchId,
    concept: 'Renta',
    amount: 100,
    category: 'RENT',
    date: '2026-03-01',
  }),
);

/**
 * The contents are plain ASCII, so the string length equals the byte count that the route
 * compares: "three quotes" is 12 of both.
 */
async function prepareUpload(content: string) {
  const { body: signed } = await manager.call('POST /expense-attachments/presigned-upload-url', { mimeType: SHEET });
  const record = {
    expenseId,
    fileName: 'cotización.xlsx',
    fileType: SHEET,
    fileSize: content.length,
    fileUrl: signed.publicUrl,
    r2Key: signed.r2Key,
    fileHash: createHash('sha256').update(content).digest('hex'),
  };
  // The upload is handed back as a function, so that a test can post the record before the bytes
  // exist.
  return { record, put: () => fetch(signed.uploadUrl, { method: 'PUT', body: content }) };
}

test('a file gets its record only once it is stored, opens through a signed address, and not after its removal', async () => {
  const { record, put } = await prepareUpload('three quotes');
  expect((await manager.call('POST /expense-attachments', record)).status).toBe(400);
  await put();
  const { body: saved } = await manager.call('POST /expense-attachments', record);
  expect(saved).toMatchObject({ expenseId, fileType: SHEET, uploadedBy: manager.userId });

  const sign = `GET /expense-attachments/${saved.id}/download-url`;
  expect(await (await fetch((await manager.call(sign)).body.url)).text()).toBe('three quotes');
  // A user without grants is stopped by the route's right, before the attachment matters.
  expect((await withGrants().call(sign)).status).toBe(403);

  await as('owner').call(`DELETE /expense-attachments/${saved.id}`);
  expect((await manager.call(sign)).status).toBe(404);
});

test("a record can't point to another file of the gym", async () => {
  const { record, put } = await prepareUpload('receipt');
  await put();
  // Key, size and hash stay correct, so only the comparison of the address with the key can refuse
  // this.
  const fileUrl = new URL('/members/photos/1.jpg', record.fileUrl).href;
  expect((await manager.call('POST /expense-attachments', { ...record, fileUrl })).status).toBe(400);
});
