/** From the picked file to rows under review. Each failure has a message for the user. */
import { pause } from '@/common/async/pause';
import { type DayString, todayInZone } from '@/common/days/calendar-days';
import type { RowClassification } from '@/common/rules/membership/member-import';
import { type FilaDeExcel, leerArchivoExcel } from '@/common/spreadsheets/read-spreadsheet';
import { rowsWithoutTextMarks } from '@/common/spreadsheets/text-marks';
import {
  avisosDeColumnas,
  encabezadosDe,
  textoDeColumnasFaltantes,
} from '@/features/imports/batches/public/import-columns';
import { avisosDeFechasCambiadas } from '@/features/imports/batches/public/swapped-dates';
import type { EnvelopeError } from '@main/bridge/envelope';
import {
  markFileDuplicates,
  MEMBER_DATE_COLUMNS,
  type MemberCheckContext,
  type MemberImportRow,
  type PlanDeMembresia,
  validateMemberRows,
} from '../checks/member-rows';
import {
  isMemberColumn,
  isMemberHeading,
  MEMBER_IMPORT_COLUMNS,
  type MemberImportColumn,
} from '../templates/member-columns';
import { memberImportService, toProbeRow } from './member-import-service';

interface RosterUnderReview {
  rows: readonly MemberImportRow[];
  hoy: DayString;
  avisosDelArchivo: readonly string[];
  avisoSondeo: string | null;
}

/**
 * Derived from the column definitions, so marking a column as required there is enough for
 * readRoster to demand it.
 */
const REQUIRED_COLUMNS = Object.entries<MemberImportColumn>(MEMBER_IMPORT_COLUMNS)
  .filter(([, { required }]) => required)
  .map(([header]) => header);

const NOT_COMPARED =
  'No se pudo comprobar el archivo contra el gimnasio. Puedes importar igual: el servidor decidirá cada fila.';

/**
 * Only a notice: the file is still read and its rows are shown.
 */
const NO_PLANS =
  'Todavía no hay planes activos, y cada fila necesita el suyo. Créalos en Gestión Financiera, Membresías, y vuelve a cargar el archivo.';

/** Rows checked between two frames. */
const ROWS_AT_ONCE = 1000;

/**
 * With 2,500 rows it checks slices starting at 0, 1000 and 2000, and yields after each so the
 * screen can repaint.
 */
async function checkRows(
  sheetRows: readonly FilaDeExcel[],
  plans: readonly PlanDeMembresia[],
  context: MemberCheckContext,
) {
  const rows: MemberImportRow[] = [];
  for (let from = 0; from < sheetRows.length; from += ROWS_AT_ONCE) {
    rows.push(...validateMemberRows(sheetRows.slice(from, from + ROWS_AT_ONCE), plans, context));
    await pause(0);
  }
  // Duplicates are marked over the whole list, since the two rows of a pair may fall in different
  // slices.
  return markFileDuplicates(rows);
}

/** In "Ver como" nothing can be imported either. */
const noticeOf = ({ code, message }: EnvelopeError) => (code === 'PREVIEW_WRITE_BLOCKED' ? message : NOT_COMPARED);

/**
 * Throws when the file has no rows or lacks a required column. A failed comparison with the gym
 * doesn't throw: the rows come back with a notice in avisoSondeo.
 */
export async function readRoster(
  file: File,
  plans: readonly PlanDeMembresia[],
  zone: string,
  onStatus: (status: string) => void,
): Promise<RosterUnderReview> {
  onStatus('Leyendo archivo...');
  const sheetRows = rowsWithoutTextMarks(
    await leerArchivoExcel(file, { columnasDeFecha: MEMBER_DATE_COLUMNS, esEncabezado: isMemberHeading }),
  );
  if (sheetRows.length === 0) throw new Error('El archivo está vacío o no tiene datos válidos');
  const headers = encabezadosDe(sheetRows);
  const missing = REQUIRED_COLUMNS.filter((column) => !headers.includes(column));
  if (missing.length > 0) throw new Error(textoDeColumnasFaltantes(missing));

  onStatus('Validando datos...');
  // Taken once and returned with the rows, so both passes and every later edit judge dates by the
  // same day, even past midnight.
  const hoy = todayInZone(zone);
  // The first pass has no classifications. It is needed because the server is asked about the
  // checked values of each row, not the raw cells.
  const unclassified = await checkRows(sheetRows, plans, { hoy, clasificaciones: new Map() });
  const answer = await memberImportService.preview(unclassified.map(toProbeRow));
  // When the call fails, each row is marked "desconocida" rather than left without an entry, so
  // the second pass can tell an unknown person from one about whom nothing was said.
  const clasificaciones = new Map<number, RowClassification>(
    answer.success
      ? answer.data.map((entry) => [entry.rowNumber, entry])
      : unclassified.map(({ rowNumber }) => [rowNumber, { estado: 'desconocida' }]),
  );
  // The second pass starts again from the sheet rows, now with the server's findings, and its rows
  // replace those of the first.
  return {
    rows: await checkRows(sheetRows, plans, { hoy, clasificaciones }),
    hoy,
    avisosDelArchivo: [
      ...(plans.length === 0 ? [NO_PLANS] : []),
      ...avisosDeColumnas(sheetRows, isMemberColumn),
      ...avisosDeFechasCambiadas(sheetRows, MEMBER_DATE_COLUMNS),
    ],
    avisoSondeo: answer.success ? null : noticeOf(answer.error),
  };
}
