/*
 * Runs the logo hook against a fake server, through signing, download and decoding. The key is
 * then changed on the mounted hook, and the list of requests shows that the new key goes through
 * the same steps.
 */
import { expect, test } from 'vitest';
import { installFakeServer, STORED_PICTURE } from '@/common/testing/fake-server';
import { renderScreenHook } from '@/common/testing/render-screen';
import { useShareLogo } from './use-share-logo';

test('the logo is read from an address that is signed for it, and a replaced one again', async () => {
  const picture = await (await fetch(STORED_PICTURE)).blob();
  // The signed address is on the page's own origin and ends in the key, which leads each download
  // to its own handler below.
  const requests = installFakeServer({
    'POST /storage/presigned-download-url': ({ body }) => ({ url: `${location.origin}/storage/${body.r2Key}` }),
    'GET /storage/old.gif': () => new Response(picture),
    'GET /storage/new.gif': () => new Response(picture),
  });
  const { result, rerender } = await renderScreenHook(useShareLogo, { initialProps: 'old.gif' });
  await expect.poll(() => result.current).toMatchObject({ ancho: 1, alto: 1 });
  const first = result.current;
  await rerender('new.gif');
  await expect.poll(() => result.current).toMatchObject({ ancho: 1, alto: 1 });
  // Both files hold the same 1 by 1 picture, so identity is what tells the second logo from the
  // first.
  expect(result.current).not.toBe(first);
  expect(requests.map(({ name }) => name)).toEqual([
    'POST /storage/presigned-download-url',
    'GET /storage/old.gif',
    'POST /storage/presigned-download-url',
    'GET /storage/new.gif',
  ]);
});
