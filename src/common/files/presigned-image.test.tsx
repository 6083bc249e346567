import { expect, test } from 'vitest';
import { MemberAvatar } from '../people/member-avatar';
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

test('a photo that the browser dropped while no list showed it is loaded once more, from a new address', async () => {
  const answer = () => ({ url: STORED_PICTURE });
  const requests = installFakeServer({ 'POST /storage/presigned-download-url': answer });
  const screen = await renderScreen(null);
  const dropped = new Image();
  dropped.src = UNREACHABLE;
  screen.cache.setQueryData(['presigned-image', 'members/photos/ana.jpg'], { image: dropped, address: UNREACHABLE });
  const row = (index: number) => <MemberAvatar key={index} foto="members/photos/ana.jpg" nombre="Ana Ruiz" />;
  await screen.rerender([0, 1, 2].map(row));
  const photos = () =>
    [...screen.container.querySelectorAll('img')].filter((photo) => photo.checkVisibility()).map(({ src }) => src);
  await expect.poll(photos).toEqual([STORED_PICTURE, STORED_PICTURE, STORED_PICTURE]);
  await expect.element(screen.getByText('AR')).not.toBeInTheDocument();
  expect(requests.length).toBe(1);
});

test('the oldest pictures that no screen shows any more are released, never one that is shown', async () => {
  installFakeServer({ 'POST /storage/presigned-download-url': () => ({ url: STORED_PICTURE }) });
  const screen = await renderScreen(<Tile />);
  await expect.element(screen.getByAltText('Agua')).toBeVisible();
  const held = { image: new Image(), address: STORED_PICTURE };
  for (let page = 0; page < 500; page++) screen.cache.setQueryData(['presigned-image', `${page}.png`], held);
  await screen.rerender([<Tile key="tile" />, <MemberAvatar key="ana" foto="members/photos/ana.jpg" nombre="Ana" />]);
  const keys = () =>
    screen.cache
      .getQueryCache()
      .getAll()
      .map(({ queryKey }) => queryKey[1]);
  await expect.poll(() => keys().length).toBeLessThan(300);
  expect(keys()).toEqual(expect.arrayContaining(['agua.png', '499.png', 'members/photos/ana.jpg']));
});
