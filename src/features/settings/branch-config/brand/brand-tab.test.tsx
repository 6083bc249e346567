import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { MEGABYTE } from '@/common/files/file-checks';
import { laterAnswer, recordWrites } from '@/common/testing/record-writes';
import { renderScreen } from '@/common/testing/render-screen';
import { drag, expectText, fileOf } from '@/common/testing/screen-actions';
import { BrandTab } from './brand-tab';

const INVITATION = 'Arrastra una imagen o haz clic para seleccionar';

async function drop(file: File) {
  await renderScreen(<BrandTab gymId="g1" />);
  await expectText(INVITATION);
  drag('drop', page.getByText(INVITATION).element(), file);
}

test.for([
  ['logo.svg', 'application/pdf', 4, 'selecciona un archivo de imagen válido'],
  ['logo.SVG', 'image/png', 6 * MEGABYTE, 'Los archivos SVG no son compatibles'],
  ['logo.png', 'image/png', 5 * MEGABYTE + 1, 'La imagen debe ser menor a 5MB'],
] as const)('%s as %s of %i bytes is refused', async ([name, type, size, refusal]) => {
  const writes = recordWrites();
  await drop(fileOf(name, type, size));
  await expectText(refusal);
  expect(writes()).toEqual([]);
});

test('an image shows at once, while it is being stored', async () => {
  const saving = laterAnswer();
  const writes = recordWrites({ 'POST /gym-branding': saving.answer });
  await drop(fileOf('logo.webp', 'image/webp', 5 * MEGABYTE));
  await expect.element(page.getByAltText('Logo del gimnasio')).toBeInTheDocument();
  saving.give({});
  await expectText('Logo del gimnasio guardado exitosamente');
  expect(writes().at(-1)?.body).toMatchObject({ gymId: 'g1', logoR2Key: 'new-key', logoMimeType: 'image/webp' });
});
