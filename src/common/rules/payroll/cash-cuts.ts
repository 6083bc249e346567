/** The drawers that can cover what is left of a wage. */
import { type Cents, fromCents, minCents, type Pesos } from '@/common/money/cents';

export interface CashCutToCover {
  id: string;
  status: string;
  registerId: string | null;
  openedAt: string | null;
  closedAt: string | null;
  cashierName: string | null;
  disponible: Pesos;
}

/** Takes from the cuts in their order while something is missing; what they can't cover is left out. */
export function splitAcrossCashCuts(
  amount: Cents,
  cuts: readonly { id: string; disponible: Cents }[],
): { id: string; monto: Cents }[] {
  // What is still to be covered, lowered by each cut in turn. For 50000 cents and cuts of 30000, 0
  // and 40000 the result is 30000 and 20000, and the cut without money gets no entry.
  let missing = amount;
  return cuts.flatMap(({ id, disponible }) => {
    const monto = minCents(missing, disponible);
    // Drops an empty or negative cut, and each cut that comes after the amount is covered, so that
    // an entry of 0 can't come out.
    if (monto <= 0) return [];
    missing -= monto;
    return [{ id, monto }];
  });
}

export interface DisbursementBody {
  method: 'TRANSFER' | 'CASH_REGISTER';
  sessionId?: string;
  amount: Pesos;
}

export function toDisbursementBody(part: {
  metodo: DisbursementBody['method'];
  sessionId?: string | null;
  importeCentavos: Cents;
}): DisbursementBody {
  // The session goes along only when the money comes from a drawer; a transfer drops it even if
  // the caller gave one.
  const { metodo: method, sessionId } = part;
  return {
    method,
    ...(method === 'CASH_REGISTER' && sessionId && { sessionId }),
    amount: fromCents(part.importeCentavos),
  };
}

export const cashCutLabel = ({ registerId, cashierName }: Pick<CashCutToCover, 'registerId' | 'cashierName'>): string =>
  [registerId, cashierName].filter(Boolean).join(' · ') || 'Turno sin nombre';

export function cashCutStateBadge({ closedAt, status }: Pick<CashCutToCover, 'closedAt' | 'status'>) {
  // The closing time outranks the status, so a cut that was closed while paused reads "Firmado".
  if (closedAt) return { label: 'Firmado', color: 'default' } as const;
  return status === 'PAUSED'
    ? ({ label: 'En pausa', color: 'orange' } as const)
    : ({ label: 'Abierto', color: 'green' } as const);
}
