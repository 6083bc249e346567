import { expect, test } from 'vitest';
import { installFakeServer, STORED_PICTURE } from '../testing/fake-server';
import { renderScreen } from '../testing/render-screen';
import { usePresignedImageUrl } from './presigned-image';

const UNREACHABLE = 'http://127.0.0.1:9/agua.png';

function Tile() {
  const url = usePresignedImageUrl('agua.png');
  return url ? <img src={url} alt="Agua" /> : 'Bebidas';
}

test('a picture that cannot be loaded gives way to what stands for it, and comes once the line is back', async () => {
  let url = UNREACHABLE;
  const requests = installFakeServer({ 'POST /storage/presigned-download-url': () => ({ url }) });
  const screen = await renderScreen(<Tile />);
  await expect
    .poll(() => screen.cache.getQueryCache().find({ queryKey: ['presigned-image', 'agua.png'] })?.state.status)
    .toBe('error');
  await expect.element(screen.getByText('Bebidas')).toBeVisible();
  url = STORED_PICTURE;
  window.dispatchEvent(new Event('offline'));
  window.dispatchEvent(new Event('online'));
  const picture = screen.getByAltText('Agua');
  await expect.element(picture).toBeVisible();
  expect(requests.length).toBe(2);

  // The browser dropped it, and the line is gone again.
  url = UNREACHABLE;
  picture.element().dispatchEvent(new Event('error'));
  await expect.element(screen.getByText('Bebidas')).toBeVisible();
});
