/*
 * Follows one signed photo through its renewals: a successful one, a failed one and a change of
 * photo. Each signed address ends in a running number, so the assertions can tell which answer the
 * image and the link are using.
 */
import { expect, test } from 'vitest';
import { HOUR_MS } from '@/common/days/time-zones';
import { installFakeServer, lostAnswer, STORED_PICTURE } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { FotosDeOrden } from './stored-photos';

test('a renewal keeps the loaded photo and gives its link the new address; one that fails takes neither away', async () => {
  let signed = 0;
  const answers = { 'POST /storage/presigned-download-url': (): unknown => ({ url: `${STORED_PICTURE}#${++signed}` }) };
  const requests = installFakeServer(answers);
  const screen = await renderScreen(<FotosDeOrden r2Keys={['a.jpg']} />);
  const photo = screen.getByAltText('Foto de la orden');
  const link = screen.getByRole('link', { name: 'Abrir la foto en grande' });
  await expect.element(photo).toHaveAttribute('src', `${STORED_PICTURE}#1`);

  const queryKey = ['presigned-image', 'a.jpg'];
  const comeBackAfterAnHour = () => {
    // Puts the same data back with an older date, so that the query counts as stale. The
    // visibility event then makes it fetch again, as on returning to the tab.
    screen.cache.setQueryData(queryKey, (held: unknown) => held, { updatedAt: Date.now() - HOUR_MS });
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  };
  comeBackAfterAnHour();
  await expect.element(link).toHaveAttribute('href', `${STORED_PICTURE}#2`);
  await expect.element(photo).toHaveAttribute('src', `${STORED_PICTURE}#1`);

  const sign = answers['POST /storage/presigned-download-url'];
  answers['POST /storage/presigned-download-url'] = lostAnswer;
  comeBackAfterAnHour();
  await expect.poll(() => screen.cache.getQueryState(queryKey)?.status).toBe('error');
  // First load, renewal and failed renewal: the failure wasn't tried again.
  expect(requests.length).toBe(3);
  await expect.element(photo).toHaveAttribute('src', `${STORED_PICTURE}#1`);
  await expect.element(link).toHaveAttribute('href', `${STORED_PICTURE}#2`);

  answers['POST /storage/presigned-download-url'] = sign;
  await screen.rerender(<FotosDeOrden r2Keys={['b.jpg']} />);
  // The lost answer never reached the counter, so the next address is number 3.
  await expect.element(photo).toHaveAttribute('src', `${STORED_PICTURE}#3`);
});
