/** From the picked file to rows under review. Each failure has a message for the user. */
import { type DayString, todayInZone } from '@/common/days/calendar-days';
import type { RowClassification } from '@/common/rules/membership/member-import';
import { leerArchivoExcel } from '@/common/spreadsheets/read-spreadsheet';
import type { EnvelopeError } from '@main/bridge/envelope';
import {
  MEMBER_DATE_COLUMNS,
  type MemberImportRow,
  type PlanDeMembresia,
  validateMemberRows,
} from '../checks/member-rows';
import { memberImportService, toProbeRow } from './member-import-service';

interface RosterUnderReview {
  rows: readonly MemberImportRow[];
  hoy: DayString;
  avisoSondeo: string | null;
}

const NOT_COMPARED =
  'No se pudo comprobar el archivo contra el gimnasio. Puedes importar igual: el servidor decidirá cada fila.';

/** In "Ver como" nothing can be imported either. */
const noticeOf = ({ code, message }: EnvelopeError) => (code === 'PREVIEW_WRITE_BLOCKED' ? message : NOT_COMPARED);

export async function readRoster(
  file: File,
  plans: readonly PlanDeMembresia[],
  zone: string,
  onStatus: (status: string) => void,
): Promise<RosterUnderReview> {
  onStatus('Leyendo archivo...');
  const sheetRows = await leerArchivoExcel(file, { columnasDeFecha: MEMBER_DATE_COLUMNS });
  if (sheetRows.length === 0) throw new Error('El archivo está vacío o no tiene datos válidos');

  onStatus('Validando datos...');
  const hoy = todayInZone(zone);
  const unclassified = validateMemberRows(sheetRows, plans, { hoy, clasificaciones: new Map() });
  const answer = await memberImportService.preview(unclassified.map(toProbeRow));
  const clasificaciones = new Map<number, RowClassification>(
    answer.success
      ? answer.data.map((entry) => [entry.rowNumber, entry])
      : unclassified.map(({ rowNumber }) => [rowNumber, { estado: 'desconocida' }]),
  );
  return {
    rows: validateMemberRows(sheetRows, plans, { hoy, clasificaciones }),
    hoy,
    avisoSondeo: answer.success ? null : noticeOf(answer.error),
  };
}
