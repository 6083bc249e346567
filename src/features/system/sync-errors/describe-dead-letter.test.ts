/*
 * Checks the texts that describeDeadLetter makes of a refused upload, and the advice that
 * adviceOnOrder gives when one refused change depends on another. All but the drawer cases go
 * through describe, which fills in a refused sale and lets a test change what matters to it. Where
 * the server's answer counts, answered wraps a body in the uploader's wording, so that the parsing
 * of that wording is tested too. The drawer cases build whole letters with refused.
 */
import { expect, test } from 'vitest';
import { UNSENT_MESSAGE } from '@/common/powersync/dead-letters';
import peopleDispatchers from '@/common/powersync/dispatchers/members.dispatcher';
import type { UploadOp } from '@/common/powersync/upload-contract';
import type { DispatcherDeps } from '@/common/powersync/upload-dispatcher';
import { describeDeadLetter, type RefusedChange } from './describe-dead-letter';
import { adviceOnOrder } from './needed-creation';
import type { DeadLetter } from './replay-dead-letter';

const describe = (change: Partial<RefusedChange>) =>
  describeDeadLetter({
    tableName: 'sales',
    opType: 'PUT',
    rowId: 's1',
    statusCode: 409,
    errorMessage: null,
    ...change,
  });
/**
 * The 409 in this text is just matched and skipped: the status that picks reason and hint is the
 * change's own statusCode.
 */
const answered = (body: string) => `[PowerSync dispatcher] POST https://api.test/sales → 409: ${body}`;

// The reason is trimmed, while the technical part keeps the body's spaces and the raw text as they
// came.
test("a refused sale is told in the server's words, with what support needs", () => {
  expect(describe({ errorMessage: answered('{"message":" El turno ya cerró. "}'), transactionId: '7' })).toEqual({
    title: 'No se pudo crear la venta',
    reason: 'El turno ya cerró.',
    hint: 'Resuelve lo que indica el mensaje y luego reintenta. Si el cambio ya no aplica, descártalo.',
    area: 'Punto de venta',
    technical: {
      method: 'POST',
      url: 'https://api.test/sales',
      statusCode: 409,
      responseBody: '{\n  "message": " El turno ya cerró. "\n}',
      raw: answered('{"message":" El turno ya cerró. "}'),
      table: 'sales',
      rowId: 's1',
      transactionId: '7',
    },
  });
});

/**
 * What a 409 says when the body holds no sentence for the user.
 */
const BY_STATUS = 'El registro cambió en el servidor o su estado ya no admite esta modificación.';

// Parts of a list that aren't strings are dropped. The body with 300 x's never closes its string,
// so it is no JSON but a plain text of 312 characters, over the limit of 300. The body null is
// valid JSON, yet has no message to read.
test.each([
  ['{"message":["Falta el folio",3,"Falta la caja"]}', 'Falta el folio · Falta la caja'],
  ['{"message":[]}', BY_STATUS],
  ['"La caja está cerrada"', 'La caja está cerrada'],
  ['Caja cerrada\nAbre otra', 'Caja cerrada\nAbre otra'],
  ['<html><body>409</body></html>', BY_STATUS],
  ['null', BY_STATUS],
  [`{"message":"${'x'.repeat(300)}`, BY_STATUS],
  ['', BY_STATUS],
])('of the body %j the user reads: %s', (body, reason) =>
  expect(describe({ errorMessage: answered(body) }).reason).toBe(reason),
);

// With status 0 the general sentence would blame the server, so the program's own message has to
// win over it.
test('a change that a replaced replica had not sent counts as refused by nobody', () =>
  expect(describe({ statusCode: 0, errorMessage: UNSENT_MESSAGE }).reason).toBe(UNSENT_MESSAGE));

// The message comes from the dispatcher's own rejection, not from a copy: if its wording and the
// known own messages drift apart, the reason falls back to the general sentence and this fails.
test('a new person who lacks a setting of this computer says which', async () => {
  const op: UploadOp = { op: 'PUT', table: 'USERS', id: 'u', opData: { name: 'Ana' }, clientId: 1 };
  const deps = { newUserPasswordPrefix: '' } as DispatcherDeps;
  const refusal: Error = await peopleDispatchers
    .find(({ table }) => table === 'USERS')!
    .handle(op, deps)
    .then(
      () => expect.unreachable(),
      (error) => error,
    );
  const { reason } = describe({ tableName: 'USERS', statusCode: 0, errorMessage: refusal.message });
  expect(reason).toContain('KORVANE_NEW_USER_PASSWORD_PREFIX');
});

// A PUT in sale_payments records money already received, so discarding isn't offered. A PATCH
// there gets the usual advice of its status, which for these three mentions discarding.
test.each([403, 404, 409])('nobody is told to discard a paid sale that was refused with %i', (statusCode) => {
  const payment = (op: string) => JSON.stringify([{ table: 'sale_payments', op, id: 'p', opData: null }]);
  const retry = 'Puedes reintentarlo; si vuelve a fallar, expórtalo y compártelo con soporte.';
  expect(describe({ statusCode, opsJson: payment('PUT') }).hint).toBe(retry);
  expect(describe({ statusCode, opsJson: payment('PATCH') }).hint).toMatch(/desc[aá]rta/);
});

/**
 * The id is also the second at which the letter was created, so 3 is the latest. Letters 1 and 3
 * write the same row, the drawer, and 2 writes a movement.
 */
const refused = (id: string, op: string, opData: object, changes: Partial<DeadLetter> = {}) =>
  ({
    id,
    tableName: 'cash_register_sessions',
    opType: op,
    status: 'pending',
    createdAt: `2026-03-09T18:00:0${id}Z`,
    opsJson: JSON.stringify([{ table: 'x', op, id: id === '2' ? 'movement' : 'drawer', opData }]),
    ...changes,
  }) as DeadLetter;

// The opening dates from 18:00:01 and the other two from seconds 02 and 03. Sent again at 18:05,
// it may have given them what they lacked; sent again at 18:00:01, it came before both failed and
// explains nothing.
test.each<[string, Partial<DeadLetter>, string | undefined]>([
  ['was refused', {}, 'Reintenta antes «No se pudo crear el corte de caja»'],
  ['was sent again since', { status: 'retried', retriedAt: '2026-03-09T18:05:00Z' }, 'Lo que le faltaba ya se volvió'],
  ['had been sent before', { status: 'retried', retriedAt: '2026-03-09T18:00:01Z' }, undefined],
])('the count and the movements of a drawer whose opening %s', (_, opening, advice) => {
  // The movement is tied to the opening by its session_id, the count by having the same row id.
  // The opening stands last in the list, so advice can't depend on meeting it first.
  const letters = [
    refused('3', 'PATCH', { status: 'CLOSED' }),
    refused('2', 'PUT', { session_id: 'drawer' }),
    refused('1', 'PUT', { opening_balance: 500 }, opening),
  ];
  const told = adviceOnOrder(letters);
  // Each text is cut to the length of the expected start. Where none is expected the length is
  // undefined and nothing is cut, so any advice at all would fail. The opening itself gets none.
  expect(['1', '2', '3'].map((id) => told.get(id)?.slice(0, advice?.length))).toEqual([undefined, advice, advice]);
});

// This text has no arrow and status, so nothing in it is taken for a method, URL or body, and the
// method stays as the change gave it, in lower case. The table has no noun of its own.
test('a refusal of the desk itself keeps its own sentence as technical detail', () => {
  const errorMessage = 'PATCH on gym_x/1: la tabla no se sube';
  const { title, reason, area, technical } = describe({
    tableName: 'gym_x',
    opType: 'patch',
    statusCode: 0,
    errorMessage,
  });
  expect([title, reason, area]).toEqual(['No se pudo actualizar un registro', 'El servidor rechazó el cambio.', '']);
  expect(technical).toMatchObject({ method: 'patch', url: null, responseBody: null, raw: errorMessage });
});
