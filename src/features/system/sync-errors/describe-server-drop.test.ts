/*
 * Checks the texts that describeServerDrop makes of a problem the server recorded with a synced
 * change: title, severity, subject, area and the sentence on who did what. A case gives just the
 * fields that matter to it, and describe lays them over a stripped field of a sale.
 */
import { expect, test } from 'vitest';
import { describeServerDrop, type UserNames } from './describe-server-drop';
import type { ServerDrop } from './sync-telemetry-client';

/**
 * Leaving names undefined gives the map with one known user; null is passed on and means that the
 * names couldn't be read yet.
 */
const describe = (drop: Partial<ServerDrop>, names: UserNames = new Map([['u1', 'Ana Ruiz']])) =>
  describeServerDrop({ reason: 'FIELD_STRIPPED', tableName: 'sales', rowId: 'r1', ...drop } as ServerDrop, names);

// Both PATCH messages contain a field's name too, but it must not reach the title. They share the
// general title with a change that has no message.
test.each([
  ['products', 'se quitó el campo cost de una op vieja de products (E8-07)', 'El cambio se guardó, pero sin su costo'],
  [
    'attendance_config',
    'se quitó holiday_multiplier: fuera de [1, 3] (E2-65)',
    'El cambio se guardó, pero sin el multiplicador de festivo',
  ],
  ['attendance_config', 'PATCH sin el null de: holiday_multiplier (E2-120)', 'Un dato de este cambio no se guardó'],
  ['products', 'PATCH sin nada que subir; se quitó: cost (E2-117)', 'Un dato de este cambio no se guardó'],
  ['sales', null, 'Un dato de este cambio no se guardó'],
])('%s, %s: only what was taken off is named', (tableName, errorMessage, title) =>
  expect(describe({ tableName, errorMessage }).titulo).toBe(title),
);

// The table matters beside the action: the same permission reads differently on sale_payments and
// on sales. An unknown user, names not yet read and a missing userId each get their own wording.
// Where there is no message, the table alone supplies the words.
test.each<[Partial<ServerDrop>, UserNames | undefined, string]>([
  [
    { tableName: 'sale_payments', errorMessage: ' reception.access.record_payment ', userId: 'u1' },
    undefined,
    'Ana Ruiz sincronizó «Registrar pago de una venta pendiente»',
  ],
  [
    { errorMessage: 'reception.access.record_payment', userId: 'u2' },
    undefined,
    'Un usuario que ya no está en este gimnasio sincronizó «Cobrar un saldo pendiente»',
  ],
  [
    { errorMessage: 'x.y', userId: 'u1' },
    null,
    'Un usuario cuyo nombre todavía no se pudo leer sincronizó esta acción',
  ],
  [{ tableName: 'corporate_agreement_members', userId: 'u1' }, undefined, 'Ana Ruiz sincronizó una acreditación'],
  [{ tableName: 'LOCKERS' }, undefined, 'Alguien (el servidor no dijo quién) sincronizó un cambio de precio'],
  [
    { tableName: 'attendance_config', userId: 'u1' },
    undefined,
    'Ana Ruiz sincronizó un cambio en las reglas de nómina',
  ],
])('who did what without permission: %j', (drop, names, text) =>
  expect(describe({ reason: 'ACCESS_ACTION_UNAUTHORIZED', ...drop }, names).accion).toContain(text),
);

// Neither NEW_ONE nor the table x is known, so both fall back to general words, with an empty area
// and the milder severity.
test('what must be repaired by hand is told apart, and a reason of a newer server still says something', () => {
  expect(describe({ reason: 'SALE_DEGRADED' })).toMatchObject({
    severidad: 'reparar',
    sujeto: 'Venta',
    area: 'Punto de venta',
  });
  expect(describe({ reason: 'NEW_ONE', tableName: 'x' })).toMatchObject({
    severidad: 'revisar',
    titulo: 'El servidor registró un problema con este cambio',
    sujeto: 'Registro',
    area: '',
  });
});
