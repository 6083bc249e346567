/*
 * Sends writes and reads through the real client with only `fetch` replaced, and follows each
 * answer to the code and the sentence that the user gets. The later tests look at the requests
 * themselves: their keys, their address, and the headers by which a computer presents itself at
 * login. Storage and bridge are small fakes handed to the identity.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { okResult } from '@main/bridge/envelope';
import { createClientIdentity } from '../session/client-identity';
import { getConCodigo, restConCodigo } from './rest-calls';
import { datosOError, mensajeDeError } from './server-error';

beforeEach(() => {
  for (const method of ['warn', 'error', 'debug'] as const) vi.spyOn(console, method).mockReturnValue();
});

/**
 * No key is passed, so each call counts as a new request.
 */
const approve = () => restConCodigo('post', '/purchase-orders/p1/approve', undefined, 'No se pudo aprobar el pedido');

/**
 * A failure is thrown by `datosOError` and turned into text here. The empty fallbacks make a lost
 * message show up as "".
 */
const textOf = (answer: Awaited<ReturnType<typeof approve>>) => {
  try {
    return datosOError(answer, '');
  } catch (error) {
    return mensajeDeError(error, 'el pedido sí se haya aprobado', '');
  }
};

const UNCERTAIN =
  'No hubo respuesta del servidor: puede que el pedido sí se haya aprobado. Revisa antes de reintentar.';

// Only a `code` in the body replaces REMOTE_API_ERROR. A 403 with JSON is a refusal, but a 403
// with a page or plain text didn't come from the server, so the write stays uncertain, as it does
// after a 500.
test.each([
  ['a refusal with a code', 409, '{"code":"PEDIDO_CERRADO","message":"Ya se cerró"}', 'PEDIDO_CERRADO', 'Ya se cerró'],
  ['several reasons', 400, '{"message":["falta a","falta b"]}', 'REMOTE_API_ERROR', 'falta a, falta b'],
  [
    "a validation's own words",
    400,
    '{"message":["property costo should not exist","name must be a string"]}',
    'REMOTE_API_ERROR',
    'El servidor no aceptó los datos enviados. Revísalos y vuelve a intentarlo.',
  ],
  [
    'a refusal without a reason',
    403,
    '{"message":"Forbidden resource"}',
    'REMOTE_API_ERROR',
    'Tu usuario no tiene permiso para hacer esto.',
  ],
  ['an unknown address', 404, '{"message":"Not Found"}', 'REMOTE_API_ERROR', 'El servidor respondió con el error 404.'],
  [
    'a body that is too large',
    413,
    '<html>',
    'REMOTE_API_ERROR',
    'Es demasiado para enviarlo de una vez. Hazlo en varias partes.',
  ],
  ['a failing server', 500, '{}', 'REMOTE_API_ERROR', UNCERTAIN],
  ["a page in the server's place", 200, '<html>', 'NETWORK_ERROR', UNCERTAIN],
  ["a refusal by a page in the server's place", 403, '\n<!DOCTYPE html>', 'NETWORK_ERROR', UNCERTAIN],
  ["a refusal in plain text in the server's place", 404, '404 page not found', 'NETWORK_ERROR', UNCERTAIN],
])('%s is told as what it is', async (_case, status, body, code, text) => {
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response(body, { status }));
  const answer = await approve();
  expect([answer.success ? null : answer.error.code, textOf(answer)]).toEqual([code, text]);
});

test('every write is a new request to the server; what filters a read enters its address encoded', async () => {
  // A response body can be read only once, so every call gets a new one.
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('{}'));
  await approve();
  await approve();
  await getConCodigo('/access-log', { user: 'a&b=c', page: null }, '');
  // Taken by position: the spy must hold no earlier calls.
  const [first, second, read] = fetched.mock.calls;
  const keyOf = (call: typeof first) => new Headers(call?.[1]?.headers).get('Idempotency-Key');
  expect(keyOf(first)).toMatch(/^[0-9a-f-]{36}$/);
  expect(keyOf(second)).not.toBe(keyOf(first));
  // The null filter is left out of the address, "&" and "=" are encoded, and a read carries no
  // key.
  expect([(read![0] as string).split('/api/v1')[1], keyOf(read)]).toEqual(['/access-log?user=a%26b%3Dc', null]);
});

test('a computer keeps its id, and is named in characters that a header can carry', async () => {
  const id = '0F8FAD5B-D9CB-469F-A165-70867728950E';
  const texts = new Map([['korvane.installation-id', id]]);
  const storage = {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => void texts.set(key, text),
    removeItem: () => {},
  };
  // "ó" and the emoji are dropped and the ends trimmed. The spaces on both sides of the emoji
  // stay, hence two before the 1.
  const nombreDelEquipo = vi.fn().mockResolvedValue(okResult({ nombre: ' Recepción 🏋 1' }));
  const bridge = { system: { nombreDelEquipo } } as never;
  expect(await createClientIdentity(storage, bridge).loginHeaders()).toMatchObject({
    'X-Instance-Id': id,
    'X-Device-Name': 'Recepcin  1',
  });
  // A stored text that isn't an id is replaced, and the new id is stored so that it lasts.
  texts.set('korvane.installation-id', 'not an id');
  const renewed = createClientIdentity(storage, undefined).getInstallationId();
  expect(renewed).toMatch(/^[0-9a-f-]{36}$/);
  expect(texts.get('korvane.installation-id')).toBe(renewed);
});
