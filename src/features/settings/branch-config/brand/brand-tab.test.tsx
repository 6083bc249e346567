/*
 * Drops files on the logo tab in a browser, against a fake server that records requests. Refused
 * files must show their reason and send nothing; an accepted one must appear before its saving
 * ends.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { MEGABYTE } from '@/common/files/file-checks';
import { deferred } from '@/common/testing/deferred';
import { installFakeServer, STORAGE_ANSWERS } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { drag, expectText, fileOf } from '@/common/testing/screen-actions';
import { BrandTab } from './brand-tab';

const INVITATION = 'Arrastra una imagen o haz clic para seleccionar';

async function drop(file: File) {
  await renderScreen(<BrandTab gymId="g1" />);
  await expectText(INVITATION);
  drag('drop', page.getByText(INVITATION).element(), file);
}

// Each row also fixes the order of the checks. The PDF type is reported before the .svg name, and
// the SVG name before the excess size; its capitals show that case is ignored.
test.for([
  ['logo.svg', 'application/pdf', 4, 'selecciona un archivo de imagen válido'],
  ['logo.SVG', 'image/png', 6 * MEGABYTE, 'Los archivos SVG no son compatibles'],
  ['logo.png', 'image/png', 5 * MEGABYTE + 1, 'La imagen debe ser menor a 5MB'],
] as const)('%s as %s of %i bytes is refused', async ([name, type, size, refusal]) => {
  const requests = installFakeServer(STORAGE_ANSWERS);
  await drop(fileOf(name, type, size));
  await expectText(refusal);
  expect(requests).toEqual([]);
});

test('an image shows at once, while it is being stored', async () => {
  const saving = deferred<unknown>();
  const requests = installFakeServer({ ...STORAGE_ANSWERS, 'POST /gym-branding': () => saving.promise });
  // Exactly 5 MB is still accepted; one byte more is refused above.
  await drop(fileOf('logo.webp', 'image/webp', 5 * MEGABYTE));
  await expect.element(page.getByAltText('Logo del gimnasio')).toBeInTheDocument();
  // The server's answer is held back until here, so the image seen before it can't depend on the
  // save.
  saving.resolve({});
  await expectText('Logo del gimnasio guardado exitosamente');
  expect(requests.at(-1)?.body).toMatchObject({ gymId: 'g1', logoR2Key: 'new-key', logoMimeType: 'image/webp' });
});
