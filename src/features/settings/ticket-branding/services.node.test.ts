/** The window's calls against the local backend, which validates every request. */
import { randomUUID } from 'node:crypto';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { startService } from '../../../../service/start';
import { signIn } from '../../../../service/testing/rest-client';

// Their types need a window, which these tests have not.
const { branchesService } = await vi.importActual<any>('../branches/public/branches-service');
const { branchTicketBrandingService, gymBrandingService } = await vi.importActual<any>('./branding-services');
const { uploadToR2 } = await vi.importActual<any>('@/common/files/upload-to-r2');

// Errors are not silenced, so an unexpected one still shows in the output.
beforeEach(() => {
  for (const level of ['debug', 'warn'] as const) vi.spyOn(console, level).mockReturnValue();
});

/**
 * Each test gets a service of its own, closed when the test ends, and an account signed in to it.
 * The email chooses the role, which decides what the requests may do.
 */
async function openGym(email = 'direccion@animo.example') {
  const service = await startService();
  onTestFinished(() => service.close());
  const owner = await signIn(service, email);
  // Kept before the spy replaces it; calling `fetch` inside the mock would otherwise call the mock
  // again without end.
  const send = fetch;
  // The window's services use a fixed local address and send no token of this account. The mock
  // swaps in the address of the started service and adds the token after the given headers, so it
  // wins over an `Authorization` already there.
  vi.spyOn(globalThis, 'fetch').mockImplementation((url, options) =>
    send((url as string).replace('http://127.0.0.1:4600', service.address), {
      ...options,
      headers: { ...(options?.headers as object), Authorization: `Bearer ${owner.token}` },
    }),
  );
  // Reads the store directly, past the API, so the checks see what was really written and not what
  // an answer claims.
  const read = (sql: string, ...params: string[]) => service.store.get(sql, ...params);
  const gymId = String(read('SELECT id FROM "GYMS"')!.id);
  const branchId = String(read('SELECT id FROM "BRANCHES" WHERE name = ?', 'Ánimo Centro')!.id);
  return { owner, read, gymId, branchId };
}

test('a branch is created once however often it is sent, and only what is given of it changes', async () => {
  // No base role may delete a branch.
  const { read } = await openGym('soporte@animo.example');
  // The caller chooses the id, and that is how a repeated request is recognised: the second
  // `create` answers the same as the first.
  const id = randomUUID();
  // The spaces are part of the test: the name is stored trimmed, and an address of blanks becomes
  // null.
  const input = { id, name: ' Ánimo Norte ', address: '  ', phone: '4420000000' };
  const [first, again] = [await branchesService.create(input), await branchesService.create(input)];
  expect(again).toEqual(first);
  const stored = () =>
    read('SELECT name, address, phone, is_active, max_occupancy, deleted_at FROM "BRANCHES" WHERE id = ?', id);
  expect(stored()).toMatchObject({ name: 'Ánimo Norte', address: null, phone: '4420000000', is_active: 1 });

  // Only phone and state are sent, so the name must survive. An empty phone clears the column to
  // null, and false is stored as 0.
  await branchesService.update(id, { phone: '', isActive: false });
  await branchesService.updateFeeConfig(id, { maxOccupancy: 80 });
  expect(stored()).toMatchObject({ name: 'Ánimo Norte', phone: null, is_active: 0, max_occupancy: 80 });
  // A refused value comes back as a result with status 400 and does not throw.
  expect(await branchesService.updateFeeConfig(id, { maxOccupancy: 'many' })).toMatchObject({
    success: false,
    error: { code: 'REMOTE_API_ERROR', status: 400 },
  });
  expect(await branchesService.softDelete(id)).toMatchObject({ success: true });
  // The row can still be read after the deletion, which only sets its `deleted_at`.
  expect(stored()!.deleted_at).not.toBeNull();
});

test('logo and footer of the tickets change apart from each other, and a stored logo can be fetched', async () => {
  const { owner, read, gymId, branchId } = await openGym();
  // Runs the query anew at each call and does not filter on `deleted_at`, so a row marked as
  // deleted would be seen too.
  const stored = () => read('SELECT * FROM "BRANCH_TICKET_BRANDING" WHERE branch_id = ?', branchId)!;
  // Remembered before anything changes, to prove that saving a logo leaves it alone.
  const footer = stored().ticket_footer_message;

  // The full way of a logo: ask for a target, upload the bytes there, then let the row name the
  // key. Until the `upsert` the branch knows nothing of the file.
  const target = await branchTicketBrandingService.requestPresignedUrl({ gymId, branchId, mimeType: 'image/png' });
  const { uploadUrl, publicUrl, r2Key } = target.data;
  expect(await uploadToR2({ uploadUrl, blob: new Blob(['logo']), mimeType: 'image/png' })).toMatchObject({
    success: true,
  });
  const logo = { ticketLogoPublicUrl: publicUrl, ticketLogoMimeType: 'image/png', ticketLogoR2Key: r2Key };
  await branchTicketBrandingService.upsert({ branchId, ...logo });
  expect(stored()).toMatchObject({ ticket_logo_r2_key: r2Key, ticket_footer_message: footer });
  expect(stored().ticket_logo_uploaded_at).not.toBeNull();
  // Fetching by key and comparing the text shows that the stored bytes are the uploaded ones.
  const { body } = await owner.call('POST /storage/presigned-download-url', { r2Key });
  expect(await (await fetch(body.url)).text()).toBe('logo');

  await branchTicketBrandingService.upsert({ branchId, ticketFooterMessage: 'Vuelve pronto' });
  expect(stored()).toMatchObject({ ticket_logo_r2_key: r2Key, ticket_footer_message: 'Vuelve pronto' });
  // Deleting the branding takes away the logo only: the footer remains and the row is not marked
  // as deleted, so it still holds for the next ticket.
  await branchTicketBrandingService.delete(stored().id);
  expect(stored()).toMatchObject({
    ticket_logo_r2_key: null,
    ticket_footer_message: 'Vuelve pronto',
    deleted_at: null,
  });

  // Reuses the file uploaded for the branch, since only the row of the gym is checked here.
  const gymLogo = { gymId, logoPublicUrl: publicUrl, logoMimeType: 'image/png', logoR2Key: r2Key };
  expect(await gymBrandingService.upsert(gymLogo)).toMatchObject({ success: true, data: { gymId, logoR2Key: r2Key } });
  // The same logo under a random gym id is refused, again as a result and not as an exception.
  expect(await gymBrandingService.upsert({ ...gymLogo, gymId: randomUUID() })).toMatchObject({ success: false });
});
