/*
 * Exercises the ways out of the window with the role preview on and off, together with the
 * listeners that hear about it. The preview label is shared by the whole module: setting it makes
 * links, uploads and the hand-off refuse, and clearing it lets them work again. The spies on
 * `window` show what would really have left, while `told` gathers the notices sent for refusals.
 * The last test needs no preview and checks how typed text is encoded.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { uploadToR2 } from '../files/upload-to-r2';
import { handOffToPos } from '../pos-hand-off';
import {
  blockWriteInPreview,
  onPreviewChange,
  onPreviewWriteBlocked,
  setPreviewLabel,
} from '../preview/preview-writes';
import { ExternalLink, mailtoHref, openSignaturePage, openWhatsApp, telHref } from './outside-links';

// A label left over from one test would make the next one refuse too.
afterEach(() => setPreviewLabel(null));

const upload = () => uploadToR2({ uploadUrl: 'https://storage.test/a', blob: new Blob(['x']), mimeType: 'image/png' });

test('in the role preview nothing leaves the window, and each refusal is told', async () => {
  // Returning null opens no real window. `openExternal` ignores the return value, so it still
  // reports true once the preview is off.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const fetched = vi.spyOn(window, 'fetch');
  vi.spyOn(console, 'warn').mockReturnValue();
  const told: string[] = [];
  const stop = onPreviewWriteBlocked(({ channel, detail, label }) => told.push(`${label} ${channel} ${detail}`));
  const screen = await render(
    <ExternalLink href="#followed" detail="Llamar">
      Llamar
    </ExternalLink>,
  );

  // The surrounding spaces are trimmed: the message and the notices below both say "Caja".
  setPreviewLabel(' Caja ');
  expect([openWhatsApp('5512345678', 'Hola'), await openSignaturePage('https://firma.test')]).toEqual([false, false]);
  // The link leads to a fragment, so a click that was followed would show in `location.hash`.
  await screen.getByText('Llamar').click();
  expect(await upload()).toEqual({
    success: false,
    error: {
      code: 'PREVIEW_WRITE_BLOCKED',
      message: 'Estás viendo la app como «Caja»: los cambios no se guardan. Sal de «Ver como» para hacerlos.',
    },
  });
  // This hand-off stores nothing and sends no notice, hence four entries in `told` for five kinds
  // of attempt.
  handOffToPos('pos_silent_entry', '1');
  expect([open.mock.calls, fetched.mock.calls, location.hash, sessionStorage.getItem('pos_silent_entry')]).toEqual([
    [],
    [],
    '',
    null,
  ]);
  expect(told).toEqual([
    'Caja external Enviar por WhatsApp',
    'Caja external Abrir la página de firma',
    'Caja external Llamar',
    'Caja upload PUT a R2',
  ]);
  stop();

  // A blank label counts as no preview.
  setPreviewLabel(' ');
  expect(openWhatsApp('5512345678', 'Hola')).toBe(true);
  expect(open).toHaveBeenCalledExactlyOnceWith('https://wa.me/525512345678?text=Hola', '_blank', 'noopener,noreferrer');
  expect(told).toHaveLength(4);
});

test('a preview listener that fails keeps neither the others nor the refusal from working', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  const labels: (string | null)[] = [];
  // The failing listener is registered before the one that records, so the recorded labels prove
  // that the error did not stop the round.
  const stops = [
    onPreviewChange(() => {
      throw new Error('broken');
    }),
    onPreviewChange((label) => labels.push(label)),
    onPreviewWriteBlocked(() => {
      throw new Error('broken');
    }),
  ];
  // Four calls give two notices: going from one label straight to another tells nothing, nor does
  // repeating null.
  for (const label of ['Caja', 'Recepción', null, null]) setPreviewLabel(label);
  expect(labels).toEqual(['Caja', null]);
  setPreviewLabel('Caja');
  expect(blockWriteInPreview('rest', 'POST /sales')?.code).toBe('PREVIEW_WRITE_BLOCKED');
  stops.forEach((stop) => stop());
});

test('what people typed adds nothing to a link', () => {
  expect(telHref('+52 (55) 1234-5678')).toBe('tel:+52 (55) 1234-5678');
  expect(mailtoHref('ana+gym@correo.mx')).toBe('mailto:ana+gym@correo.mx');
  // "?" and "=" become %3F and %3D, so the typed bcc stays part of the address, while "@" is left
  // readable.
  expect(mailtoHref('a@b.mx?bcc=todos@b.mx')).toBe('mailto:a@b.mx%3Fbcc%3Dtodos@b.mx');
});
