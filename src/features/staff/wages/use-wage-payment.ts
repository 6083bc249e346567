/** Pays a wage from the drawer, once, and prints its receipt. */
import { ActionError } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { readRow } from '@/common/replica/read-rows';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { toast } from '@/common/ui/feedback/toast';
import { usePrinterConfig } from '@/features/settings/ticket-branding/public/use-printer-config';
import { refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { PayrollReceiptData } from '@main/bridge/types/printer.types';
import type { WagePaymentInput, WagePayoutFieldError } from './wage-payout-rows';
import { type WagePaymentRecorded, wagePayoutService, wagePayoutValidationFailure } from './wage-payout-writer';

/** A field that the payment was refused for. */
export class PagoDeSueldoRechazado extends ActionError {
  override readonly name = 'PagoDeSueldoRechazado';
  /**
   * Names a column of the payout row, or "cuerpo" for the row as a whole, so a form can set the
   * message beside the input that caused it.
   */
  readonly campo: WagePayoutFieldError['campo'];

  /**
   * The code is fixed to VALIDATION_ERROR, the same one that the toError of usePayWageFromDrawer
   * tests before it builds this error.
   */
  constructor({ campo, mensaje }: WagePayoutFieldError) {
    super(mensaje, 'VALIDATION_ERROR');
    this.campo = campo;
  }
}

const NOT_RECORDED = 'No se pudo registrar el pago en este equipo.';

/**
 * The form may not know yet that the drawer was closed, or that the wage was paid: at another desk, or by an attempt whose
 * answer was lost. Rejects when that can't be read.
 */
async function payOnce(input: WagePaymentInput): Promise<ResultEnvelope<WagePaymentRecorded, null>> {
  const { sessionId, employeeId, periodStart } = input;
  // One statement reads both flags, so they describe the same moment. A payout blocks this one
  // when it ends on or after the first day to be paid: with periodStart 2026-03-01, one that ended
  // on 2026-03-01 counts and one that ended on 2026-02-28 does not. Voided and deleted payouts
  // leave the period open to be paid.
  const now = await readRow<{ is_open: number; is_paid: number }>(
    `SELECT EXISTS (SELECT 1 FROM cash_register_sessions WHERE id = ? AND status = 'OPEN' AND deleted_at IS NULL) AS is_open,
       EXISTS (SELECT 1 FROM cash_payroll_payouts
         WHERE employee_id = ? AND period_end >= ? AND voided_at IS NULL AND +deleted_at IS NULL) AS is_paid`,
    [sessionId, employeeId, periodStart],
  );
  // In SQL, id = NULL matches no row, so a null sessionId ends here just like a closed or deleted
  // session.
  if (!now?.is_open)
    return wagePayoutValidationFailure({
      campo: 'sessionId',
      mensaje: 'No hay un turno de caja abierto del que salga el efectivo.',
    });
  // The check has to come before pagar, which makes new ids on each call and would record a second
  // payment.
  return now.is_paid ? refusedResult('Este empleado no tiene un periodo por pagar.') : wagePayoutService.pagar(input);
}

export const usePayWageFromDrawer = () =>
  useLocalWrite({
    write: payOnce,
    failure: NOT_RECORDED,
    // The write answers with an envelope, whose field arrives in detalle. A validation failure
    // that names no field is put down to "cuerpo"; errors with another code pass through as they
    // are.
    toError: (error, { detalle }) =>
      error.code === 'VALIDATION_ERROR'
        ? new PagoDeSueldoRechazado({
            campo: (detalle?.campo as WagePayoutFieldError['campo'] | undefined) ?? 'cuerpo',
            mensaje: error.message,
          })
        : error,
  });

export function usePrintPayrollReceipt() {
  const { printTicket } = usePrinterConfig();
  const failure = 'No se pudo imprimir el comprobante';
  // The bridge is reached only when a receipt is printed, so the hook itself can run where
  // window.api does not exist. The assertion relies on the caller: WagePaidReceipt offers the
  // button only when isDesktopApp() is true.
  return useAction(
    (receiptData: PayrollReceiptData) =>
      printTicket((settings) => window.api!.printer.printPayrollReceipt({ receiptData, ...settings }), failure),
    {
      onSuccess: () => void toast.success('Comprobante impreso'),
      onError: (error) => void toast.error(error.message || failure),
    },
  );
}
