import { expect, test, vi } from 'vitest';
import { reducirImagen } from './reduce-image';
import { uploadToR2 } from './upload-to-r2';

const upload = () => uploadToR2({ uploadUrl: 'https://storage.test/a', blob: new Blob(['x']), mimeType: 'image/png' });

test('an upload sends the bytes with their type alone, and tells why it failed', async () => {
  const fetched = vi.spyOn(window, 'fetch').mockResolvedValueOnce(new Response(null, { status: 200 }));
  expect(await upload()).toEqual({ success: true, data: undefined });
  expect(fetched.mock.calls[0]?.[1]).toMatchObject({ method: 'PUT', headers: { 'Content-Type': 'image/png' } });

  fetched.mockResolvedValueOnce(new Response(null, { status: 403 }));
  expect(await upload()).toMatchObject({ error: { message: 'R2 upload failed with status 403' } });
  const page = new Response('<html>Acceso a la red</html>', { headers: { 'Content-Type': 'text/html' } });
  fetched.mockResolvedValueOnce(page);
  expect(await upload()).toMatchObject({ success: false });
  fetched.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  expect(await upload()).toMatchObject({ error: { code: 'NETWORK_ERROR', message: 'Failed to fetch' } });
});

async function pictureOf(width: number, height: number, paint?: (pixels: ImageData) => void) {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  const pixels = context.createImageData(width, height);
  paint?.(pixels);
  context.putImageData(pixels, 0, 0);
  return canvas.convertToBlob({ type: 'image/png' });
}

test('a photo shrinks to 1600 pixels, what was clear turns white; what gains nothing stays as it was', async () => {
  const photo = await pictureOf(2000, 1500, ({ data }) => {
    let noise = 1;
    for (let i = data.length / 4; i < data.length; i++) {
      noise = (noise * 48_271) % 2_147_483_647;
      data[i] = i % 4 === 3 ? 255 : noise & 255;
    }
  });
  const reduced = await reducirImagen(photo);
  expect(reduced.type).toBe('image/jpeg');
  const picture = await createImageBitmap(reduced);
  expect([picture.width, picture.height]).toEqual([1600, 1200]);
  const context = new OffscreenCanvas(1600, 1200).getContext('2d')!;
  context.drawImage(picture, 0, 0);
  expect([...context.getImageData(800, 20, 1, 1).data]).toEqual([255, 255, 255, 255]);

  const icon = await pictureOf(16, 16);
  const text = new Blob(['no picture'], { type: 'text/plain' });
  expect([await reducirImagen(icon), await reducirImagen(text)]).toEqual([icon, text]);
});
