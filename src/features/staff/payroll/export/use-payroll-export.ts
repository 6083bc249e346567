/** The payroll payments of a period as a spreadsheet. The rows come from the server, which has those of all branches. */
import { ActionError } from '@/common/async/action-error';
import { type DayString, dayStringInZone, esDiaValido } from '@/common/days/calendar-days';
import { parseDateTime } from '@/common/days/date-texts';
import { paidAmountByStatus } from '@/common/rules/payroll/payment-texts';
import { useServerAction } from '@/common/server/use-server-action';
import { saveSpreadsheet, type SheetColumn, tableSheet } from '@/common/spreadsheets/write-spreadsheet';
import { formatCount } from '@/common/text/counts';
import {
  employeePaymentsService,
  type PayrollExportRequest,
  type PayrollExportRow,
} from '../records/employee-payments-service';

/** What the server sends at most. */
const PAYROLL_EXPORT_MAX_ROWS = 5000;

const STATUS_LABELS: Record<string, string> = {
  PENDING: 'Pendiente',
  PARTIALLY_PAID: 'Pagado en parte',
  PAID: 'Pagado',
  CANCELLED: 'Cancelado',
};
const METHOD_LABELS: Record<string, string> = { CASH: 'Efectivo', TRANSFER: 'Transferencia', CHECK: 'Cheque' };

/**
 * A code without a label is written as it came, so a new status or method of the server still
 * shows in the sheet. Null gives an empty cell.
 */
const labelOf = (labels: Record<string, string>, value: string | null) => labels[value ?? ''] ?? value ?? '';

/** A day as it is; an instant as the gym's day. */
export function exportDateCell(value: string | null, zone: string): DayString {
  if (!value) return '';
  // Up to ten characters it is a plain day, such as 2025-03-01. It must not go through the time
  // zone, which could move it to the day before. An impossible day gives an empty cell.
  if (value.length <= 10) return esDiaValido(value) ? value : '';
  const instant = parseDateTime(value);
  return instant ? dayStringInZone(instant, zone) : '';
}

export const payrollExportColumns = (zone: string): SheetColumn<PayrollExportRow>[] => [
  {
    header: 'Empleado',
    width: 28,
    // Missing parts are filtered out before joining, so a lone first name gets no stray space and
    // no "null".
    value: ({ employeeName, employeeLastName }) => [employeeName, employeeLastName].filter(Boolean).join(' ').trim(),
  },
  { header: 'Puesto', width: 22, value: ({ position }) => position ?? '' },
  { header: 'Sucursal', width: 18, value: ({ branchName }) => branchName ?? '' },
  { header: 'Inicio periodo', width: 14, value: ({ periodStart }) => exportDateCell(periodStart, zone) },
  { header: 'Fin periodo', width: 14, value: ({ periodEnd }) => exportDateCell(periodEnd, zone) },
  { header: 'Sueldo base', width: 13, value: ({ baseAmount }) => Number(baseAmount) },
  { header: 'Bonos', width: 11, value: ({ bonuses }) => Number(bonuses) },
  { header: 'Deducciones', width: 13, value: ({ deductions }) => Number(deductions) },
  { header: 'Neto a pagar', width: 14, value: ({ netAmount }) => Number(netAmount) },
  {
    header: 'Pagado',
    width: 13,
    // The status takes part in this, so the column doesn't simply repeat the stored paid amount.
    value: ({ status, netAmount, paidAmount }) => paidAmountByStatus(status, netAmount, paidAmount),
  },
  { header: 'Estado', width: 16, value: ({ status }) => labelOf(STATUS_LABELS, status) },
  { header: 'Método de pago', width: 16, value: ({ paymentMethod }) => labelOf(METHOD_LABELS, paymentMethod) },
  { header: 'Fecha de pago', width: 14, value: ({ paidAt }) => exportDateCell(paidAt, zone) },
];

interface ExportInput extends PayrollExportRequest {
  /**
   * Needed only to write instants as days of the gym; it is not part of what the server is asked.
   */
  zone: string;
}

const NOT_READ = 'No se pudo obtener la nómina para exportar.';

/** Resolves to the name of the file and its number of payments. */
export function usePayrollExport() {
  const reading = useServerAction({
    // Takes the zone out of the input, so that only the request itself goes to the service, along
    // with the key of the attempt.
    send: ({ zone, ...request }: ExportInput, key) => employeePaymentsService.exportRows(request, key),
    failure: NOT_READ,
    // Nothing can have happened without an answer.
    explain: ({ incierto }) => (incierto ? NOT_READ : undefined),
  });
  // Checks the period, reads the rows, refuses a truncated answer and only then writes the file.
  // Any failure rejects, so a caller that gets a result knows that saving has finished.
  async function exportPayroll(input: ExportInput): Promise<{ fileName: string; rowCount: number }> {
    const { periodStart, periodEnd, zone } = input;
    // Checked before the request, because both days also go into the name of the file.
    if (!periodStart || !periodEnd)
      throw new ActionError('Indica el periodo (inicio y fin) antes de exportar la nómina.');
    const { rows, truncated } = await reading.mutateAsync(input);
    // A part of the payroll would pass for all of it.
    if (truncated)
      throw new ActionError(
        `El periodo seleccionado supera las ${formatCount(PAYROLL_EXPORT_MAX_ROWS)} filas. Acota el rango de fechas y vuelve a exportar.`,
      );
    // For example nomina_2025-03-01_a_2025-03-15.xlsx.
    const fileName = `nomina_${periodStart}_a_${periodEnd}.xlsx`;
    await saveSpreadsheet(fileName, [tableSheet('Nómina', payrollExportColumns(zone), rows)]);
    // A period without payments is not refused: the count is then 0, and the caller can tell the
    // user.
    return { fileName, rowCount: rows.length };
  }
  return exportPayroll;
}
