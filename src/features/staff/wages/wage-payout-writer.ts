/** Records a wage paid from the drawer on this computer: the cash that leaves and the payout, both or neither. */
import { buildInsert } from '@/common/powersync/write-builders';
import { writeLocally } from '@/common/replica/write-locally';
import { isWholeCentsAmount } from '@/common/rules/payroll/wage-rules';
import { useAuthStore } from '@/common/session/session';
import { type FailureEnvelope, refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import {
  buildWagePayoutRows,
  validateWagePayoutRow,
  type WagePaymentInput,
  type WagePayoutFieldError,
} from './wage-payout-rows';

export interface WagePaymentRecorded {
  payoutId: string;
  cashTransactionId: string;
  paidAt: string;
}

/** The screen shows the message beside the field. */
export const wagePayoutValidationFailure = ({ campo, mensaje }: WagePayoutFieldError): FailureEnvelope<null> => ({
  ...refusedResult(mensaje, 'VALIDATION_ERROR'),
  detalle: { campo },
});

function amountFault(input: WagePaymentInput): WagePayoutFieldError | null {
  const { totalCents, cashCents, suggestedCents } = input;
  if (!isWholeCentsAmount(totalCents) || !isWholeCentsAmount(cashCents))
    return { campo: 'totalAmount', mensaje: 'Los importes deben ir en centavos enteros.' };
  if (suggestedCents !== null && !isWholeCentsAmount(suggestedCents))
    return { campo: 'suggestedAmount', mensaje: 'El sugerido debe ir en centavos enteros.' };
  if (totalCents <= 0 || cashCents <= 0)
    return { campo: 'totalAmount', mensaje: 'El sueldo y lo que sale del cajón deben ser mayores que cero.' };
  if (cashCents > totalCents) return { campo: 'cashAmount', mensaje: 'No puede salir del cajón más de lo acordado.' };
  return null;
}

/** Every call is a new payment; the caller sees to it that no wage is paid twice. */
async function pagar(input: WagePaymentInput): Promise<ResultEnvelope<WagePaymentRecorded, null>> {
  const { sessionId } = input;
  if (!sessionId)
    return wagePayoutValidationFailure({
      campo: 'sessionId',
      mensaje: 'No hay un turno abierto del que salga el efectivo.',
    });
  const fault = amountFault(input);
  if (fault) return wagePayoutValidationFailure(fault);
  const [payoutId, cashTransactionId] = [crypto.randomUUID(), crypto.randomUUID()];
  const gymId = useAuthStore.getState().currentGymContext?.gymId ?? null;
  const { movimiento, payout } = buildWagePayoutRows(
    { ...input, sessionId },
    { payoutId, cashTransactionId, gymId, ahora: new Date().toISOString() },
  );
  const refused = validateWagePayoutRow(payout);
  if (refused) return wagePayoutValidationFailure(refused);
  // In one transaction, the movement first: the upload takes the movement from the payout beside it.
  return writeLocally(
    [buildInsert('cash_register_transactions', movimiento), buildInsert('cash_payroll_payouts', payout)],
    { payoutId, cashTransactionId, paidAt: payout.paidAt },
    'No se pudo registrar el pago en este equipo',
  );
}

export const wagePayoutService = { pagar };
