/** The server classifies the rows of a roster and registers their members, who come back by sync. */
import { useMemo } from 'react';
import { combineReads, type Read } from '@/common/async/read';
import { useRows } from '@/common/replica/use-rows';
import {
  type ImportedRow,
  type MemberProbeRow,
  type MemberRowToImport,
  PROBE_PART_ROWS,
  type RowClassification,
} from '@/common/rules/membership/member-import';
import { partirEnTrozos } from '@/common/rules/net/request-size';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { sqlSpanishOrder } from '@/common/text/collation';
import { type EnvelopeError, errorResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { MemberImportRow, PlanDeMembresia, ResultadoDeImportacion } from '../checks/member-rows';

/**
 * One run sends the same options with each batch: sendRows spreads them into every body, so they
 * can't differ from row to row.
 */
export interface ImportOptions {
  /** Where the members are registered. */
  branchId: string;
  /** They owe neither the joining fee nor the annual one. */
  cuotasAlCorriente: boolean;
}

/**
 * The body of one batch. Splitting the rows is the caller's task, as importBatch sends what it is
 * given in one call.
 */
export interface MemberImportBody extends ImportOptions {
  rows: readonly MemberRowToImport[];
}

/** JSON leaves out what is undefined. */
const unlessEmpty = <T extends string | number>(value: T): T | undefined => value || undefined;

/**
 * probeTextOf turns this object into JSON to tell whether an answer still fits an edited row.
 * Apart from the row number, its fields are the ones withChanges compares to decide if the row
 * names the same person, so a field added here belongs in that list too.
 */
export const toProbeRow = (row: MemberImportRow): MemberProbeRow => ({
  rowNumber: row.rowNumber,
  email: unlessEmpty(row.email),
  firstName: row.firstName,
  lastName: unlessEmpty(row.lastName),
  phone: unlessEmpty(row.telefono),
  joinDate: row.fechaInscripcion,
});

/**
 * sendRows uses this for splitting the rows and again for the body, so both work on the same
 * shape. A discount of 0 is left out just like an empty one, because unlessEmpty drops every falsy
 * value. A row without a plan goes with an empty membershipId.
 */
export const toImportRow = (row: MemberImportRow): MemberRowToImport => ({
  rowNumber: row.rowNumber,
  firstName: row.firstName,
  lastName: unlessEmpty(row.lastName),
  email: unlessEmpty(row.email),
  phone: unlessEmpty(row.telefono),
  address: unlessEmpty(row.direccion),
  joinDate: row.fechaInscripcion,
  membershipId: row.membershipId ?? '',
  membershipExpirationDate: row.fechaVencimiento,
  discountReason: unlessEmpty(row.motivoDescuento),
  discountAmount: unlessEmpty(row.montoDescuento),
  paymentMethod: row.paymentMethod,
  comentarios: unlessEmpty(row.comentarios),
  notes: `Importado desde Excel - Fila ${row.rowNumber}`,
});

const client = createApiClient('/members');

/**
 * The row number ties an answer to its row, so callers don't depend on the order of the entries.
 */
export type ClassifiedRow = RowClassification & { rowNumber: number };

/** All parts or a failure: what a missing part would have said must not pass for nothing to say. */
async function porPartes<Entry>(
  path: string,
  rows: readonly unknown[],
  failure: string,
): Promise<ResultEnvelope<Entry[]>> {
  const entries: Entry[] = [];
  for (const filas of partirEnTrozos(rows, PROBE_PART_ROWS)) {
    const answer = await restCall<Entry[]>(client, 'post', path, { filas }, failure);
    // Entries of earlier parts are dropped as well. If the third part fails, the caller gets that
    // error and an empty list, not the first two parts.
    if (!answer.success) return { ...answer, data: [] };
    // A successful answer may still carry something other than a list, and spreading null below
    // would throw.
    if (!Array.isArray(answer.data)) return errorResult('REMOTE_API_ERROR', failure);
    entries.push(...answer.data);
  }
  return okResult(entries);
}

export const memberImportService = {
  /** Writes nothing. */
  preview: (rows: readonly MemberProbeRow[]) =>
    porPartes<ClassifiedRow>('/import-batch/preview', rows, 'No se pudo comprobar el archivo contra el gimnasio'),
  // The key differs for each batch of a run. An answer of null or without rows is possible even on
  // success, and sendRows then leaves each row of the batch unconfirmed.
  importBatch: (body: MemberImportBody, key: string) =>
    restCall<{ rows?: ImportedRow[] } | null>(
      client,
      'post',
      '/import-batch',
      body,
      'No se pudo importar el lote',
      key,
    ),
};

const NO_ANSWER_DETAIL = 'No hubo respuesta del servidor: puede que sí se haya importado. Reintenta: no se duplica.';
/**
 * Used both for a row missing from a successful answer and for a batch that failed without being
 * refused. The flag quizaImportada has to stay on the row until the next attempt, where it lets
 * outcomeOf read "already-imported" as a late success.
 */
const UNCONFIRMED: ResultadoDeImportacion = {
  resultado: 'sin-confirmar',
  detalle: NO_ANSWER_DETAIL,
  quizaImportada: true,
};

/**
 * Stands in for any skip reason that has no entry in the map below, a missing one included.
 */
const KNOWN_PERSON = 'Ya era socio de este gimnasio (dado de alta por otra vía): no se modificó';
const SKIP_DETAILS = new Map<string | null | undefined, string>([
  ['already-imported', 'Ya estaba importada: no se modificó, tampoco sus cuotas'],
  ['has-membership', 'El socio ya tiene una membresía registrada: la importación no la modifica'],
  ['membership-removed', 'Su membresía importada se canceló o se borró después: la importación no la vuelve a crear'],
  ['member-removed', 'El socio se dio de baja después de importarlo: la importación no lo vuelve a dar de alta'],
  ['alive-without-account', 'Sigue dado de alta, con su cuenta eliminada: la importación no lo modifica'],
  [
    'account-removed',
    'La cuenta del socio que importó esta fila se eliminó. Si debe volver, cámbiale el correo en el Excel —pon uno nuevo, o quítalo si tenía— y vuelve a subirla',
  ],
]);

/** An attempt without an answer that did arrive: the row was not in the gym before it. */
function lateConfirmation({ clasificacion }: MemberImportRow): ResultadoDeImportacion | null {
  // Without a classification, or with any state but "importada", the lost attempt is taken to have
  // created the member.
  if (clasificacion?.estado !== 'importada')
    return { resultado: 'importada', detalle: 'Sí se había importado: se confirmó al reintentar' };
  // The row was imported before but lacked something, so the lost attempt completed it. If nothing
  // was lacking, null lets outcomeOf report an ordinary skip.
  return clasificacion.seCompletara
    ? { resultado: 'completada', detalle: 'Sí se había completado: se confirmó al reintentar' }
    : null;
}

function outcomeOf(entry: ImportedRow, row: MemberImportRow): ResultadoDeImportacion {
  const { outcome, skipReason, memberNumber } = entry;
  // All three conditions matter. Without the flag, "already-imported" speaks of an earlier import
  // and the row counts as skipped. Any other skip reason keeps its own explanation even after a
  // lost answer.
  const wasUnconfirmed = row.quizaImportada && outcome === 'skipped' && skipReason === 'already-imported';
  const confirmed = wasUnconfirmed && lateConfirmation(row);
  if (confirmed) return confirmed;
  switch (outcome) {
    case 'imported':
      return { resultado: 'importada', detalle: memberNumber ? `Socio ${memberNumber}` : undefined };
    case 'completed':
      return {
        resultado: 'completada',
        detalle: 'Se completó: el socio ya existía de un intento anterior y le faltaba la membresía',
      };
    case 'skipped':
      return { resultado: 'omitida', detalle: SKIP_DETAILS.get(skipReason) ?? KNOWN_PERSON };
    // Catches failures and any outcome not listed above, so an unknown word from the server never
    // counts as imported. An empty error text also gets the general message.
    default:
      return { resultado: 'fallida', detalle: entry.error || 'El servidor rechazó la fila sin decir por qué' };
  }
}

/** `row` is the row as it was before this attempt. What comes back is merged into it. */
export const classifyRowOutcome = (entry: ImportedRow | undefined, row: MemberImportRow): ResultadoDeImportacion =>
  entry
    ? {
        memberId: entry.memberId ?? undefined,
        memberNumber: entry.memberNumber ?? undefined,
        quizaImportada: false,
        ...outcomeOf(entry, row),
      }
    : UNCONFIRMED;

/** For each row of a batch whose call failed. */
export function classifyBatchFailure({ code, status = 0, message }: EnvelopeError): ResultadoDeImportacion {
  // A missing status counts as 0 and so is not a refusal. A 422 makes the rows "fallida"; a 503
  // leaves them unconfirmed, since the server may have written them before failing. A refusal
  // doesn't set quizaImportada, so a flag left by an earlier lost attempt survives the merge.
  const isRefused = (status >= 400 && status < 500) || code === 'PREVIEW_WRITE_BLOCKED';
  return isRefused ? { resultado: 'fallida', detalle: message || 'El servidor rechazó el lote' } : UNCONFIRMED;
}

export interface MemberLookupData {
  /** Those on sale, by name. */
  memberships: PlanDeMembresia[];
  sucursales: { id: string; name: string }[];
}

/**
 * Plans that are inactive or deleted are left out, so rows are checked only against those on sale.
 */
const PLANS_SQL = `SELECT id, name, price, duration_days FROM "MEMBERSHIPS" WHERE is_active = 1 AND deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')}`;
const BRANCHES_SQL = `SELECT id, name FROM "BRANCHES" WHERE deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')}`;

export function useMemberImportLookup(): Read<MemberLookupData> {
  const memberships = useRows(['memberImport', 'lookupData', 'planes'], PLANS_SQL, [], {
    // Ids become text and a null price or duration becomes 0, so the checks get the types that
    // PlanDeMembresia promises.
    transform: (row): PlanDeMembresia => ({
      id: String(row.id),
      name: String(row.name ?? ''),
      price: Number(row.price ?? 0),
      durationDays: Number(row.duration_days ?? 0),
    }),
  });
  const sucursales = useRows(['memberImport', 'lookupData', 'sucursales'], BRANCHES_SQL, [], {
    transform: (row) => ({ id: String(row.id), name: String(row.name ?? '') }),
  });
  // The combined read keeps its identity until one of the two reads changes, so effects and memos
  // that depend on it don't run on every render.
  return useMemo(() => combineReads<MemberLookupData>({ memberships, sucursales }), [memberships, sucursales]);
}
