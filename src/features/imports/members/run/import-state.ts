/** The state of one import of members, and what each step of it makes of the rows. */
import type { DayString } from '@/common/days/calendar-days';
import type { RowClassification } from '@/common/rules/membership/member-import';
import { matchesSearch } from '@/common/text/search';
import { NO_PROGRESS, type ProgresoDeImportacion } from '@/features/imports/batches/public/import-batches';
import type { MemberRowProblem } from '../checks/classification';
import {
  markFileDuplicates,
  type MemberImportRow,
  type PlanDeMembresia,
  type RowStatus,
  validateRowRecord,
} from '../checks/member-rows';
import { type ImportOptions, toProbeRow } from './member-import-service';

export type RowFilter = 'all' | RowStatus;

export interface ImportSummary {
  /** Rows that were never sent included. */
  totalRows: number;
  errorRows: number;
  importadas: number;
  completadas: number;
  omitidas: number;
  fallidas: number;
  sinConfirmar: number;
}

export interface MemberImportState {
  step: 'upload' | 'preview' | 'importing' | 'complete';
  rows: readonly MemberImportRow[];
  /** Taken out together. Two people may share a name or an e-mail, so the result names them too. */
  removedDuplicates: readonly MemberImportRow[];
  /** Rows were corrected or taken out, which reading the file again would undo. */
  isCorrected: boolean;
  progress: ProgresoDeImportacion;
  summary: ImportSummary | null;
  filter: RowFilter;
  searchQuery: string;
  /** Today at the gym when the file was read. */
  hoy: DayString;
  /** What of the file was ignored. */
  avisosDelArchivo: readonly string[];
  /** Why the rows could not be compared with the gym. */
  avisoSondeo: string | null;
  ultimasOpciones: ImportOptions | null;
}

export const INITIAL_IMPORT_STATE: MemberImportState = {
  step: 'upload',
  rows: [],
  removedDuplicates: [],
  isCorrected: false,
  progress: NO_PROGRESS,
  summary: null,
  filter: 'all',
  searchQuery: '',
  hoy: '',
  avisosDelArchivo: [],
  avisoSondeo: null,
  ultimasOpciones: null,
};

/** Fields that the row editor changes. Give `montoDescuento` only when it was typed: it replaces a refused amount. */
export type MemberRowChanges = Partial<
  Pick<
    MemberImportRow,
    | 'nombre'
    | 'firstName'
    | 'lastName'
    | 'email'
    | 'telefono'
    | 'direccion'
    | 'fechaInscripcion'
    | 'tipoMembresia'
    | 'membershipId'
    | 'fechaVencimiento'
    | 'motivoDescuento'
    | 'montoDescuento'
    | 'comentarios'
  >
>;

const DUPLICATE_ERROR_CODES = [
  'correo-de-socio',
  'correo-de-usuario',
  'posible-duplicado',
  'correo-repetido-en-archivo',
  'persona-repetida-en-archivo',
];

type Plans = readonly PlanDeMembresia[];

/** The row checked again, under its own id. */
function recheck(row: MemberImportRow, plans: Plans, hoy: DayString, clasificacion?: RowClassification) {
  const clasificaciones = new Map(clasificacion ? [[row.rowNumber, clasificacion]] : []);
  return { ...validateRowRecord(row, plans, { hoy, clasificaciones }), id: row.id };
}

const replaceRow = (state: MemberImportState, next: MemberImportRow): MemberImportState => ({
  ...state,
  rows: markFileDuplicates(state.rows.map((row) => (row.id === next.id ? next : row))),
});

const IDENTITY = ['email', 'firstName', 'lastName', 'telefono', 'fechaInscripcion'] as const;

export function withChanges(
  state: MemberImportState,
  id: string,
  changes: MemberRowChanges,
  plans: Plans,
): MemberImportState {
  const row = state.rows.find((one) => one.id === id);
  if (!row) return state;
  const edited = { ...row, ...changes };
  if (changes.montoDescuento !== undefined) edited.montoRechazado = undefined;
  const checked = recheck(edited, plans, state.hoy, row.clasificacion);
  // The server's finding is about the person, so it holds while the row names the same one.
  return replaceRow(
    { ...state, isCorrected: true },
    IDENTITY.every((field) => checked[field] === row[field])
      ? { ...checked, comprobando: row.comprobando }
      : { ...recheck(edited, plans, state.hoy), comprobando: true },
  );
}

export const probeTextOf = (row: MemberImportRow): string => JSON.stringify(toProbeRow(row));

/** The answer about an edited row counts only if the row still reads as it was sent. */
export function withProbe(
  state: MemberImportState,
  id: string,
  sent: string,
  classification: RowClassification,
  plans: Plans,
): MemberImportState {
  const row = state.rows.find((one) => one.id === id);
  if (!row || probeTextOf(row) !== sent) return state;
  return replaceRow(state, recheck(row, plans, state.hoy, classification));
}

/** Why the person seems to be in the gym or in the file already. */
export const duplicateErrorsOf = ({ errors }: MemberImportRow): readonly MemberRowProblem[] =>
  errors.filter(({ type, codigo = '' }) => type === 'error' && DUPLICATE_ERROR_CODES.includes(codigo));

export const withoutRows = (
  state: MemberImportState,
  isRemoved: (row: MemberImportRow) => boolean,
): MemberImportState => {
  const left = state.rows.filter((row) => !isRemoved(row));
  if (left.length === state.rows.length) return state;
  return { ...state, rows: markFileDuplicates(left), isCorrected: true };
};

/** Takes these duplicates out, and remembers them for the end of the import. */
export function withoutDuplicates(state: MemberImportState, duplicates: readonly MemberImportRow[]): MemberImportState {
  const ids = new Set(duplicates.map(({ id }) => id));
  const removed = state.rows.filter(({ id }) => ids.has(id));
  return {
    ...withoutRows(state, ({ id }) => ids.has(id)),
    removedDuplicates: [...state.removedDuplicates, ...removed],
  };
}

/** What to do about those of the removed rows that are somebody else after all. */
export function adviceOnRemoved(rows: readonly MemberImportRow[]): string {
  const reasons = rows.flatMap(duplicateErrorsOf);
  const isByEmail = ({ field }: MemberRowProblem) => field === 'email';
  const change = reasons.every(isByEmail)
    ? 'deja vacío su correo en el archivo'
    : reasons.some(isByEmail)
      ? 'pon su propio correo en el archivo, o déjalo vacío si lo comparte,'
      : 'agrégale su correo en el archivo';
  return `Si alguien es otra persona, ${change} y súbelo otra vez.`;
}

export function summaryOf(rows: readonly MemberImportRow[]): ImportSummary {
  const count = (resultado: MemberImportRow['resultado']) => rows.filter((row) => row.resultado === resultado).length;
  return {
    totalRows: rows.length,
    errorRows: rows.filter(({ status }) => status === 'error').length,
    importadas: count('importada'),
    completadas: count('completada'),
    omitidas: count('omitida'),
    fallidas: count('fallida'),
    sinConfirmar: count('sin-confirmar'),
  };
}

export function filterRows(rows: readonly MemberImportRow[], filter: RowFilter, search: string) {
  return rows.filter(
    ({ status, nombre, email, telefono }) =>
      (filter === 'all' || status === filter) && matchesSearch([nombre, email, telefono], search),
  );
}
