/*
 * Checks how pairs of event codes are read, comparing the whole verdict so that a granted entry
 * can't carry a reason for refusal.
 */
import { expect, it } from 'vitest';
import { classifyTerminalEvent } from './terminal-verdict';

// 17 and 30 are the ends of the non-authentication range. 16 and 31 lie just outside it: 16 has a
// verify mode, while 31, like 0, is in neither table.
it.each([
  [5, 38, 'CONCEDIDO', 'huella', ''],
  [5, 16, 'CONCEDIDO', 'múltiple', ''],
  [5, 9, 'RECHAZADO', 'desconocido', 'su credencial no existe en el terminal'],
  [5, 17, 'NO_ES_AUTENTICACION', 'desconocido', ''],
  [5, 30, 'NO_ES_AUTENTICACION', 'desconocido', ''],
  [5, undefined, 'NO_ES_AUTENTICACION', 'desconocido', ''],
  // The same minor code under major 5 is a refused finger.
  [2, 39, 'NO_ES_AUTENTICACION', 'desconocido', ''],
  [5, 0, 'DESCONOCIDO', 'desconocido', ''],
  [5, 31, 'DESCONOCIDO', 'desconocido', ''],
])('major %s with minor %s is %s', (majorEventType, subEventType, veredicto, metodo, motivoRechazo) => {
  expect(classifyTerminalEvent({ majorEventType, subEventType })).toEqual({ veredicto, metodo, motivoRechazo });
});
