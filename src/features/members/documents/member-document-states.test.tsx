/*
 * Runs the hook on replica rows and follows one contract through its three states: pending,
 * signed, and signatures that cannot be read.
 */
import { expect, test, vi } from 'vitest';
import { renderScreenHook } from '@/common/testing/render-screen';
import { useFirmasDelSocio } from './public/member-document-states';

test('a signature settles its document; signatures that cannot be read are a failure, not none', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { result, replica } = await renderScreenHook(() => useFirmasDelSocio('m'), {
    rows: { gymDocuments: [{ id: 'd', document_type: 'CONTRACT', mime_type: 'application/pdf' }] },
  });
  await expect.poll(() => result.current.pendientes).toHaveLength(1);
  await replica.sync({ memberDocumentSignatures: [{ member_id: 'm', gym_document_id: 'd' }] });
  await expect.poll(() => result.current).toMatchObject({ estados: [{ firma: {} }], pendientes: [] });
  // The contract was signed before this failure, so `pendientes` must stay empty: an unreadable
  // signature must not turn into a missing one.
  await replica.failReads('memberDocumentSignatures');
  await expect.poll(() => result.current).toMatchObject({ hasFailed: true, pendientes: [] });
});
