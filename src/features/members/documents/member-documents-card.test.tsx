/*
 * Drives the documents card, and the signing dialog it opens, in a browser page, with replica rows
 * for the signatures and a fake server for the signing requests. The harness reads the signatures
 * through the hook and hands them to the card, while the dialog reads them itself, so one synced
 * row changes both. Where a test needs server routes, it installs them before it renders and then
 * presses buttons by their visible names.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer, lostAnswer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { expectText } from '@/common/testing/screen-actions';
import { useFirmasDelSocio } from './public/member-document-states';
import { MemberDocumentsCard } from './public/member-documents-card';

const Card = () => (
  <MemberDocumentsCard
    socio={{ memberId: 'm', nombre: 'Ana Ruiz', telefono: '(442) 000 1122' }}
    documents={useFirmasDelSocio('m')}
  />
);

const signed = (gym_document_id: string, signed_at = '2025-06-01T18:00:00Z') =>
  ({ member_id: 'm', gym_document_id, document_type: 'CONTRACT', signed_at, channel: 'LINK' }) as const;

/**
 * `options.rows` is spread last: a test that passes `memberDocumentSignatures` keeps the default
 * contract `new`, and one that passes `gymDocuments` would replace it.
 */
const render = (options: ScreenOptions = {}) =>
  renderScreen(<Card />, {
    ...options,
    rows: { gymDocuments: [{ id: 'new', document_type: 'CONTRACT', mime_type: 'application/pdf' }], ...options.rows },
  });

const button = (name: string) => page.getByRole('button', { name });

const REQUESTS = 'POST /member-documents/signing-requests';
/**
 * Each answer carries a new UUID, so two requests have different links. The check of the WhatsApp
 * text needs this to show that the copied link was used again.
 */
const request = (expiresInMs: number) =>
  Response.json({
    url: `https://firma.example/#${crypto.randomUUID()}`,
    // By this the code would have expired long ago.
    expiresAt: '2020-01-01T00:00:00Z',
    expiresInMs,
    documents: [{ id: 'new', documentType: 'CONTRACT', title: 'contrato.pdf' }],
  });

test('a replaced contract is pending with its latest old signature, until the new one arrives', async () => {
  installFakeServer({ [REQUESTS]: () => request(60_000) });
  // As text the second would sort last.
  const old = [signed('older', '2025-03-10T01:00:00.000Z'), signed('old', '2025-03-10 08:00:00Z')];
  // 01:00 UTC on 10 March is still the 9th in the gym's zone, and 08:00 UTC is already the 10th,
  // so the dates below check both the order of the signatures and the conversion of the day.
  const { replica } = await render({ rows: { memberDocumentSignatures: old } });
  await expectText('Firmó otra versión el 10 mar 2025');
  await expectText('Firmado el 9 mar 2025 · Link enviado al socio · versión que ya no está vigente');
  await button('Pedir firma').click();
  await expect.element(page.getByRole('img', { name: 'Código QR para firmar' })).toBeVisible();
  // No answer from the server announces the signature: the synced row alone turns the open dialog
  // to its signed state.
  await replica.sync({ memberDocumentSignatures: [signed('new')] });
  await expectText('Firmado ✓');
  await button('Cerrar').click();
  await expectText('Firmado el 1 jun 2025');
  expect(button('Pedir firma').query()).toBeNull();
});

// One failing table is enough, as the two reads are combined. The absent texts are looked for
// after the failure shows, so they are not missing merely because the card is still loading.
test.each(['gymDocuments', 'memberDocumentSignatures'] as const)('unreadable %s show as a failure', async (table) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  await render({ unreadable: [table] });
  await expectText('No se pudieron leer los documentos');
  expect(page.getByText(/no tiene documentos|Aún no lo firma|Pedir firma/).query()).toBeNull();
});

test("a code expires by this computer's clock, and another can be made", async () => {
  // The first code lasts 300 ms and runs out while the test waits; the second lasts a minute. A
  // third request would get no `expiresInMs` and fall back to the date in 2020.
  const lives = [300, 60_000];
  installFakeServer({ [REQUESTS]: () => request(lives.shift()!) });
  await render();
  await button('Pedir firma').click();
  await expectText(/^Este código venció a las \d\d:\d\d\.$/);
  await button('Generar otro código').click();
  await expectText(/^Escanéalo con la cámara del celular · vence a las \d\d:\d\d$/);
});

test('the link is asked for once in each opening, the screen at each press', async () => {
  const requests = installFakeServer({ [REQUESTS]: () => request(60_000) });
  const copy = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await render();
  // Five presses make four requests: WhatsApp reuses the link that was copied, while both presses
  // for the screen ask anew. Closing and opening again then costs another code and another link.
  for (const name of ['Pedir firma', 'Copiar link', 'WhatsApp', 'Abrir en esta pantalla', 'Abrir en esta pantalla'])
    await button(name).click();
  for (const name of ['Cerrar', 'Pedir firma', 'Copiar link']) await button(name).click();
  await expect
    .poll(() => requests.filter(({ name }) => name === REQUESTS).map(({ body }) => body))
    .toEqual(
      ['DESK_QR', 'LINK', 'DESK_SCREEN', 'DESK_SCREEN', 'DESK_QR', 'LINK'].map((channel) => ({
        memberId: 'm',
        channel,
      })),
    );
  // The first `open` call belongs to WhatsApp, which is pressed before the screen. The ten digits
  // get the prefix 52, and the greeting keeps only the first name.
  expect(decodeURIComponent(String(open.mock.calls[0]![0]))).toBe(
    `https://wa.me/524420001122?text=Hola Ana, firma tus documentos de Gimnasio Ánimo aquí: ${copy.mock.calls[0]![0]}`,
  );
});

test.each([
  ['no connection', lostAnswer, 'Sin conexión: queda con firma pendiente.'],
  ['a 409', () => refusal(409, 'No'), 'No tiene documentos pendientes de firma.'],
])('%s is told in place of the code', async (_name, answer, text) => {
  installFakeServer({ [REQUESTS]: answer });
  await render();
  await button('Pedir firma').click();
  await expectText(text);
});

test('after an error the app is still offered, until the server says that it is no longer linked', async () => {
  // The status is read twice: `active` lets the button appear, and the refusal with `NOT_LINKED`
  // makes the button read it again, now as `revoked`.
  const statuses = ['active', 'revoked'];
  installFakeServer({
    [REQUESTS]: () => refusal(500, 'La firma no está disponible'),
    'GET /members/m/nubo-link-status': () => ({ status: statuses.shift() }),
    'POST /member-documents/notify-app': () => refusal(409, 'No', { code: 'NOT_LINKED' }),
  });
  await render();
  await button('Pedir firma').click();
  await expectText('La firma no está disponible');
  await button('Enviar a su app').click();
  await expectText('Su app ya no está vinculada. Que firme con el QR o el link.');
  await expect.element(button('Enviar a su app')).not.toBeInTheDocument();
});
