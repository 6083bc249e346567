/*
 * Checks how server answers become row results, and how the rows under review react to edits,
 * probes and removals. Rows are built by the real validation from a valid set of cells, so each
 * test changes just the cells it is about. The outcome tests merge earlier results into a row
 * before classifying the next answer, as a retry does. The state tests pass the state returned by
 * one step to the next.
 */
import { expect, test } from 'vitest';
import type { ImportedRow, RowClassification } from '@/common/rules/membership/member-import';
import type { EnvelopeError } from '@main/bridge/envelope';
import { type MemberImportRow, type ResultadoDeImportacion, validateMemberRow } from '../checks/member-rows';
import { withChanges, withoutRows, withProbe, INITIAL_IMPORT_STATE, probeTextOf } from './import-state';
import { classifyBatchFailure, classifyRowOutcome } from './member-import-service';

const PLANS = [{ id: 'mensual', name: 'Mensual', price: 519, durationDays: 30 }];
/**
 * A fixed day between the joining and expiration dates of the sample rows, so the results don't
 * depend on the clock.
 */
const CONTEXT = { hoy: '2026-12-21', clasificaciones: new Map<number, RowClassification>() };
const rowOf = (rowNumber: number, cells: object = {}): MemberImportRow =>
  validateMemberRow(
    {
      nombre: `Socio ${rowNumber}`,
      email: `socio${rowNumber}@correo.example`,
      fecha_inscripcion: '2026-01-15',
      tipo_membresia: 'Mensual',
      fecha_vencimiento: '2027-01-15',
      ...cells,
    },
    rowNumber,
    PLANS,
    CONTEXT,
  );

/**
 * No status is given, so it counts as 0 and the result is unconfirmed, with quizaImportada set.
 */
const lost = classifyBatchFailure({ code: 'NETWORK_ERROR', message: 'x' });
/**
 * A 401 is a refusal: "fallida", with no quizaImportada key at all.
 */
const signedOut = classifyBatchFailure({ code: 'REMOTE_API_ERROR', message: 'Vuelve a entrar', status: 401 });
/**
 * The same answer serves five cases below. What it means depends on the earlier attempts and on
 * the classification.
 */
const again = { outcome: 'skipped', skipReason: 'already-imported' };
const halfDone: RowClassification = { estado: 'importada', seCompletara: true };

test.each<
  [
    string,
    ResultadoDeImportacion['resultado'],
    ResultadoDeImportacion[],
    Omit<ImportedRow, 'rowNumber'>,
    RowClassification?,
  ]
>([
  ['a new row', 'importada', [], { outcome: 'imported' }],
  ['a row of an earlier import', 'omitida', [], again],
  ['an answer without a word about the outcome', 'fallida', [], { outcome: 'exploded' }],
  ['a lost answer whose request had arrived', 'importada', [lost], again],
  ['the same after a refused second attempt', 'importada', [lost, signedOut], again],
  ['the same for a half imported member', 'completada', [lost], again, halfDone],
  ['a refused attempt, and somebody else imported the row', 'omitida', [signedOut], again],
])('%s ends as "%s"', (_case, resultado, earlier, answer, clasificacion) => {
  // Later results overwrite earlier ones key by key. After a lost answer and then a 401, resultado
  // is "fallida" but quizaImportada is still true, which is why that case ends as "importada".
  const row = Object.assign(rowOf(2), { clasificacion }, ...earlier) as MemberImportRow;
  expect(classifyRowOutcome({ rowNumber: 2, ...answer }, row).resultado).toBe(resultado);
});

test.each<[Partial<EnvelopeError>, string, string]>([
  [{ status: 422, message: 'No' }, 'fallida', 'No'],
  [{ status: 400, message: '' }, 'fallida', 'El servidor rechazó el lote'],
  [{ code: 'PREVIEW_WRITE_BLOCKED', message: 'Sal de «Ver como»' }, 'fallida', 'Sal de «Ver como»'],
  [
    { status: 503, message: 'No' },
    'sin-confirmar',
    'No hubo respuesta del servidor: puede que sí se haya importado. Reintenta: no se duplica.',
  ],
])('a batch that failed with %j', (error, resultado, detalle) => {
  // The defaults come first, so each case names only what it changes. The match is partial and
  // doesn't look at quizaImportada.
  expect(classifyBatchFailure({ code: 'REMOTE_API_ERROR', message: '', ...error })).toMatchObject({
    resultado,
    detalle,
  });
});

const stateOf = (...rows: MemberImportRow[]) => ({ ...INITIAL_IMPORT_STATE, hoy: CONTEXT.hoy, rows });

test('an edit keeps what the server said as long as the row names the same person', () => {
  const known: RowClassification = { estado: 'socio' };
  // The finding is attached without checking the row again, so the error shows up only once
  // withChanges validates it.
  const row = { ...rowOf(2), clasificacion: known };
  // The address is not one of the identity fields, so the finding "socio" goes into the new check
  // and makes the row an error.
  const moved = withChanges(stateOf(row), row.id, { direccion: 'Calle 1' }, PLANS).rows[0]!;
  expect(moved).toMatchObject({ id: row.id, direccion: 'Calle 1', status: 'error', clasificacion: known });
  expect(moved.comprobando).toBeFalsy();

  // The e-mail is an identity field. The finding is dropped, the row is valid for now, and
  // comprobando says that a new answer is awaited.
  const renamed = withChanges(stateOf(row), row.id, { email: 'otra@correo.example' }, PLANS);
  expect(renamed.rows[0]).toMatchObject({ status: 'valid', clasificacion: undefined, comprobando: true });
  // The answer about what the row said before the edit comes too late.
  expect(withProbe(renamed, row.id, probeTextOf(row), known, PLANS)).toBe(renamed);
  // Here the text sent matches the row as it reads now, so the answer is applied and the wait
  // ends.
  const answered = withProbe(renamed, row.id, probeTextOf(renamed.rows[0]!), known, PLANS);
  expect(answered.rows[0]).toMatchObject({ status: 'error' });
  expect(answered.rows[0]!.comprobando).toBeFalsy();
});

test('a refused discount stays until an amount is typed, and a row whose double was removed is free', () => {
  // This amount is refused when the row is read, and editing another field must not make that
  // error vanish.
  const row = rowOf(2, { monto_descuento: '1.200,50' });
  const moved = withChanges(stateOf(row), row.id, { direccion: 'Calle 1' }, PLANS);
  expect(moved.rows[0]!.status).toBe('error');
  // Zero counts as typed, because withChanges tests for undefined and not for a falsy value.
  expect(withChanges(moved, row.id, { montoDescuento: 0 }, PLANS).rows[0]).toMatchObject({ status: 'valid' });

  // Two rows with different names share one e-mail, and only the later one gets the error.
  const [first, second] = [rowOf(3), rowOf(4, { email: 'socio3@correo.example' })];
  const both = withoutRows(stateOf(row, first, second), ({ id }) => id === row.id);
  expect(both.rows.map(({ status }) => status)).toEqual(['valid', 'error']);
  // Removing the first of the pair marks duplicates anew among the rows left, which frees the
  // second.
  expect(withoutRows(both, ({ id }) => id === first.id).rows[0]!.status).toBe('valid');
});
