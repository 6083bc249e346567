/*
 * Passes handmade failure envelopes through `datosOError` and examines the error that it throws.
 * What matters is whether the write surely didn't happen, since that decides between the server's
 * message and the warning to look before retrying. No request is made.
 */
import { expect, test } from 'vitest';
import { errorResult, type ResultEnvelope, unwrapApiResponse } from '@main/bridge/envelope';
import { datosOError, ErrorDelServidor, esRechazoSeguro, mensajeDeError } from './server-error';

/**
 * Hands back the thrown error; a success would return its data.
 */
function errorOf(envelope: ResultEnvelope<unknown>): unknown {
  try {
    return datosOError(envelope, 'No se pudo quitar el acceso');
  } catch (error) {
    return error;
  }
}

const failure = (status?: number, code = 'REMOTE_API_ERROR'): ResultEnvelope<never> => ({
  success: false,
  error: { code, message: 'Ya no está', status },
  detalle: { code },
});

const UNCERTAIN = 'No hubo respuesta del servidor: puede que el acceso sí se haya quitado. Revisa antes de reintentar.';

// Without a status the outcome is uncertain, unless the code names a refusal made on this
// computer, which is checked first.
test.each([
  ['a refusal', failure(409, 'PEDIDO_CERRADO'), true, 'Ya no está'],
  ['a server error', failure(502), false, UNCERTAIN],
  ['too early', failure(425), false, UNCERTAIN],
  ['no answer', failure(undefined, 'NETWORK_ERROR'), false, UNCERTAIN],
  ['refused here by the role preview', failure(undefined, 'PREVIEW_WRITE_BLOCKED'), true, 'Ya no está'],
])('%s: whether the server surely did nothing, and what to tell', (_case, envelope, certain, text) => {
  const error = errorOf(envelope);
  expect(esRechazoSeguro(error)).toBe(certain);
  expect(mensajeDeError(error, 'el acceso sí se haya quitado', 'No se pudo')).toBe(text);
});

test("the server's code and body reach the screen", () => {
  expect(errorOf(failure(409, 'PEDIDO_CERRADO'))).toMatchObject({
    name: 'ErrorDelServidor',
    code: 'PEDIDO_CERRADO',
    status: 409,
    detalle: { code: 'PEDIDO_CERRADO' },
  });
  expect(datosOError({ success: true, data: 5 }, '')).toBe(5);
});

test('errors without a text of their own give the fallback', () => {
  // The status 400 matters: without one the last error would count as uncertain and give the
  // warning, not "F".
  expect(
    [new Error(''), null, 'texto', new ErrorDelServidor('', { status: 400 })].map((e) => mensajeDeError(e, '', 'F')),
  ).toEqual(['F', 'F', 'F', 'F']);
  expect(() => unwrapApiResponse(errorResult('DB_ERROR', ''), 'No se pudo leer')).toThrow(
    expect.objectContaining({ message: 'No se pudo leer', code: 'DB_ERROR' }),
  );
});
