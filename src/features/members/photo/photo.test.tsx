/*
 * Runs the capture dialog in a real browser with a canvas stream in place of the camera, and the
 * square-photo functions on drawn canvases. Each dialog test first replaces `getUserMedia`,
 * because the dialog asks for the camera as soon as it is mounted by `open`. From there the tests
 * act as a user would, with keys, clicks and files, and look at the buttons, the callbacks and
 * whether the stream's track has ended.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { CapturaDeFotoDialog } from './public/photo-capture-dialog';
import { fotoCuadradaJpeg, fotoDeArchivo } from './square-photo';

/** A moving picture, as a camera gives it. */
function fakeCamera(deviceId: string) {
  const canvas = document.createElement('canvas');
  canvas.width = 640;
  canvas.height = 480;
  const draw = () => canvas.getContext('2d')!.fillRect(0, 0, 640, 480);
  draw();
  const stream = canvas.captureStream(20);
  // Draws again every 50 ms, so the stream keeps getting frames and the video element has
  // something to load.
  const timer = setInterval(draw, 50);
  const track = stream.getVideoTracks()[0]!;
  const stop = track.stop.bind(track);
  // Ends the drawing together with the track; otherwise the interval would go on after the test.
  track.stop = () => (clearInterval(timer), stop());
  // The dialog reads the device in use from the track's settings, so the fake has to name one.
  track.getSettings = () => ({ deviceId });
  return stream;
}

const sizeOf = async (photo: Blob | null) => {
  const { width, height } = await createImageBitmap(photo!);
  return [width, height];
};

async function open() {
  const onFoto = vi.fn<(photo: Blob) => void>();
  const onOpenChange = vi.fn();
  const screen = await render(<CapturaDeFotoDialog open onOpenChange={onOpenChange} onFoto={onFoto} />);
  return { screen, onFoto, onOpenChange };
}

test('Enter takes the photo and Enter uses it; the camera stops with the dialog', async () => {
  // The remembered camera is gone: the request for exactly that one fails, a second without a
  // device succeeds, and the remembered id is dropped. Hence the two calls and the null below.
  localStorage.setItem('foto-del-socio.camara', 'unplugged');
  const stream = fakeCamera('front');
  const request = vi
    .spyOn(navigator.mediaDevices, 'getUserMedia')
    .mockRejectedValueOnce(new DOMException('', 'OverconstrainedError'))
    .mockResolvedValue(stream);
  const { screen, onFoto, onOpenChange } = await open();
  const take = screen.getByRole('button', { name: 'Tomar' });
  // The button waits for the first frame and one more second. It is focused once it can be used,
  // so waiting for the focus also waits for the camera.
  await expect.element(take).toBeDisabled();
  await expect.element(take).toHaveFocus();
  expect(request).toHaveBeenCalledTimes(2);
  expect(localStorage.getItem('foto-del-socio.camara')).toBeNull();

  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByAltText('Foto tomada')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Usar foto' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(onOpenChange).toHaveBeenCalledWith(false);
  // The 640 by 480 picture is cut to its middle square, whose side is the shorter one, 480, and is
  // not enlarged.
  expect(await sizeOf(onFoto.mock.lastCall![0])).toEqual([480, 480]);
  await screen.unmount();
  expect(stream.getTracks().map((track) => track.readyState)).toEqual(['ended']);
});

test('a double click takes the photo and leaves it to be seen', async () => {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(fakeCamera('front'));
  const { screen, onFoto } = await open();
  // The second click must not land on "Usar foto", which takes the place of "Tomar"; `onFoto`
  // stays uncalled until that button is clicked on purpose.
  await userEvent.dblClick(screen.getByRole('button', { name: 'Tomar' }), { delay: 150 });
  await expect.element(screen.getByAltText('Foto tomada')).toBeVisible();
  expect(onFoto).not.toHaveBeenCalled();
  await userEvent.click(screen.getByRole('button', { name: 'Usar foto' }));
  expect(onFoto).toHaveBeenCalledOnce();
});

test('without a camera a file serves; one that is no picture is refused; an unused photo is not lost unasked', async () => {
  // A refused permission is not a missing camera, so there is no second request and the error text
  // shows at once.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('', 'NotAllowedError'));
  const { screen, onOpenChange } = await open();
  await expect.element(screen.getByText(/^No hay permiso para usar la cámara/)).toBeVisible();
  const input = () => document.querySelector<HTMLInputElement>('input[type=file]')!;
  // The type claims a PNG but the bytes are text, so the refusal has to come from reading the
  // content.
  await userEvent.upload(input(), new File(['no picture'], 'x.png', { type: 'image/png' }));
  await expect.element(screen.getByText('No se pudo usar esa imagen')).toBeVisible();
  const picture = await new OffscreenCanvas(30, 20).getContext('2d')!.canvas.convertToBlob();
  await userEvent.upload(input(), new File([picture], 'x.png', { type: 'image/png' }));
  await expect.element(screen.getByAltText('Foto tomada')).toBeVisible();
  // A picture that works also clears the earlier refusal.
  expect(screen.getByText('No se pudo usar esa imagen').query()).toBeNull();
  // The photo held in the dialog counts as an unsaved change, so Escape brings up the question and
  // the dialog stays open.
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByText('¿Descartar los cambios?')).toBeVisible();
  expect(onOpenChange).not.toHaveBeenCalled();
});

test('a camera that opens after the dialog was closed is stopped', async () => {
  const stream = fakeCamera('late');
  // Keeps the request pending, so that the camera can be granted after the dialog is gone.
  let opens = (_: MediaStream) => {};
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValue(new Promise((resolve) => (opens = resolve)));
  const { screen } = await open();
  await screen.unmount();
  opens(stream);
  // Nobody shows this stream any more; the opening finds itself overtaken and stops it.
  await expect.poll(() => stream.getTracks()[0]!.readyState).toBe('ended');
});

test('a photo is the middle square, at most 800 pixels wide and 1 MB heavy', async () => {
  const wide = new OffscreenCanvas(1600, 1200);
  const context = wide.getContext('2d')!;
  context.fillStyle = 'red';
  // Red covers just the middle square: (1600 - 1200) / 2 = 200, so x runs from 200 to 1400. A cut
  // that is off to one side would bring in unpainted columns.
  context.fillRect(200, 0, 1200, 1200);
  const photo = await fotoDeArchivo(await wide.convertToBlob());
  expect(await sizeOf(photo)).toEqual([800, 800]);
  const seen = new OffscreenCanvas(800, 800).getContext('2d')!;
  seen.drawImage(await createImageBitmap(photo!), 0, 0);
  // Samples close to the left and right edges of the 800 pixels, where a shifted cut shows first;
  // above 240 leaves room for JPEG losses.
  for (const x of [2, 797]) expect(seen.getImageData(x, 400, 1, 1).data[0]).toBeGreaterThan(240);

  const qualities: (number | undefined)[] = [];
  // Every JPEG from this canvas is one byte over 1 MB, so each quality is tried in turn and the
  // answer is null in the end.
  const heavy = (side: number) =>
    Object.assign(new OffscreenCanvas(side, side), {
      convertToBlob: async ({ quality }: ImageEncodeOptions = {}) => {
        qualities.push(quality);
        return new Blob([new Uint8Array(1024 * 1024 + 1)], { type: 'image/jpeg' });
      },
    });
  expect(await fotoCuadradaJpeg(wide, 1600, 1200, heavy)).toBeNull();
  expect(qualities).toEqual([0.82, 0.74, 0.66, 0.6]);
  // A video without a frame yet measures 0 by 0, which gives null instead of an empty picture.
  expect(await fotoCuadradaJpeg(wide, 0, 0)).toBeNull();
});
